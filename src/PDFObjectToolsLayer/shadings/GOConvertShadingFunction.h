#pragma once

#include "pdf-core/objects/GAContainers.h"

class GFunction;
class GOFunction;
class GOFunctionType2;
class GOFunctionType3;
class GOShadingResource;

// New function objects in a document that give the colours of a function after they went through a converter.

// For the shading's "Function"; an empty handle when it has none. A gradient of several pieces goes piece by piece,
// whose ends are converted where the colours between them follow. So does any gradient under a colour conversion
// (GOIsColorConvertingFunction). Everything else is sampled: planes as finely as they need it.
GAObject GOConvertShadingFunction(const GOShadingResource& shading, const GFunction& converter);
// A function-based shading becomes a radial one where its colours go by the distance from the origin, and a mesh where
// they change only one way or go by the direction, as in stripes and charts. The other entries stay, also the old
// colour space. Ghostscript loses stripes, rings and rays in functions of both coordinates. An empty handle for others,
// and where the current element has a soft mask.
GAObject GOConvertPlaneToBlend(const GOShadingResource& shading, const GFunction& converter);
// Of type 0, on the grid of GOSamplesPerInput. The converter has a Range.
GAObject GOSampleConvertedFunction(const GFunction& function, const GFunction& converter, const GADoc& doc);
// Only the colours at both ends are converted.
GAObject GOConvertExponentialFunction(const GOFunctionType2& function, const GFunction& converter, const GADoc& doc);
// Piece by piece.
GAObject GOConvertStitchingFunction(const GOFunctionType3& function, const GFunction& converter, const GADoc& doc);

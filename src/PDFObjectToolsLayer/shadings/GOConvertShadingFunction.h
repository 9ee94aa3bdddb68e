#pragma once

#include "pdf-core/objects/GAContainers.h"

class GFunction;
class GOFunction;
class GOFunctionType2;
class GOFunctionType3;
class GOShadingResource;

// New function objects in a document that give the colours of a function after they went through a converter.

// For the shading's "Function"; an empty handle when it has none. A colour conversion (GOIsColorConvertingFunction) of
// a gradient converts its stops where the colours between them follow, everything else is sampled: planes as finely as
// they need it.
GAObject GOConvertShadingFunction(const GOShadingResource& shading, const GFunction& converter);
// A function-based shading whose colours change only one way becomes an axial one, and one where they go by the
// distance from the origin a radial one, with the same entries else, but still the old colour space. Where they go by
// the direction, as in charts, it becomes a mesh. Ghostscript loses stripes, rings and rays in functions of both
// coordinates. An empty handle for others, and where the current element has a soft mask.
GAObject GOConvertPlaneToBlend(const GOShadingResource& shading, const GFunction& converter);
// Of type 0, on the grid of GOSamplesPerInput. The converter has a Range.
GAObject GOSampleConvertedFunction(const GFunction& function, const GFunction& converter, const GADoc& doc);
// Only the colours at both ends are converted.
GAObject GOConvertExponentialFunction(const GOFunctionType2& function, const GFunction& converter, const GADoc& doc);
// Piece by piece.
GAObject GOConvertStitchingFunction(const GOFunctionType3& function, const GFunction& converter, const GADoc& doc);

#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "PDFObjectLayer/shadings/GOShadingMesh.h"

class GFunction;

// Cuts the patches or triangles of a mesh into smaller ones, which look the same and meet without gaps, where the
// colours between the corners are not those between the converted corners. The ranges are those of converted colours.
// Answers the new data and changes the format with them; empty when the mesh can stay as it is, as fine ones do.
GBuffer GOCutMesh(GOMeshFormat& format, GInStream& data, const GFunction& converter, const GTable<double>& ranges);

#pragma once

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GFunction;
class GOShadingColorSpace;
class GOShadingResource;
class GOUncoloredTilingColorSpace;

// Indexed spaces and patterns around a new base. Nothing that is given changes: the results are new spaces in the
// document of the old ones, so a fix keeps them for the other users of the same space.

// The space with `base` in the place of its ultimate base; for a plain space that is `base` itself. Without a
// `converter` palettes and shadings keep their numbers, and the two bases have as many components; with one they go
// through it, from the components of the old base to those of the new. Null for a coloured tiling pattern, and where
// the components do not fit.
GOColorSpaceRef GORebuildSpace(const GOColorSpaceRef& space, const GOColorSpaceRef& base,
                               const GFunction* converter = nullptr);
// The same for a colour: an index stays, other values go through the converter. Without a space where that fails.
GOColor GORebuildColor(const GOColor& color, const GOColorSpaceRef& base, const GFunction* converter = nullptr);
// And for a shading, whose space may be Indexed.
GSharedObject<GOShadingResource> GORebuildShading(const GOShadingResource& shading, const GOColorSpaceRef& base,
                                                  const GFunction* converter = nullptr);

// The same pattern with another shading, and the same cell painted in another space.
GOColorSpaceRef GOPatternWithShading(const GOShadingColorSpace& pattern, const GOShadingResource& shading);
GOColorSpaceRef GOPatternWithUnderlyingSpace(const GOUncoloredTilingColorSpace& pattern, const GOColorSpaceRef& space);

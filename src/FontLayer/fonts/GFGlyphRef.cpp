/*
 * Gets a glyph's outline from the font behind the reference; an empty reference throws before the
 * font is touched.
 */
#include "FontLayer/fonts/GFGlyphRef.h"

#include "FontLayer/GFException.h"
#include "FontLayer/fonts/GFFontImp.h"

const GPathData& GFGlyphRef::GetOutline() const {
  const GFGlyph& glyph = Get();
  return static_cast<GFFontImp&>(*font_).GetOutline(glyph);
}

void GFGlyphRef::ThrowEmpty() { throw GFException(GFErrorCode::kNoData); }

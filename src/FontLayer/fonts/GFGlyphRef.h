#pragma once

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "FontLayer/fonts/GFParsedStream.h"

// Measures of a glyph in thousandths of the em.
struct GFGlyph {
  std::int32_t index = 0;
  double width = 0;
  double verticalDisplacement = -1000;  // how far a vertical text moves on; downwards is negative
  double verticalOriginX = 0, verticalOriginY = 880;
  GRect box;
};

// Refers to a glyph of a font and keeps the font alive. References are equal when they mean the same record: all glyphs
// that a font cannot load share that of glyph 0. Asking an empty one raises 700010.
class GFGlyphRef {
 public:
  GFGlyphRef() = default;
  GFGlyphRef(GSharedObject<GFParsedStreamImp> font, const GFGlyph& glyph) : font_(std::move(font)), glyph_(&glyph) {}

  bool IsValid() const { return glyph_ != nullptr; }
  void Attach(const GFGlyphRef& other) { *this = other; }
  void Release() { *this = GFGlyphRef(); }

  double GetWidth() const { return Get().width; }
  double GetVerticalDisplacement() const { return Get().verticalDisplacement; }
  double GetVerticalOriginX() const { return Get().verticalOriginX; }
  double GetVerticalOriginY() const { return Get().verticalOriginY; }
  // Left, bottom, right, top of the outline.
  const GRect& GetBBox() const { return Get().box; }
  // Made on the first call and kept by the font; 700051 when the font has used up its time.
  const GPathData& GetOutline() const;

  bool operator==(const GFGlyphRef& other) const { return glyph_ == other.glyph_; }

 private:
  const GFGlyph& Get() const {
    if (!glyph_) ThrowEmpty();
    return *glyph_;
  }
  [[noreturn]] static void ThrowEmpty();

  GSharedObject<GFParsedStreamImp> font_;
  const GFGlyph* glyph_ = nullptr;
};

/*
 * Walks the glyphs of a text and hands their flattened outlines to a callback. ForEachGlyph picks
 * one size class for the text, and Find looks the outline up or flattens it for that class.
 * Outlines from the font are kept in a map, while a substitute frame lives in frame_ until the
 * next one replaces it.
 */
#include "renderer/painting/GprGlyphCache.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "renderer/GprException.h"

void GprGlyphCache::ForEachGlyph(const GOTextBase& text, double scale, Missing missing,
                                 const std::function<void(const Glyph&, const GMatrix&)>& use) {
  constexpr std::int32_t kFarthestSizeClass = 64;
  std::optional<std::int32_t> sizeClass;  // the power of two above the pixels in a unit of the glyph
  for (GOTextIterator glyph(text); glyph.Next();) {
    const GMatrix matrix = glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix());
    if (!sizeClass) {
      // A scale of 0.012 has the exponent -7, so the class is -6 and the outline is flattened for
      // 1/64, a little finer than needed. Clamping before the addition also tames the extreme
      // results for zero and infinity.
      sizeClass = 1 + std::clamp(std::ilogb(scale * GprLargestScale(matrix)), -kFarthestSizeClass, kFarthestSizeClass);
    }
    const Glyph& found = Find(text, glyph, *sizeClass, missing);
    if (!found.outline.IsEmpty()) use(found, matrix);
  }
}

const GprGlyphCache::Glyph& GprGlyphCache::Find(const GOTextBase& text, const GOTextIterator& glyph,
                                                std::int32_t sizeClass, Missing missing) {
  constexpr std::size_t kMostPoints = 1 << 21, kPointsOfAnEntry = 16;
  const GCharCode& code = glyph.GetCharCode();
  // The length belongs to the key because codes of one and of two bytes can have the same number.
  const Key key(text.GetFont()->GetCreationNumber(), code.ToNumber(), code.GetLength(), sizeClass);
  if (const auto found = glyphs_.find(key); found != glyphs_.end()) return found->second;

  const GPathData* path = nullptr;
  try {
    path = glyph.GetGlyphOutline();
  } catch (const GAbortException&) {
    // An abort must get through even where a frame may stand in for the glyph.
    throw;
  } catch (const GException&) {
    if (missing != kBecomesFrame) throw;
  }
  if (!path && missing == kFails) throw GprSimpleException(GprCode::kMissingGlyphs);
  Glyph made;
  made.outline.Reset(std::ldexp(1.0, sizeClass));
  if (path) {
    made.outline.AppendPath(*path);
  } else {
    const std::optional<GRect> box = glyph.GetGlyphBox();
    GRect frame = box ? *box : glyph.GetPieceOfLine().Transform(glyph.GetFontMatrix().GetInverse());
    made.outline.AppendGlyphFrame(frame.Normalize());
  }
  made.bounds = GprOutline::GetBounds(made.outline.GetPoints());
  // Not put into the map: the lookup ignores `missing`, so a caller that wants a failure would be
  // given the frame.
  if (!path) return frame_ = std::move(made);
  if (pointCount_ > kMostPoints) glyphs_.clear(), pointCount_ = 0;
  // The fixed addition makes blank glyphs count too, so that the map cannot grow without limit.
  pointCount_ += made.outline.GetPoints().size() + kPointsOfAnEntry;
  return glyphs_[key] = std::move(made);
}

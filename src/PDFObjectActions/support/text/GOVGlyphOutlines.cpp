/*
 * Turns the glyphs of a text into outlines, placed by the font matrix and then the glyph matrix.
 * One way takes them from the font program, once the font has passed a check whose result is
 * remembered; the other takes the paths that a Type 3 font draws. Each refuses the fonts of the
 * other. On false, the outlines of earlier glyphs may already have been appended.
 */
#include "PDFObjectActions/support/text/GOVGlyphOutlines.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"

namespace {

const GText kOutlineFontMissing{4309987, "the font is not available"};
const GText kOutlinesForbidden{4309988, "the font permissions do not allow this"};
const GText kOutlineFontCorrupt{4309989, "corrupt font"};
const GText kOutlineCodesUnreadable{4309993, "charstring could not be seperated into charcodes"};
const GText kOutlineFontUnpaid{4309994, "Monotype Baseline™ platform font download is not yet completed"};

// An empty text means that the font can be used. Where several reasons hold, the first in this
// order is given. A substitute counts as missing, as its shapes are not those of the font that the
// text names.
GText FindOutlineRefusal(const GOFontResource& font, bool respectPermissions) {
  const GOFontResource::FontSource source = font.GetFontSourceKind();
  if (source == GOFontResource::kSourceNone || source == GOFontResource::kSourceSubstitute) return kOutlineFontMissing;
  if (!font.HasFont()) return kOutlineFontCorrupt;
  if (respectPermissions && font.IsEmbedded() && !font.IsEmbeddingAllowed(kGOUseForEditing) && !font.IsFontInstalled())
    return kOutlinesForbidden;
  return font.GetFontRef().IsDownloadPending() ? kOutlineFontUnpaid : GText();
}

// Appends what the glyph fills; false when it draws anything else.
bool AppendShapes(const GOType3GlyphContent& glyph, const GMatrix& placement, std::vector<GPathData>& outlines) {
  for (std::int32_t i = 0; i < glyph.GetObjectCount(); ++i) {
    const GOContentObject& object = glyph.GetObjectAt(i);
    // Being shape-only is asked for each object and not once before the loop, so a glyph without
    // objects, such as a space, passes either way.
    if (!glyph.IsShapeOnly() || !object.IsKind(GOObjectKind::kPath)) return false;
    const auto& path = static_cast<const GOPath&>(object);
    // The outline is handed on without its fill rule, so only nonzero paths are taken; the holes
    // of an even-odd one could fill up.
    if (path.GetFillMode() != kGONonzero || path.IsStroked() || path.GetClipping()) return false;
    if (path.GetFillAlpha() != 1 || path.GetSoftMask()) return false;
    GPathData& outline = outlines.emplace_back();
    path.ForEachSegments([&](const GPathData& segments) {
      for (GPathIterator segment(segments); segment.Next();) outline.AppendSegment(segment);
    });
    outline.Transform(path.GetMatrix().Then(placement));
  }
  return true;
}

}  // namespace

bool GOVGlyphOutlines::Collect(const GOTextBase& text, const Options& options, std::vector<GPathData>& outlines,
                               GText& reason) {
  const GOFontResource* font = text.GetFont().Get();
  reason = GText();
  if (!font || font->GetFontKind() == GOFontResource::kType3) return false;
  // Blanks need no outlines, so this comes before the refusals: a missing font does them no harm.
  if (!font->IsEmbedded() && GOVHasOnlyBlanks(text)) return true;
  // The answer is kept by font alone, so one object has to be used with one value of
  // respectPermissions.
  reason = refusals_.Get(*font, [&] { return FindOutlineRefusal(*font, options.respectPermissions); });
  // This depends on the characters of the text, so it is asked each time and stays out of the
  // memo.
  if (!reason && !font->IsEmbedded() && GOVLacksCharacters(text)) reason = kGOVFontLacksCharacters;
  if (reason) return false;

  GOTextIterator glyph(text);
  while (glyph.Next()) {
    const GPathData* outline = glyph.GetGlyphOutline();
    // acceptNotdef only lets a missing glyph pass that still has an outline; without one the text
    // fails under either setting.
    if (!outline || (!options.acceptNotdef && glyph.GetGlyphStatus() == GFEncoding::kGlyphMissing)) return false;
    if (!outline->IsEmpty())
      outlines.emplace_back(*outline).Transform(glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()));
  }
  // Asked only after the loop, when the iterator has gone through all the codes.
  if (glyph.HasDecodingError()) reason = kOutlineCodesUnreadable;
  return !reason;
}

bool GOVGlyphOutlines::CollectDrawn(const GOText& text, std::vector<GPathData>& outlines) {
  if (!text.GetFont() || text.GetFont()->GetFontKind() != GOFontResource::kType3) return false;
  if (!text.IsFilled() || text.IsStroked()) return false;
  auto& font = static_cast<GOType3FontResource&>(*text.GetFont());
  bool isWhole = true;
  const auto collect = [&] {
    for (GOTextIterator glyph(text); isWhole && glyph.Next();) {
      // Codes of a Type 3 font are one byte long, so the first byte is the whole code. A code
      // without a drawing paints nothing and is no failure.
      const GOType3GlyphContent* const drawing = font.GetGlyphContentForCode(glyph.GetCharCode().Data()[0]);
      isWhole = !drawing || AppendShapes(*drawing, glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()), outlines);
    }
  };
  // `isWhole` may still be true when the step broke off, so both answers are needed.
  return GOTryFontStep(collect) && isWhole;
}

#include "PDFObjectActions/support/text/GOVGlyphOutlines.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"

namespace {

const GText kOutlineFontMissing{4309987, "the font is not available"};
const GText kOutlinesForbidden{4309988, "the font permissions do not allow this"};
const GText kOutlineFontCorrupt{4309989, "corrupt font"};
const GText kOutlineCodesUnreadable{4309993, "charstring could not be seperated into charcodes"};
const GText kOutlineFontUnpaid{4309994, "Monotype Baseline™ platform font download is not yet completed"};

GText FindOutlineRefusal(const GOFontResource& font, bool respectPermissions) {
  const GOFontResource::FontSource source = font.GetFontSourceKind();
  if (source == GOFontResource::kSourceNone || source == GOFontResource::kSourceSubstitute) return kOutlineFontMissing;
  if (!font.HasFont()) return kOutlineFontCorrupt;
  if (respectPermissions && font.IsEmbedded() && !font.IsEmbeddingAllowed(kGOUseForEditing) && !font.IsFontInstalled())
    return kOutlinesForbidden;
  return font.GetFontRef().IsDownloadPending() ? kOutlineFontUnpaid : GText();
}

}  // namespace

bool GOVGlyphOutlines::Collect(const GOTextBase& text, const Options& options, std::vector<GPathData>& outlines,
                               GText& reason) {
  const GOFontResource* font = text.GetFont().Get();
  reason = GText();
  if (!font || font->GetFontKind() == GOFontResource::kType3) return false;
  reason = refusals_.Get(*font, [&] { return FindOutlineRefusal(*font, options.respectPermissions); });
  if (!reason && !font->IsEmbedded() && GOVLacksCharacters(text)) reason = kGOVFontLacksCharacters;
  if (reason) return false;

  GOTextIterator glyph(text);
  while (glyph.Next()) {
    const GPathData* outline = glyph.GetGlyphOutline();
    if (!outline || (!options.acceptNotdef && glyph.GetGlyphStatus() == GFEncoding::kGlyphMissing)) return false;
    if (!outline->IsEmpty())
      outlines.emplace_back(*outline).Transform(glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()));
  }
  if (glyph.HasDecodingError()) reason = kOutlineCodesUnreadable;
  return !reason;
}

/*
 * Answers questions about a font by setting its dictionary, its encoding and its program against
 * each other, and makes copies of fonts that can be changed. The tests on single codes ask the
 * encoding for the glyph first and go on to widths or characters only from there. Copying works on
 * dictionaries: the font object is made from the finished copy at the end, so what is to show in
 * it must be written before that.
 */
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"

#include <algorithm>
#include <cmath>

#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

// Indexed directly by FontKind, so the order has to follow that enum; the empty first entry gives
// no message.
const GText kFontKindNames[] = {
    {}, {4303008, "Type 1"}, {4303009, "Type 3"}, {4303010, "Composite"}, {4303011, "MM"}, {4303012, "TrueType"}};

// The descriptor is copied along with the font, or a change to it through the copy would reach the
// original. A missing one is not made up here.
GADict CopyDescribedFont(const GADict& font) {
  const GADict copy = GOCopyDict(font, kGAIndirect);
  if (const GAObject descriptor = font.Get("FontDescriptor"_name); descriptor.Is(kGADict))
    copy.Put("FontDescriptor"_name, GOCopyDict(GADict::FromObject(descriptor), kGAIndirect));
  return copy;
}

// A standard font that states no widths has those which every reader knows, also where an alias gives its name away.
void WriteStandardWidths(const GADict& font, const GString& name, const GFEncodingSimple& encoding) {
  constexpr std::int32_t kByAnyMap = 2;
  const std::vector<GString> names = GOGetStandardFontAliases(name);  // the last one is that of the library's own copy
  GFFont standard;
  // The dictionary stays untouched for a name without standard aliases, for a font that already
  // has a Widths array, and where the library can't supply the standard font.
  if (names.empty() || font.Get("Widths"_name).Is(kGAArray) ||
      !GOObjectFactory::GetInstance()->FindFontByName(names.back(), GOFontResourceKind::kType1, standard))
    return;
  const GADict descriptor = GOEnsureFontDescriptor(font, encoding);
  const double missingWidth = GOAsFontNumber(GOGetFontEntry(descriptor, "MissingWidth"_name)).value_or(0);
  // Three sources in turn: the standard font's glyph of the name that the encoding gives the code,
  // then the glyph that the encoding itself finds, and last the descriptor's MissingWidth, or 0
  // without one.
  const auto getWidth = [&](std::uint8_t code) {
    GBuffer glyphName;
    std::int32_t gid;
    if (encoding.GetGlyphNameForByte(code, glyphName) && standard.GetGlyphIDByName(glyphName, kByAnyMap, gid))
      return standard.GetGlyph(gid).GetWidth();
    GFGlyphRef glyph;
    return encoding.FindGlyphForByte(code, glyph) ? glyph.GetWidth() : missingWidth;
  };
  GOSimpleWidths::FromCodes(getWidth, missingWidth, font.GetDoc()).PutInto(font);
}

}  // namespace

GString GOVGetOldFontName(const GOVOldEntry& entry) {
  constexpr std::int32_t kNameTag = 17;
  return GODecodeFontName(entry.GetBytes(kNameTag));
}

GOFontResource::FontKind GOVGetBaseFontKind(const GOFontResource& font) {
  if (font.GetFontKind() != GOFontResource::kType0) return font.GetFontKind();
  // A descendant of neither type ends as kNoKind, so callers must be ready for that answer from a
  // composite font.
  switch (static_cast<const GOType0FontResource&>(font).GetCIDFontType()) {
    case GOType0FontResource::kCIDFontType0:
      return GOFontResource::kType1;
    case GOType0FontResource::kCIDFontType2:
      return GOFontResource::kTrueType;
    default:
      return GOFontResource::kNoKind;
  }
}

GText GOVGetFontKindName(GOFontResource::FontKind kind) { return kFontKindNames[kind]; }

// The kind is tested first because the cast to a composite font is unchecked.
bool GOVHasLostCMap(const GOFontResource& font) {
  return font.GetFontKind() == GOFontResource::kType0 &&
         static_cast<const GOType0FontResource&>(font).GetCompositeEncoding()->UsesEmptyFallbackCMap();
}

bool GOVIsEncodedByProgram(const GOFontResource& font) {
  // Other kinds have no simple encoding to ask, and the cast below relies on this test.
  if (!font.IsKind(GOObjectKind::kSimpleFontResource)) return false;
  const auto encoding = static_cast<const GOSimpleFontResource&>(font).GetSimpleEncoding();
  return encoding->GetBaseEncodingName() == kBuiltInEncodingName || encoding->GetDelegate();
}

// Only a difference of more than 5 counts: 500 in the dictionary against 505 in the program
// passes, 506 does not. The glyph is fetched only once CheckGlyph has found it present.
bool GOVHasWrongWidth(const GOFontResource& font, const GCharCode& code) {
  constexpr double kTolerance = 5;
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  return encoding->CheckGlyph(code) == GFEncoding::kGlyphPresent &&
         std::fabs(font.GetDisplacement(code).x - encoding->GetGlyph(code).GetWidth()) > kTolerance;
}

// Goes by the list that the font itself carries, the character set of a Type 1 font or the CID set
// of a composite one. Without such a list nothing is claimed, so the answer is false.
bool GOVListsMissingGlyph(const GOFontResource& font) {
  std::int32_t glyph = 0;
  if (const auto* type1 = dynamic_cast<const GOType1FontResource*>(&font)) {
    const auto names = type1->GetCharSet();
    if (!names) return false;
    const GFFont program = font.GetFontRef();
    const std::int32_t mode = type1->GetSimpleEncoding()->GetGlyphLookupMode();
    return std::ranges::any_of(*names,
                               [&](const GBuffer& name) { return !program.GetGlyphIDByName(name, mode, glyph); });
  }
  if (font.GetFontKind() != GOFontResource::kType0) return false;
  const auto& composite = static_cast<const GOType0FontResource&>(font);
  const auto cids = composite.GetCIDSet();
  if (!cids) return false;
  const GFFont program = font.GetFontRef();
  const auto encoding = composite.GetCompositeEncoding();
  return std::ranges::any_of(*cids, [&](std::int32_t cid) {
    // Reset for each CID, since the variable outlives the call. CID 0 skips the lookup, keeps
    // glyph 0 and so never counts as missing; for another CID a failed lookup counts at once.
    glyph = 0;
    if (cid != 0 && !encoding->GetGlyphIDForCID(cid, glyph)) return true;
    return glyph != 0 && program.GetGlyph(glyph) == program.GetGlyph(0);  // it does not load
  });
}

bool GOVLacksCharacters(const GOTextBase& text) { return GOVLacksCharacters(text, *text.GetFont()->GetEncoding()); }

bool GOVLacksCharacters(const GOTextBase& text, const GFEncoding& encoding) {
  const auto* const simple = dynamic_cast<const GFEncodingSimple*>(&encoding);
  // Where no encoding is written, that of the program counts for many readers.
  const bool isAssumed = simple && simple->GetBaseEncodingName() == "StandardEncoding";
  // What has no text either may be any letter of a composite font.
  return GOVAnyCode(text, [&](const GCharCode& code) {
    GBuffer units;
    // Only codes named in the differences are judged then: with 65 absent from them, a missing
    // glyph for 65 is passed over.
    if (isAssumed && !simple->GetDifferences().Contains(code.Data()[0])) return false;
    if (encoding.CheckGlyph(code) != GFEncoding::kGlyphMissing) return false;
    // A missing glyph without a known character counts for a composite font but not for a simple
    // one.
    if (!encoding.CodeToUnicode(code, units) || units.IsEmpty()) return !simple;
    // Spaces and control characters need no glyph: a missing "A" (0x41) counts, a missing tab
    // (0x09) does not.
    return units.GetUnit(0) > ' ' && encoding.IsWhitespaceCode(code) != 2;
  });
}

// The empty program makes GOVCopyFontFor skip the fitting, so encoding and widths stay as they
// were.
GSharedObject<GOFontResource> GOVCopyFont(const GOFontResource& font) { return GOVCopyFontFor(font, GFFont()); }

GSharedObject<GOFontResource> GOVCopyFontFor(const GOFontResource& font, const GFFont& program) {
  const GADict copy = CopyDescribedFont(font.GetDictionary());
  if (font.GetFontKind() == GOFontResource::kType0) {
    const GAArray descendants(copy.GetDoc());
    descendants.Append(CopyDescribedFont(static_cast<const GOType0FontResource&>(font).GetDescendantFont()));
    copy.Put("DescendantFonts"_name, descendants);
  }
  // Reads the copy as it stands at the time of the call; entries put in later need another call.
  const auto makeFont = [&] {
    return GSharedObject<GOFontResource>(static_cast<GOFontResource*>(font.CreateFromObject(copy).Get()));
  };
  // Embedded and composite fonts are only copied, even when a program is given.
  if (!program.IsEmpty() && !font.IsEmbedded() && font.IsKind(GOObjectKind::kSimpleFontResource)) {
    const auto encoding = static_cast<const GOSimpleFontResource&>(font).GetEncodingFor(program);
    GOFitSimpleFont(copy, *encoding);
    WriteStandardWidths(copy, GOVGetFontName(font), *encoding);
    // Readers disagree on how far apart the letters of an embedded font without widths are. Its encoding may now show
    // some for codes that meant nothing.
    if (!copy.Get("Widths"_name).Is(kGAArray)) {
      // Made from the fitted dictionary just to ask it for its encoding. The result is made anew
      // below, after the widths have been written.
      const GSharedObject<GOFontResource> fitted = makeFont();
      GOWriteSimpleWidths(copy, *static_cast<const GOSimpleFontResource&>(*fitted).GetEncodingFor(program));
    }
  }
  return makeFont();
}

/*
 * Decides in two steps whether a text can be read back as Unicode. First the level, the kind of
 * font and its encoding tell whether a ToUnicode map is needed, which for some fonts depends on
 * the glyph names of the codes the text uses. Only then is the map itself examined, code by code.
 * Answers are kept in memos per font or per code.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontToUnicode.h"

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"

namespace {

// TeX names a glyph there by its code, as "a136" for a bullet, which elsewhere is the name of a dingbat.
bool IsCodeOfBitmapFont(const GBuffer& name, const GOFontResource& font) {
  // Only the first two characters count: "a136" and "a1b" match, "a" and "ab" do not.
  const std::string_view text = name.View();
  return font.GetFontKind() == GOFontResource::kType3 && text.size() > 1 && text[0] == 'a' && text[1] >= '0' &&
         text[1] <= '9';
}

}  // namespace

GOVCheckFontToUnicode::GOVCheckFontToUnicode(GOPDFXSupport::PDFALevel level)
    : GOVClass({.id = 4748, .name = kName}), level_(level) {
  Ready();
}

// The tests go from the general to the particular, and the first that fits decides.
// kForUnknownNames leaves the answer to the codes of each text.
GOVCheckFontToUnicode::Need GOVCheckFontToUnicode::FindNeed(const GOFontResource& font) const {
  if (level_ == GOPDFXSupport::kPDFA1b || level_ == GOPDFXSupport::kPDFA2b) return kNever;
  const bool isPart2 = GOPDFAStandardCode(level_) == GOPDFXSupport::kPDFA2;
  const GOFontResource::FontKind kind = font.GetFontKind();
  if (isPart2 && kind == GOFontResource::kTrueType && !font.HasFlags(GOFontResource::kSymbolic)) return kNever;

  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  if (const auto* simple = dynamic_cast<const GFEncodingSimple*>(encoding.Get())) {
    const GBuffer& base = simple->GetBaseEncodingName();
    // Differences can bring in other glyph names, so a well-known base encoding is enough only
    // without them.
    if (!simple->HasDifferences() &&
        (base == "WinAnsiEncoding" || base == "MacRomanEncoding" || base == "MacExpertEncoding"))
      return kNever;
    // For these kinds the glyph names may give the meaning; other simple fonts need the map in any
    // case.
    return kind == GOFontResource::kType1 || (isPart2 && kind == GOFontResource::kType3) ? kForUnknownNames : kAlways;
  }
  const auto* composite = dynamic_cast<const GFEncodingComposite*>(encoding.Get());
  // A null encoding fails both casts and ends here as kNever. CheckFontOfText relies on that, as
  // it uses the encoding without a null test.
  return !composite || composite->IsPublicCollection() ? kNever : kAlways;
}

bool GOVCheckFontToUnicode::NeedsToUnicode(const GOTextBase& text, const GOFontResource& font) {
  const Need need = needs_->Get(font, [&] { return FindNeed(font); });
  if (need != kForUnknownNames) return need == kAlways;
  return unknownNames_->FindFault(text, [&](const GCharCode& code) {
    GBuffer name;
    GCharCode character;
    // The name that the encoding itself gives, not one that is made from the map.
    if (font.GetEncoding()->MapCodeToGlyphName(code, name) && !IsCodeOfBitmapFont(name, font))
      GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, character);
    // Empty if the encoding gives no name, if the name is just a code such as "a136" in a Type 3
    // font, or if no character is found for it. One such code makes the map necessary.
    return character.IsEmpty();
  });
}

std::uint32_t GOVCheckFontToUnicode::JudgeEntry(const GFEncoding& encoding, const GCharCode& code) {
  constexpr std::uint16_t kForbiddenUnits[] = {0, 0xFEFF, 0xFFFE};
  GFCMapUnicode map;
  GBuffer units;
  // A missing map and a code that the map lacks count as the same fault.
  if (!encoding.QueryToUnicodeCMap(map) || !map.GetUnicodeForCode(code, units)) return kNoEntry;
  // One forbidden unit anywhere in the value is enough, even among valid ones.
  return units.FindFirstOfUnits(kForbiddenUnits, std::size(kForbiddenUnits)) >= 0 ? kForbiddenValue : 0u;
}

void GOVCheckFontToUnicode::CheckFontOfText(GOTextBase& text, GOFontResource& font) {
  if (!NeedsToUnicode(text, font)) return;
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  // Without a map each code would lack its entry, so this one finding replaces the test of the
  // codes.
  if (!encoding->HasToUnicodeCMap()) return Report(kNoMap, font);
  std::uint32_t faults = 0;
  faults_->Walk(
      text, [&](const GCharCode& code) { return JudgeEntry(*encoding, code); },
      [&](std::uint32_t fault) { return (faults |= fault) == (kNoEntry | kForbiddenValue); });
  if (faults & kNoEntry) Report(kMissingEntry, font);
  if (faults & kForbiddenValue)
    Finding(kForbiddenValues).Value("FontName", NameOf(font)).Value("ForbiddenValues", GString("0,FEFF,FFFE"));
}

const GOVRegistration<GOVCheckFontToUnicode> kRegisterCheckFontToUnicode;

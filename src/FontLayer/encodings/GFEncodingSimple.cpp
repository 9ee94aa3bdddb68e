/*
 * Translates between one-byte codes, glyph names, glyph IDs and Unicode for a font. A code's name
 * comes from the differences and otherwise from a base encoding, which SelectBaseEncoding picks by
 * name and, in some cases, by the font. Glyph lookups go from that name into the font, with the
 * font's built-in table behind it, unless a delegate answers instead. Two caches hold found glyphs
 * and the codes of glyph IDs, so a change to what they depend on has to go through
 * InvalidateCaches. ConvertFromSameClass uses these parts to carry text from one simple encoding
 * to another.
 */
#include "FontLayer/encodings/GFEncodingSimple.h"

#include <unicode/unorm2.h>

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFBaseEncodings.h"
#include "FontLayer/fonts/GFFontNames.h"
#include "FontLayer/fonts/GFGlyphFinder.h"

namespace {

constexpr std::string_view kNotdef = ".notdef";

const GEncoding* FindBaseEncoding(std::string_view name) {
  if (name == "MacRomanEncoding") return GMacRomanEncoding::GetInstance();
  if (name == "MacExpertEncoding") return GMacExpertEncoding::GetInstance();
  if (name == "WinAnsiEncoding") return GWinAnsiEncoding::GetInstance();
  if (name == "StandardEncoding") return GStandardEncoding::GetInstance();
  if (name == "SymbolEncoding") return GFEncodingBaseSymbol::GetInstance();
  if (name == "ZapfDingbatsEncoding") return GFEncodingBaseZapfDingbats::GetInstance();
  return nullptr;
}

// Names and characters of a font's own encoding. Control codes come last: the others are better ones to write.
GSharedObject<const GEncoding> BuildBuiltInEncoding(const GFFont& font, const std::vector<std::int32_t>& gids,
                                                    std::int32_t mode) {
  const auto encoding = GMakeShared<GSimpleEncoding>(GBuffer::FromLiteral("SimpleEncoding"));
  for (int i = 0; i < 256; ++i) {
    // The cast wraps at 256: i = 0 gives code 32, 223 gives 255, 224 gives 0 and 255 gives 31.
    const std::uint8_t code = static_cast<std::uint8_t>(i + 32);
    if (code >= gids.size() || gids[code] < 0) continue;
    GBuffer name;
    GCharCode unicode;
    const bool hasName = font.GetGlyphNameForGID(gids[code], mode, name);
    if (font.GetUnicodeForGlyph(gids[code], mode, unicode) || hasName) encoding->SetCode(code, name, unicode, hasName);
  }
  return encoding;
}

// Its codes are then those of the Mac character set: MacRomanEncoding leaves out some mathematical signs and the Euro
// sign.
bool HasMacCodes(const GFFont& font) {
  constexpr std::int32_t kNoUnicodeMap = 2;
  return GFFontTrueType::CanHold(font) && font.GetCMapKind() == kNoUnicodeMap &&
         GFFontTrueType(font).HasCmapSubtable(1, 0);
}

// Takes the first byte without a check, so the code must not be empty.
std::uint8_t ToByte(const GCharCode& code) { return *code.Data(); }

// True for two fonts with the same PostScript name apart from the subset tag: "ABCDEF+Foo" matches
// "Foo". TrueType fonts and fonts without a name count as no copies.
bool IsCopy(const GFFont& font, const GFFont& other) {
  if (GFFontTrueType::CanHold(font) || GFFontTrueType::CanHold(other)) return false;
  std::string name, otherName;
  font.GetPostScriptName(name);
  other.GetPostScriptName(otherName);
  return !name.empty() && GFWithoutSubsetTag(name) == GFWithoutSubsetTag(otherName);
}

// Some writers name the glyphs of subsets at will: then this name is another glyph's in the whole font. Widths alone
// don't tell it, since digits share theirs, as do all glyphs of a typewriter font.
bool HasSameShape(const GFFont& font, const GFFont& other, const GBuffer& name) {
  // The name must lead to a glyph in both fonts. Widths of 500 and 504 still match, but a box edge
  // that is off by 3 does not.
  constexpr double kWidthTolerance = 5, kBoxTolerance = 2;
  std::int32_t gid, otherGid;
  if (!font.GetGlyphIDByName(name, 2, gid) || !other.GetGlyphIDByName(name, 2, otherGid)) return false;
  const GFGlyphRef glyph = font.GetGlyph(gid), otherGlyph = other.GetGlyph(otherGid);
  const GRect &box = glyph.GetBBox(), &otherBox = otherGlyph.GetBBox();
  const double differences[] = {box.x0 - otherBox.x0, box.y0 - otherBox.y0, box.x1 - otherBox.x1, box.y1 - otherBox.y1};
  return std::fabs(glyph.GetWidth() - otherGlyph.GetWidth()) <= kWidthTolerance &&
         std::ranges::all_of(differences, [](double difference) { return std::fabs(difference) <= kBoxTolerance; });
}

// The no-break space, soft hyphen and no-break hyphen look like the usual ones, and fonts often show both with one
// glyph. They need codes of their own, or all spaces and hyphens would become the kind that comes first.
bool SharesGlyph(std::uint16_t unit) { return unit == 0x00A0 || unit == 0x00AD || unit == 0x2011; }

// Whether the character is this text, or the ligature of it.
bool Spells(const GCharCode& character, const GBuffer& text) {
  // For U+FB01 and the text "fi", the direct comparison fails and the NFKC decomposition into "f"
  // and "i" matches.
  GBuffer units;
  character.ToUTF16Buffer(units);
  if (units == text) return true;
  UErrorCode status = U_ZERO_ERROR;
  UChar parts[18];  // no character has more
  const std::int32_t count =
      unorm2_getDecomposition(unorm2_getNFKCInstance(&status), static_cast<UChar32>(character.ToNumber()), parts,
                              static_cast<std::int32_t>(std::size(parts)), &status);
  if (U_FAILURE(status) || count != text.GetUnitCount()) return false;
  std::int32_t same = 0;
  while (same < count && parts[same] == text.GetUnit(same)) ++same;
  return same == count;
}

}  // namespace

GFEncodingSimple::GFEncodingSimple() : baseName_(GBuffer::FromLiteral("WinAnsiEncoding")) {}
GFEncodingSimple::GFEncodingSimple(const GFEncodingSimple&) = default;

const GBuffer& GFEncodingSimple::GetName() const {
  static const GBuffer& name = *new GBuffer(GBuffer::FromLiteral("GFEncodingSimple"));
  return name;
}

GSharedObject<GFEncoding> GFEncodingSimple::Clone() const { return GMakeShared<GFEncodingSimple>(*this); }

void GFEncodingSimple::Reset() {
  delegate_.Reset();
  differences_.RemoveAll();
  lookupMode_ = 2;
  namesDingbats_ = false;
  baseName_ = GBuffer::FromLiteral("WinAnsiEncoding");
  GFEncoding::Reset();
}

void GFEncodingSimple::SetFont(const GFFont& font) {
  GFEncoding::SetFont(font);
  std::string name;
  if (!font.IsEmpty()) font.GetPostScriptName(name);
  // Once set by a dingbat font, this stays set for later fonts until Reset.
  namesDingbats_ |= GFIsNameOfDingbats(name);
  SelectBaseEncoding();
  if (delegate_) delegate_->SetFont(font);
}

void GFEncodingSimple::ClearFont() { SetFont(GFFont()); }

void GFEncodingSimple::SetForeignProgram(bool foreign) {
  GFEncoding::SetForeignProgram(foreign);
  if (delegate_) delegate_->SetForeignProgram(foreign);
  // FindGlyphOfName searches differently for a foreign program, so glyphs found before may be
  // wrong now.
  InvalidateCaches();
}

void GFEncodingSimple::SetBaseEncodingName(const GBuffer& name) {
  baseName_ = name;
  SelectBaseEncoding();
}

// Starts from the plain table for the name and replaces it in two cases: a font's built-in
// encoding, and MacRomanEncoding on a TrueType font with Mac codes. Without a font, or if the font
// gives no glyph table, the plain choice stays and builtIn_ is empty.
void GFEncodingSimple::SelectBaseEncoding() {
  InvalidateCaches();
  builtIn_.clear();
  base_ = GSharedObject<const GEncoding>(FindBaseEncoding(baseName_.View()));
  std::int32_t gids[256];
  const bool isBuiltIn = baseName_ == kBuiltInEncodingName;
  if (!HasFont() || !(isBuiltIn || (baseName_ == "MacRomanEncoding" && HasMacCodes(GetFont())))) return;
  if (!GetFont().GetBuiltInEncodingGlyphs(gids)) return;
  // The codes of a symbol map beside that for the Mac are others.
  if (isBuiltIn || !GFFontTrueType(GetFont()).HasCmapSubtable(3, 0)) builtIn_.assign(std::begin(gids), std::end(gids));
  // builtIn_ must be filled before this, as the names are read from its glyph IDs. For a Mac font
  // that has a symbol subtable (3, 0) too it stays empty, so GetGlyphID cannot fall back on it.
  base_ = isBuiltIn ? BuildBuiltInEncoding(GetFont(), builtIn_, lookupMode_)
                    : GSharedObject<const GEncoding>(GFGetMacRomanEncodingTT());
}

void GFEncodingSimple::SetDifference(std::uint8_t code, const GBuffer& name) {
  differences_.Put(code, name);
  InvalidateCaches();
}

void GFEncodingSimple::RemoveDifference(std::uint8_t code) {
  differences_.Remove(code);
  InvalidateCaches();
}

// The delegate takes over this encoding's font, or loses its own if there is none here; SetFont
// keeps both in step later.
void GFEncodingSimple::SetDelegate(const GSharedObject<GFEncodingSimple>& encoding) {
  delegate_ = encoding;
  if (delegate_ && HasFont()) delegate_->SetFont(GetFont());
  if (delegate_ && !HasFont()) delegate_->ClearFont();
  InvalidateCaches();
}

void GFEncodingSimple::SetGlyphLookupMode(std::int32_t mode) {
  if (mode == lookupMode_) return;
  lookupMode_ = mode;
  InvalidateCaches();
}

void GFEncodingSimple::InvalidateCaches() {
  codesByGlyph_.RemoveAll();
  hasCodesByGlyph_ = false;
  glyphs_.fill(GFGlyphRef());
}

bool GFEncodingSimple::SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const {
  codes.Clear();
  for (const std::uint8_t byte : bytes) codes.Append(GCharCode(byte));
  return true;
}

void GFEncodingSimple::GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const {
  ranges.Clear();
  ranges.Append(GCharCodeRange(0x00, 0xFF, 1));
}

// Tries the name first. Without a foreign program, a name that tells a character but is missing
// from the font fails at once. With one, the glyph is sought by that character, or by the text of
// the code if the name tells none.
bool GFEncodingSimple::FindGlyphOfName(const GCharCode& code, const GBuffer& name, std::int32_t& gid) const {
  if (GetFont().GetGlyphIDByName(name, lookupMode_, gid)) return true;
  GCharCode character = GFGetCharactersOfName(name.View(), NamesDingbats());
  // For example, code 0x41 named "g37" leads to the glyph of U+0041 in a TrueType font without a
  // foreign program.
  if (!HasForeignProgram()) {
    // Names like "g37" say nothing in a TrueType program; readers take the code for the character then.
    return character.IsEmpty() && name != kNotdef && GFFontTrueType::CanHold(GetFont()) &&
           GetFont().GetGlyphIndexForUnicode(GCharCode(std::uint16_t{ToByte(code)}), lookupMode_, gid);
  }
  if (GBuffer units; character.IsEmpty() && FindMappedText(code, units)) character.AssignUTF16Buffer(units);
  return GetFont().GetGlyphIndexForUnicode(character, lookupMode_, gid);
}

bool GFEncodingSimple::GetGlyphID(const GCharCode& code, std::int32_t& gid) const {
  if (delegate_) return delegate_->GetGlyphID(code, gid);
  if (code.GetLength() != 1 || !HasFont()) return false;
  const std::uint8_t byte = ToByte(code);
  // A difference decides alone: if its glyph is not found, the built-in table is not asked, since
  // that tells what the code showed without the difference.
  if (const GBuffer* name = differences_.Find(byte)) return FindGlyphOfName(code, *name, gid);
  GBuffer name;
  if (baseName_ != kBuiltInEncodingName && MapCodeToGlyphName(code, name) && FindGlyphOfName(code, name, gid))
    return true;
  if (byte >= builtIn_.size() || builtIn_[byte] < 0) return false;
  gid = builtIn_[byte];
  return true;
}

bool GFEncodingSimple::GetCodeForGlyphID(std::int32_t gid, GCharCode& code) const {
  if (delegate_) return delegate_->GetCodeForGlyphID(gid, code);
  if (gid < 0 || !HasFont()) return false;
  if (!hasCodesByGlyph_) {
    hasCodesByGlyph_ = true;
    // A glyph at codes 160 and 32 is stored under 160 first and then overwritten by 32.
    for (int byte = 255; byte >= 0; --byte) {  // the lowest code of a glyph stays
      std::int32_t found;
      if (GetGlyphID(GCharCode(static_cast<std::uint8_t>(byte)), found)) {
        codesByGlyph_.Put(found, static_cast<std::uint8_t>(byte));
      }
    }
  }
  const std::uint8_t* byte = codesByGlyph_.Find(gid);
  if (byte) code = GCharCode(*byte);
  return byte != nullptr;
}

// Asks the name first, then the font for the character of the glyph, then GFGetCharactersOfName
// for the name again. A dingbat name in an ordinary encoding is passed over in the first step, so
// there the glyph itself speaks first.
bool GFEncodingSimple::MapCodeToUnicode(const GCharCode& code, GBuffer& units) const {
  GBuffer name;
  GCharCode unicode;
  const bool hasName = MapCodeToGlyphName(code, name);
  if (hasName && (NamesDingbats() || !GFIsDingbatName(name.View())))
    GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, unicode);
  std::int32_t gid;
  if (unicode.IsEmpty() && GetGlyphID(code, gid)) GetFont().GetUnicodeForGlyph(gid, lookupMode_, unicode);
  if (unicode.IsEmpty()) unicode = GFGetCharactersOfName(name.View());
  unicode.ToUTF16Buffer(units);
  return units.GetUnitCount() > 0;
}

// Goes over glyph names: the known names of the character come first, then a numbered one, and the
// first with a code wins.
bool GFEncodingSimple::MapUnicodeToCode(std::uint16_t unit, GBuffer& bytes) const {
  GTable<GBuffer> names;
  GUnicodeEncoding::GetInstance()->GetGlyphNames(GCharCode(unit), names);
  names.Append(GFMakeNumberedName(unit));
  GCharCode code;
  for (const GBuffer& name : names) {
    if (!NamesDingbats() && GFIsDingbatName(name.View())) continue;
    GetCodeForGlyphName(name, code);
    if (code.IsEmpty()) continue;
    code.ToBuffer(bytes);
    return true;
  }
  return false;
}

bool GFEncodingSimple::MapCodeToGlyphName(const GCharCode& code, GBuffer& name) const {
  if (code.GetLength() != 1) return false;
  if (const GBuffer* difference = differences_.Find(ToByte(code))) {
    name = *difference;
    return true;
  }
  if (base_ && base_->GetGlyphName(code, name)) return true;
  return base_ && base_.Get() == GFGetMacRomanEncodingTT() && GFGetMacSignName(ToByte(code), name);
}

// If the base puts "A" at 65 but a difference uses 65 for another glyph, the code comes back
// empty; no other code of the base is tried.
void GFEncodingSimple::MapGlyphNameToCode(const GBuffer& name, GCharCode& code) const {
  code.Clear();
  for (const auto& difference : differences_) {
    if (difference.value == name) {
      code = GCharCode(difference.key);
      return;
    }
  }
  if (base_) base_->GetCodeForGlyphName(name, code);
  // The differences may have given the code another glyph.
  if (code.GetLength() != 1 || differences_.Contains(ToByte(code))) code.Clear();
}

// The source must be a GFEncodingSimple, as the cast does not check it. Each byte goes its own
// way: in the same font by the exact glyph name, in a copy of the font by a glyph name with the
// same shape, otherwise by a name that agrees with its text. What finds no code so may still be
// converted by ConvertFromOther. kReplaced means that at least one byte became the default code;
// kInvalid stops there and leaves the earlier codes in out.
std::int32_t GFEncodingSimple::ConvertFromSameClass(const GBuffer& source, const GFEncoding& sourceEncoding,
                                                    GBuffer& out) const {
  out.Clear();
  const bool isSameFont = HasFont() && sourceEncoding.HasFont() && GetFont().IsSame(sourceEncoding.GetFont());
  const auto& other = static_cast<const GFEncodingSimple&>(sourceEncoding);
  const bool namesDingbats = other.NamesDingbats();
  GCharCode defaultCode;
  GetDefaultCode(defaultCode);
  std::int32_t result = kComplete;
  for (std::int32_t i = 0; i < source.GetLength(); ++i) {
    const GCharCode code(source[i]);
    GBuffer name, converted;
    GCharCode own;
    bool isKnown = false;
    if (!isSameFont && HasFont() && other.GetGlyphNameInCopy(code, GetFont(), name)) {
      MapGlyphNameToCode(name, own);
      isKnown = true;  // its text may lead to another glyph
    } else if (!isSameFont) {
      sourceEncoding.GetGlyphName(code, name);
      const bool tells = (namesDingbats || !GFIsDingbatName(name.View())) && other.NamesText(code, name);
      if (!name.IsEmpty() && tells) GetCodeForGlyphName(name, own);
    } else {
      if (!sourceEncoding.MapCodeToGlyphName(code, name)) name = GBuffer(kNotdef);
      if (!name.IsEmpty()) MapGlyphNameToCode(name, own);
    }
    if (own.GetLength() == 1) {
      AppendCode(own, out);
    } else if (!isKnown && ConvertFromOther(source.SubBuffer(i, 1), sourceEncoding, converted) == kComplete) {
      out.AppendBuffer(converted);
    } else if (defaultCode.GetLength() == 1) {
      AppendCode(defaultCode, out);
      result = kReplaced;
    } else {
      return kInvalid;
    }
  }
  return result;
}

// Prefers a question mark; .notdef is looked up if that has no code. False leaves code untouched.
bool GFEncodingSimple::GetDefaultCode(GCharCode& code) const {
  std::uint8_t byte;
  if (!GetByteForGlyphName(GBuffer::FromLiteral("question"), byte) && !GetByteForGlyphName(GBuffer(kNotdef), byte)) {
    return false;
  }
  code = GCharCode(byte);
  return true;
}

bool GFEncodingSimple::FindGlyphForByte(std::uint8_t byte, GFGlyphRef& glyph) const {
  // Valid glyphs alone count as cached, so a failed search is repeated at the next call.
  if (!glyphs_[byte].IsValid() && !FindGlyph(GCharCode(byte), glyphs_[byte])) return false;
  glyph = glyphs_[byte];
  return true;
}

GFGlyphRef GFEncodingSimple::GetGlyphForByte(std::uint8_t byte) const {
  GFGlyphRef glyph;
  if (!FindGlyphForByte(byte, glyph)) throw GFException(GFErrorCode::kGlyphNotFound);
  return glyph;
}

// Goes over the code, so a glyph that the font has but this encoding does not reach is not found.
bool GFEncodingSimple::FindGlyphForGlyphName(const GBuffer& name, GFGlyphRef& glyph) const {
  GCharCode code;
  GetCodeForGlyphName(name, code);
  std::int32_t gid;
  if (code.IsEmpty() || !GetGlyphID(code, gid)) return false;
  glyph = GetFont().GetGlyph(gid);
  return true;
}

GFGlyphRef GFEncodingSimple::GetGlyphForGlyphName(const GBuffer& name) const {
  GFGlyphRef glyph;
  if (!FindGlyphForGlyphName(name, glyph)) throw GFException(GFErrorCode::kGlyphNotFound);
  return glyph;
}

bool GFEncodingSimple::GetByteForGlyphName(const GBuffer& name, std::uint8_t& byte) const {
  GCharCode code;
  GetCodeForGlyphName(name, code);
  if (code.GetLength() == 1) byte = ToByte(code);
  return code.GetLength() == 1;
}

bool GFEncodingSimple::GetGlyphNameForByte(std::uint8_t byte, GBuffer& name) const {
  return GetGlyphName(GCharCode(byte), name);
}

// Says whether a name agrees with the text that the code is mapped to. The question arises just
// for a TrueType font on its built-in encoding, for a code without a difference that has a mapped
// text; elsewhere the answer is true.
bool GFEncodingSimple::NamesText(const GCharCode& code, const GBuffer& name) const {
  GBuffer text;
  if (baseName_ != kBuiltInEncodingName || differences_.Contains(ToByte(code)) || !HasFont() ||
      !GFFontTrueType::CanHold(GetFont()) || !FindMappedText(code, text))
    return true;
  GTable<GBuffer> names;
  if (text.GetUnitCount() == 1) GUnicodeEncoding::GetInstance()->GetGlyphNames(GCharCode(text.GetUnit(0)), names);
  if (!names.IsEmpty()) return true;  // the text itself has told the name
  GCharCode character;
  GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, character);
  // The name "fi" with the mapped text "fi" passes through U+FB01 and its decomposition; with the
  // text "xy" it would not. A name that tells no character cannot contradict the text.
  return character.IsEmpty() || Spells(character, text);
}

// Finds a glyph name that can be used in a copy of the font as it stands: both fonts must have it,
// for glyphs of the same shape. The name is written on success alone, so callers can go on with
// other ways after false.
bool GFEncodingSimple::GetGlyphNameInCopy(const GCharCode& code, const GFFont& copy, GBuffer& name) const {
  GBuffer found;
  if (!HasFont() || !MapCodeToGlyphName(code, found) || found.IsEmpty() || found == kNotdef) return false;
  if (!GetFont().HasGlyphName(found) || !copy.HasGlyphName(found) || !IsCopy(GetFont(), copy)) return false;
  if (!HasSameShape(GetFont(), copy, found)) return false;
  // A code named "space" but mapped to U+00A0 fails here, even if the glyphs look the same.
  if (GBuffer text; FindMappedText(code, text) && text.GetUnitCount() == 1 && SharesGlyph(text.GetUnit(0)))
    return false;
  name = std::move(found);
  return true;
}

// A font's built-in encoding is no named table, so its names are given out like differences. For
// other bases a code without a difference gives false.
bool GFEncodingSimple::GetDifferenceGlyphName(std::uint8_t code, GBuffer& name) const {
  if (delegate_) return delegate_->GetDifferenceGlyphName(code, name);
  if (const GBuffer* difference = differences_.Find(code)) {
    name = *difference;
    return true;
  }
  return baseName_ == kBuiltInEncodingName && base_ && base_->GetGlyphName(GCharCode(code), name);
}

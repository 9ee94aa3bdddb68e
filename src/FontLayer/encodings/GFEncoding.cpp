/*
 * Turns strings in a font's own codes into Unicode text, glyphs and glyph names, and back, by way
 * of what derived classes know about their codes. SplitCodes cuts the bytes into codes; the text
 * of a code comes from the ToUnicode CMap first and from the class's MapCodeToUnicode after that,
 * and the way back keeps the same order. ConvertFrom takes the shortest way from another encoding:
 * a copy, the class's own conversion, glyph by glyph within one font, or through composed Unicode
 * text. A character without a code becomes the default code where there is one, and the result is
 * then kReplaced.
 */
#include "FontLayer/encodings/GFEncoding.h"

#include <unicode/utf16.h>

#include <algorithm>
#include <iterator>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFException.h"

namespace {

const GBuffer& ClassName() {
  static const GBuffer& name = *new GBuffer(GBuffer::FromLiteral("GFEncoding"));
  return name;
}

bool IsWhitespace(std::uint16_t unit) {
  // The table must stay in ascending order, as the binary search relies on it. U+2000 to U+200B
  // are tested as a range instead.
  constexpr std::uint16_t kSpaces[] = {0x0009, 0x000A, 0x000B, 0x000C, 0x000D, 0x0020, 0x00A0, 0x1680, 0x202F, 0x3000};
  return (unit >= 0x2000 && unit <= 0x200B) || std::binary_search(std::begin(kSpaces), std::end(kSpaces), unit);
}

// Another character that a font may have instead: it names the glyphs of some Greek letters as those of the signs that
// look the same, and composing a text turns angle brackets into the East Asian ones. 0 for most.
std::uint16_t GetTwin(std::uint16_t unit) {
  switch (unit) {
    case 0x0394:
      return 0x2206;  // Delta
    case 0x03A9:
      return 0x2126;  // Omega
    case 0x03BC:
      return 0x00B5;  // mu
    case 0x3008:
      return 0x2329;
    case 0x3009:
      return 0x232A;
    default:
      return 0;
  }
}

// What programs write for a glyph that has no character, such as a vertical or joined form: U+FFFD, 0 or no character.
bool IsPlaceholder(std::uint16_t unit) { return unit == 0 || unit >= 0xFFFD; }

// The code of the same number with one byte instead of two, or the reverse; empty when there is none.
GCharCode GetOtherForm(const GCharCode& code) {
  const std::uint32_t number = code.ToNumber();
  // Code 41 of one byte gives 0041 of two, since 3 - 1 = 2, and 0041 gives 41. 0141 has no form of
  // one byte.
  if (number > 0xFF || (code.GetLength() != 1 && code.GetLength() != 2)) return GCharCode();
  return GCharCode(number, 3 - code.GetLength());
}

}  // namespace

// Answering to the common name as well lets ConvertFromOther recognize an encoding of whatever
// derived class before it casts.
bool GFEncoding::HasName(const GBuffer& name) const { return name == ClassName() || GEncoding::HasName(name); }

void GFEncoding::Reset() {
  ClearFont();
  ClearToUnicodeCMap();
  SetForeignProgram(false);
}

void GFEncoding::SetFont(const GFFont& font) { font_ = font; }
void GFEncoding::ClearFont() { font_ = GFFont(); }

const GFFont& GFEncoding::GetFont() const {
  if (font_.IsEmpty()) throw GFException(GFErrorCode::kFontNotFound);
  return font_;
}

bool GFEncoding::QueryFont(GFFont& font) const {
  // Without a font the caller's object stays as it was, so the result has to be looked at.
  if (HasFont()) font = font_;
  return HasFont();
}

bool GFEncoding::QueryToUnicodeCMap(GFCMapUnicode& cmap) const {
  if (HasToUnicodeCMap()) cmap = toUnicode_;
  return HasToUnicodeCMap();
}

bool GFEncoding::GetSingleCode(const GBuffer& bytes, GCharCode& code) const {
  GTable<GCharCode> codes;
  if (!SplitCodes(bytes, codes) || codes.GetCount() != 1) return false;
  code = codes[0];
  return true;
}

void GFEncoding::AppendCode(const GCharCode& code, GBuffer& bytes) const { bytes.AppendView(code.View()); }

void GFEncoding::AppendCodes(const GTable<GCharCode>& codes, GBuffer& bytes) const {
  for (const GCharCode& code : codes) AppendCode(code, bytes);
}

// The bytes are cleared first, even when there is no default code; they are then left empty.
bool GFEncoding::AppendDefaultCode(GBuffer& bytes) const {
  bytes.Clear();
  GCharCode code;
  if (!GetDefaultCode(code)) return false;
  AppendCode(code, bytes);
  return true;
}

bool GFEncoding::FindGlyph(const GCharCode& code, GFGlyphRef& glyph) const {
  if (!HasFont()) return false;
  std::int32_t gid;
  // A code without a glyph still succeeds, with glyph 0, so false means just that there is no
  // font.
  glyph = font_.GetGlyph(GetGlyphID(code, gid) ? gid : 0);
  return true;
}

GFGlyphRef GFEncoding::GetGlyph(const GCharCode& code) const {
  GFGlyphRef glyph;
  if (!FindGlyph(code, glyph)) throw GFException(GFErrorCode::kGlyphNotFound);
  return glyph;
}

std::int32_t GFEncoding::CheckGlyph(const GCharCode& code) const {
  if (!HasFont()) return kGlyphUnknown;
  std::int32_t gid;
  if (!GetGlyphID(code, gid)) return kGlyphMissing;
  // Glyphs that cannot be loaded have the record of glyph 0.
  return gid != 0 && font_.GetGlyph(gid) == font_.GetGlyph(0) ? kGlyphMissing : kGlyphPresent;
}

std::int32_t GFEncoding::GetWritingMode() const { return 0; }
std::uint16_t GFEncoding::GetReplacementCharacter() const { return '?'; }
void GFEncoding::AdjustCodesForWritingMode(GBuffer&) const {}

// Some producers write the codes at another length than the strings have them, and all readers put up with it.
bool GFEncoding::FindMappedText(const GCharCode& code, GBuffer& units) const {
  if (!HasToUnicodeCMap()) return false;
  // The code as it stands goes first, so that a CMap which lists both 41 and 0041 gives each its
  // own text.
  if (toUnicode_.GetUnicodeForCode(code, units)) return true;
  const GCharCode other = GetOtherForm(code);
  return !other.IsEmpty() && toUnicode_.GetUnicodeForCode(other, units);
}

bool GFEncoding::FindMappedCode(std::uint16_t unit, GBuffer& bytes) const {
  if (!HasToUnicodeCMap() || !toUnicode_.GetCodeForUnicode(unit, bytes)) return false;
  const GCharCode found(bytes);
  GCharCode code;
  // The CMap may list <41> where strings have two bytes. Then 0041 is tried, and taken only if it
  // reads back as the same text as <41>: a CMap that gives 0041 a text of its own means another
  // character by it.
  if (!GetSingleCode(bytes, code)) {
    GBuffer text, wanted;
    GetOtherForm(found).ToBuffer(bytes);
    if (!GetSingleCode(bytes, code) || !FindMappedText(code, text)) return false;
    if (!toUnicode_.GetUnicodeForCode(found, wanted) || text != wanted) return false;
  }
  AdjustCodesForWritingMode(bytes);
  return true;
}

bool GFEncoding::CodeToUnicode(const GCharCode& code, GBuffer& units) const {
  // The CMap of the file goes before the class's own knowledge, so an empty text from it counts as
  // found, too.
  if (FindMappedText(code, units) || MapCodeToUnicode(code, units)) return true;
  units.Clear();
  units.AppendUInt16(GetReplacementCharacter());
  return false;
}

bool GFEncoding::UnicodeToCode(std::uint16_t unit, GBuffer& bytes) const {
  // For U+03A9 the sign U+2126 is tried after the letter itself; for a character without a twin
  // the second round is skipped, as its 0 is no character to look for.
  for (const std::uint16_t wanted : {unit, GetTwin(unit)}) {
    if (wanted != 0 && (FindMappedCode(wanted, bytes) || MapUnicodeToCode(wanted, bytes))) return true;
  }
  AppendDefaultCode(bytes);
  return false;
}

std::int32_t GFEncoding::ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const {
  if (&sourceEncoding == this) {
    out = source;
    return kComplete;
  }
  // Equal names stand for equal classes; the cast here and the one in the derived class's
  // ConvertFromSameClass rely on that.
  if (sourceEncoding.GetName() == GetName()) {
    return ConvertFromSameClass(source, static_cast<const GFEncoding&>(sourceEncoding), out);
  }
  return ConvertFromOther(source, sourceEncoding, out);
}

std::int32_t GFEncoding::ConvertFromOther(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const {
  out.Clear();
  if (HasFont() && sourceEncoding.HasName(ClassName())) {
    const GFEncoding& other = static_cast<const GFEncoding&>(sourceEncoding);
    // The way by glyphs needs the same font on both sides, because it compares glyph numbers,
    // which mean nothing between two fonts.
    if (other.HasFont() && other.font_.IsSame(font_)) return ConvertByGlyphs(source, other, out);
  }
  GBuffer units;
  const std::int32_t result = GUnicodeEncoding::GetInstance()->ConvertFrom(source, sourceEncoding, units);
  // Results other than these two end the conversion with nothing in the output.
  if (result != kComplete && result != kReplaced) return result;
  return AppendText(units, out) ? result : kReplaced;
}

// Appends the codes of the composed text; false when it has characters that the encoding lacks.
bool GFEncoding::AppendText(GBuffer& units, GBuffer& out) const {
  // Composing joins a letter and its accent where Unicode has one character for both, as fonts
  // seldom have a code for the accent alone.
  GUnicodeEncoding::GetInstance()->Normalize(units);
  bool all = true;
  GBuffer bytes;
  for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) {
    const std::uint32_t unit = units.GetUnit(i);
    const bool isPair = U16_IS_LEAD(unit) && i + 1 < units.GetUnitCount() && U16_IS_TRAIL(units.GetUnit(i + 1));
    // A surrogate pair is one character and is tried as a code of four bytes, lead unit in the
    // upper half. Without such a code each half goes through UnicodeToCode in a round of its own.
    if (isPair && MapPairToCode(GCharCode(unit << 16 | units.GetUnit(i + 1), 4), bytes)) {
      ++i;
    } else {
      // On failure the bytes hold the default code, if any, so the text goes on behind the gap.
      all &= UnicodeToCode(units.GetUnit(i), bytes);
    }
    out.AppendBuffer(bytes);
  }
  return all;
}

// Between encodings of one font the same glyphs are kept: by the same character where that leads there, else by number.
std::int32_t GFEncoding::ConvertByGlyphs(const GBuffer& source, const GFEncoding& other, GBuffer& out) const {
  GTable<GCharCode> codes;
  if (!other.SplitCodes(source, codes)) return kInvalid;
  std::int32_t result = kComplete;
  GBuffer units, bytes;
  for (const GCharCode& code : codes) {
    std::int32_t gid = 0, found;
    const bool hasGlyph = other.GetGlyphID(code, gid);
    const bool hasText = other.CodeToUnicode(code, units);
    GCharCode own;
    if (hasGlyph && hasText) {
      GUnicodeEncoding::GetInstance()->Normalize(units);
      // The character counts only if its code leads back to the very same glyph. Small capitals,
      // for example, share their character with the normal letters, and going by text alone would
      // change what is seen.
      if (units.GetUnitCount() == 1 && UnicodeToCode(units.GetUnit(0), bytes) && GetSingleCode(bytes, own) &&
          GetGlyphID(own, found) && found == gid) {
        AppendCode(own, out);
        continue;
      }
    } else if (hasText) {
      // The source has no glyph here, so there is nothing to keep but the text.
      if (!AppendText(units, out)) result = kReplaced;
      continue;
    }
    // A stand-in does not know it: what the code showed would be gone.
    const bool isLost = !hasGlyph && other.HasForeignProgram();
    // A code with neither glyph nor text shows glyph 0, and the code of glyph 0 shows the same
    // here.
    if (!isLost && GetCodeForGlyphID(hasGlyph ? gid : 0, own)) {
      AppendCode(own, out);
      continue;
    }
    if (GetDefaultCode(own)) AppendCode(own, out);
    result = kReplaced;
  }
  return result;
}

std::int32_t GFEncoding::ToUnicode(const GBuffer& source, GBuffer& out) const {
  out.Clear();
  GTable<GCharCode> codes;
  // The output is already cleared, so a string that ends within a code yields no text at all.
  if (!SplitCodes(source, codes)) return kInvalid;
  std::int32_t result = kComplete;
  GBuffer units;
  for (const GCharCode& code : codes) {
    // Where several glyphs show a word, some producers give its text to one of them, and none to the others.
    if (!CodeToUnicode(code, units) || units.IsEmpty() || IsPlaceholder(units.GetUnit(0))) result = kReplaced;
    out.AppendBuffer(units);
  }
  return result;
}

bool GFEncoding::GetGlyphName(const GCharCode& code, GBuffer& name) const {
  name.Clear();
  GBuffer units;
  // Glyph names are looked up by one unit; a code that stands for several letters is left to the
  // class.
  if (FindMappedText(code, units) && units.GetUnitCount() == 1) {
    FindGlyphName(units.GetUnit(0), name);
    if (!name.IsEmpty()) return true;
  }
  return MapCodeToGlyphName(code, name);
}

void GFEncoding::FindGlyphName(std::uint16_t unit, GBuffer& name) const {
  GTable<GBuffer> names;
  GUnicodeEncoding::GetInstance()->GetGlyphNames(GCharCode(unit), names);
  name.Clear();
  if (names.IsEmpty()) return;
  name = names[0];
  if (!HasFont()) return;
  // A character can have several names. The one that the font uses is preferred, since a name that
  // it lacks would find no glyph there.
  const auto* found =
      std::find_if(names.begin(), names.end(), [this](const GBuffer& n) { return font_.HasGlyphName(n); });
  if (found != names.end()) name = *found;
}

void GFEncoding::GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const {
  code.Clear();
  if (HasToUnicodeCMap()) {
    GCharCode unit;
    GBuffer bytes;
    GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, unit);
    // Two bytes are one UTF-16 unit, which is as much as FindMappedCode can look up.
    if (unit.GetLength() == 2 && FindMappedCode(static_cast<std::uint16_t>(unit.ToNumber()), bytes) &&
        GetSingleCode(bytes, code)) {
      return;
    }
  }
  MapGlyphNameToCode(name, code);
}

std::int32_t GFEncoding::IsWhitespaceCode(const GCharCode& code) const {
  GBuffer bytes, units;
  AppendCode(code, bytes);
  // The code goes through ToUnicode as a string of its own, so a code that would not be split off
  // as one, or whose text is only a replacement, ends up as undecided.
  if (ToUnicode(bytes, units) != kComplete || units.GetUnitCount() != 1) return 1;
  return IsWhitespace(units.GetUnit(0)) ? 2 : 0;
}

bool GFEncoding::IsBlankInAnyFont(const GCharCode& code) const {
  // Both sources must call it a space: the text that counts first, and what the encoding knows
  // without the ToUnicode CMap.
  if (IsWhitespaceCode(code) != 2) return false;
  GBuffer units;
  return MapCodeToUnicode(code, units) && units.GetUnitCount() == 1 && IsWhitespace(units.GetUnit(0));
}

/*
 * Turns byte strings of unknown encoding into Unicode readings and compares names on those.
 * DecodeCandidates is the centre: it takes a byte-order mark at its word, and otherwise tries the
 * encodings of GetCandidateEncodings in turn and keeps those that read the bytes completely.
 * NameMatcher holds the readings of its pattern and tests those of each new name against them,
 * while BytesRegexFormat tries pairs of readings until one matches. TextMatches and RegexFormat
 * take strings that are already decoded.
 */
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

#include <bit>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GRegEx.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// An accented letter of an old Latin encoding makes a Japanese one with the letter behind it. That stands alone among
// Latin letters, as in "Pr\xE4gung".
bool LooksJapanese(const GBuffer& units) {
  // A place outside the text counts as not Eastern, so the loop below can ask for both neighbours
  // at the first and last unit too.
  const auto isEastern = [&](std::int32_t i) {
    return i >= 0 && i < units.GetUnitCount() && units.GetUnit(i) >= 0x3000;
  };
  // Setting 0x20 folds capitals into small letters: 'P' is 0x50 and becomes 0x70, 'p'. Outside the
  // text the 0 is no letter.
  const auto isLatin = [&](std::int32_t i) {
    const int letter = i >= 0 && i < units.GetUnitCount() ? units.GetUnit(i) | 0x20 : 0;
    return letter >= 'a' && letter <= 'z';
  };
  for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) {
    const bool isAlone = isEastern(i) && !isEastern(i - 1) && !isEastern(i + 1);
    // One Latin neighbour is enough. Two Eastern characters side by side are not alone, so real
    // Japanese words next to Latin ones pass.
    if (isAlone && (isLatin(i - 1) || isLatin(i + 1))) return false;
  }
  return true;
}

}  // namespace

namespace GOTextMatch {

const GTable<const GEncoding*>& GetCandidateEncodings() {
  // The order matters: readings keep it, and BytesRegexFormat takes the first one of a format.
  static const GTable<const GEncoding*> kEncodings{
      GUTF8Encoding::GetInstance(), GPlatformEncoding::GetMacJapaneseEncoding(), GWinAnsiEncoding::GetInstance(),
      GMacRomanEncoding::GetInstance(), GPDFDocEncoding::GetInstance()};
  return kEncodings;
}

GTable<GString> DecodeCandidates(const GBuffer& bytes) {
  const bool bigEndian = bytes.View().starts_with("\xFE\xFF");
  if (bigEndian || bytes.View().starts_with("\xFF\xFE")) {
    GBuffer units(bytes.View().substr(2));
    // The units must end up in the machine's own order. On a little-endian machine FE FF gives
    // true != false and swaps, while FF FE gives false != false and does not.
    if (bigEndian != (std::endian::native == std::endian::big)) SwapByteOrder16(units);
    RemoveLanguageEscape(units);
    return {GString(TrimTrailingZeros(units, true), GUnicodeEncoding::GetInstance())};
  }
  GBuffer trimmed = bytes;
  TrimTrailingZeros(trimmed, false);
  // Empty bytes still have one reading, the empty string. Without it an empty format would look
  // undecodable to BytesRegexFormat.
  if (trimmed.IsEmpty()) return {GString()};
  GTable<GString> readings, unlikely;
  for (const GEncoding* encoding : GetCandidateEncodings()) {
    GBuffer units;
    if (encoding->ToUnicode(trimmed, units) != GEncoding::kComplete) continue;
    // Only the Japanese reading is ever doubted, and it is put off rather than dropped, so a name
    // that really is Japanese can still match.
    const bool isLikely = encoding != GPlatformEncoding::GetMacJapaneseEncoding() || LooksJapanese(units);
    (isLikely ? readings : unlikely).AddUnique(GString(std::move(units), GUnicodeEncoding::GetInstance()));
  }
  // AddUnique drops readings that agree: "Cyan" comes out the same in each encoding and is kept
  // once.
  for (const GString& reading : unlikely) readings.AddUnique(reading);
  return readings;
}

// Equal bytes match even where no encoding can read them.
bool BytesMatch(const GBuffer& a, const GBuffer& b) { return a == b || NameMatcher(a, false).Matches(b); }

bool BytesNameMatches(const GBuffer& pattern, const GBuffer& text, bool useRegex) {
  // An expression gets no shortcut for equal bytes, since "A+B" as an expression does not match
  // the name "A+B".
  return useRegex ? NameMatcher(pattern, true).Matches(text) : BytesMatch(pattern, text);
}

bool TextMatches(const GString& pattern, const GString& text, bool useRegex) {
  GString unused;
  return useRegex ? RegexFormat(text, pattern, {}, unused) : pattern == text;
}

bool RegexFormat(const GString& text, const GString& pattern, const GString& format, GString& result) {
  // Composed, so that a letter with its accent is one character.
  const auto read = [](const GString& given) { return GBuffer(given.MakeUnicode().ToUTF8()); };
  GBuffer formatted;
  try {
    if (!GRegExFormat(read(text), read(pattern), read(format), formatted)) return false;
  } catch (const GCustomException&) {
    // An expression that cannot be used thus counts as no match, and `result` keeps its old value.
    return false;
  }
  result = GString::FromUTF8(formatted.View());
  return true;
}

bool BytesRegexFormat(const GBuffer& text, const GBuffer& pattern, const GBuffer& format, GBuffer& result) {
  const GTable<GString> patterns = DecodeCandidates(pattern), formats = DecodeCandidates(format);
  if (formats.IsEmpty()) return false;
  // The text is the outer loop, so its likelier reading is tried with every reading of the pattern
  // before the next one gets a turn.
  for (const GString& reading : DecodeCandidates(text)) {
    for (const GString& expression : patterns) {
      // The format has no say in whether the pattern matches, so its likeliest reading serves for
      // all pairs.
      if (GString formatted; RegexFormat(reading, expression, formats[0], formatted)) {
        result = GBuffer(formatted.ToUTF8());
        return true;
      }
    }
  }
  return false;
}

bool NameMatcher::Matches(const GBuffer& name) const {
  if (!useRegex_ && name == pattern_) return true;
  // Names judged earlier are answered from the map without decoding. The map is written in a const
  // method, so two threads must not ask the same matcher at once.
  if (const auto known = answers_.find(name); known != answers_.end()) return known->second;
  bool matches = false;
  for (const GString& reading : DecodeCandidates(name)) {
    // Once a pair has matched, the || spares the remaining comparisons.
    for (const GString& pattern : readings_) matches = matches || TextMatches(pattern, reading, useRegex_);
  }
  return answers_[GBuffer(name.View())] = matches;
}

}  // namespace GOTextMatch

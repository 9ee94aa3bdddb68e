#include "PDFObjectToolsLayer/content/GOTextMatch.h"

#include <bit>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GRegEx.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace GOTextMatch {

const GTable<const GEncoding*>& GetCandidateEncodings() {
  static const GTable<const GEncoding*> kEncodings{GUTF8Encoding::GetInstance(),
                                                   GPlatformEncoding::GetMacJapaneseEncoding(),
                                                   GWinAnsiEncoding::GetInstance(), GMacRomanEncoding::GetInstance()};
  return kEncodings;
}

GTable<GString> DecodeCandidates(const GBuffer& bytes) {
  const bool bigEndian = bytes.View().starts_with("\xFE\xFF");
  if (bigEndian || bytes.View().starts_with("\xFF\xFE")) {
    GBuffer units(bytes.View().substr(2));
    if (bigEndian != (std::endian::native == std::endian::big)) SwapByteOrder16(units);
    RemoveLanguageEscape(units);
    return {GString(TrimTrailingZeros(units, true), GUnicodeEncoding::GetInstance())};
  }
  GBuffer trimmed = bytes;
  TrimTrailingZeros(trimmed, false);
  if (trimmed.IsEmpty()) return {GString()};
  GTable<GString> readings;
  for (const GEncoding* encoding : GetCandidateEncodings()) {
    if (GBuffer units; encoding->ToUnicode(trimmed, units) == GEncoding::kComplete)
      readings.AddUnique(GString(std::move(units), GUnicodeEncoding::GetInstance()));
  }
  return readings;
}

bool BytesMatch(const GBuffer& a, const GBuffer& b) { return a == b || NameMatcher(a, false).Matches(b); }

bool BytesNameMatches(const GBuffer& pattern, const GBuffer& text, bool useRegex) {
  return useRegex ? NameMatcher(pattern, true).Matches(text) : BytesMatch(pattern, text);
}

bool TextMatches(const GString& pattern, const GString& text, bool useRegex) {
  GString unused;
  return useRegex ? RegexFormat(text, pattern, {}, unused) : pattern == text;
}

bool RegexFormat(const GString& text, const GString& pattern, const GString& format, GString& result) {
  GBuffer formatted;
  try {
    if (!GRegExFormat(GBuffer(text.ToUTF8()), GBuffer(pattern.ToUTF8()), GBuffer(format.ToUTF8()), formatted))
      return false;
  } catch (const GCustomException&) {
    return false;
  }
  result = GString::FromUTF8(formatted.View());
  return true;
}

bool BytesRegexFormat(const GBuffer& text, const GBuffer& pattern, const GBuffer& format, GBuffer& result) {
  const GTable<GString> patterns = DecodeCandidates(pattern), formats = DecodeCandidates(format);
  if (formats.IsEmpty()) return false;
  for (const GString& reading : DecodeCandidates(text)) {
    for (const GString& expression : patterns) {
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
  if (const auto known = answers_.find(name); known != answers_.end()) return known->second;
  bool matches = false;
  for (const GString& reading : DecodeCandidates(name)) {
    for (const GString& pattern : readings_) matches = matches || TextMatches(pattern, reading, useRegex_);
  }
  return answers_[GBuffer(name.View())] = matches;
}

}  // namespace GOTextMatch

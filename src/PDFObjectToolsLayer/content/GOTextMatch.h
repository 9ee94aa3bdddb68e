#pragma once

#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GEncoding;

// Matches the names of colorants and layers, whose encoding no file tells, with those that users give: two match when
// some way of reading both makes them equal. A regular expression must match the whole name; one that is wrong matches
// nothing. In a format "$1" stands for a group.
namespace GOTextMatch {

// UTF-8, Mac Japanese, WinAnsi, Mac Roman, and PDFDocEncoding, which Scribus writes.
const GTable<const GEncoding*>& GetCandidateEncodings();
// Every clean reading, each once, the likely ones first; only one for bytes with a byte-order mark.
GTable<GString> DecodeCandidates(const GBuffer& bytes);

bool BytesMatch(const GBuffer& a, const GBuffer& b);
bool BytesNameMatches(const GBuffer& pattern, const GBuffer& text, bool useRegex);
bool TextMatches(const GString& pattern, const GString& text, bool useRegex);
// The result is only set on a match; that of the second is in UTF-8.
bool RegexFormat(const GString& text, const GString& pattern, const GString& format, GString& result);
bool BytesRegexFormat(const GBuffer& text, const GBuffer& pattern, const GBuffer& format, GBuffer& result);

// BytesNameMatches for a visitor that asks about many objects: the pattern is decoded once, and each name judged once.
class NameMatcher {
 public:
  NameMatcher() : NameMatcher(GBuffer(), false) {}
  NameMatcher(const GBuffer& pattern, bool useRegex)
      : pattern_(pattern), readings_(DecodeCandidates(pattern)), useRegex_(useRegex) {}

  bool Matches(const GBuffer& name) const;

 private:
  GBuffer pattern_;
  GTable<GString> readings_;
  bool useRegex_;
  mutable std::unordered_map<GBuffer, bool> answers_;
};

}  // namespace GOTextMatch

/*
 * Turns the bytes of ink names into text and back, decides whether a pattern is meant for a
 * colorant, and swaps or strips the suffix at the end of a name. FindSpotSuffix gives a suffix as
 * its index in kSpotSuffixes. These indices are also the values of GOVSpotSuffix, so the table and
 * the enum must keep the same order.
 */
#include "PDFObjectActions/support/spots/GOVSpotNames.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>

#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr std::string_view kSpotSuffixes[] = {"CV", "CVC", "CVU", "CVS", "CVP", "C", "U", "M", "EC", "PC"};
// A digit may stand right before a suffix, as in "185C", but belongs to the name, so it is no
// joint to be stripped.
constexpr std::string_view kSuffixSeparators = " -_0123456789", kSuffixJoints = " -_";

// The suffix at the end of the name, or -1. There is never more than one: a separator stands in front of it.
std::int32_t FindSpotSuffix(std::string_view name) {
  for (std::int32_t i = 0; i < std::ssize(kSpotSuffixes); ++i) {
    const std::string_view suffix = kSpotSuffixes[i];
    // "185 CVC" fits "CVC" alone, since the "C" at its end follows a "V". A name that is just "C"
    // has no suffix, as nothing stands before it.
    if (name.size() > suffix.size() && name.ends_with(suffix) &&
        kSuffixSeparators.find(name[name.size() - suffix.size() - 1]) != std::string_view::npos) {
      return i;
    }
  }
  return -1;
}

}  // namespace

GString GOVSpotNameText(const GBuffer& name) {
  GString text;
  GADecodeTextBytes(text, name);
  return text;
}

void GOVSpotNameParameter(GOVFields& f, const char* key, GBuffer& name) {
  const GString before = GOVSpotNameText(name);
  GString text = before;
  f(key, text);
  // The bytes are replaced only when the text was changed; else a name in another encoding would
  // turn into UTF-8 and no longer match its ink.
  if (text != before) name = GBuffer(text.ToUTF8());
}

bool GOVPatternMeans(const GBuffer& pattern, const GBuffer& colorant) {
  if (GOColorantKind(colorant) == kGOSpotColorant) return true;
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; };
  const std::string_view pieces = pattern.View();
  std::string text, name(colorant.View());
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    // "[Bb]lack" spells it, too.
    const bool isEitherCase = pieces[i] == '[' && i + 3 < pieces.size() && pieces[i + 3] == ']' &&
                              lower(pieces[i + 1]) == lower(pieces[i + 2]);
    // For "[Bb]lack" this adds one "b" and skips to the "l", which gives "black".
    text += lower(pieces[isEitherCase ? i + 1 : i]);
    if (isEitherCase) i += 3;
  }
  std::ranges::transform(name, name.begin(), lower);
  return text.find(name) != std::string::npos;
}

GBuffer GOVSpotSuffixText(GOVSpotSuffix suffix) {
  const bool isKnown = suffix >= 0 && suffix < std::ssize(kSpotSuffixes) && suffix != kGOVNoSuffix;
  return isKnown ? GBuffer(kSpotSuffixes[suffix]) : GBuffer();
}

bool GOVHasOtherSpotSuffix(const GBuffer& name, GOVSpotSuffix suffix) {
  const std::int32_t own = FindSpotSuffix(name.ToStdString());
  // "EC" has the index 8, which is also kGOVNoSuffix, so the second test is needed for "EC" to be
  // stripped as well.
  return own >= 0 && (own != suffix || suffix == kGOVNoSuffix);
}

std::optional<GBuffer> GOVWithSpotSuffix(const GBuffer& name, GOVSpotSuffix suffix) {
  if (!GOVHasOtherSpotSuffix(name, suffix)) return std::nullopt;
  std::string text = name.ToStdString();
  text.resize(text.size() - kSpotSuffixes[FindSpotSuffix(text)].size());
  if (suffix == kGOVNoSuffix) {
    // What parts the name from its suffix goes, too, or "Blue 300 " gets a plate beside that of "Blue 300". A spot
    // color named "Black C" must not become the process color.
    const GBuffer bare(text.substr(0, text.find_last_not_of(kSuffixJoints) + 1));
    if (bare.GetLength() > 0 && GOColorantKind(bare) == kGOSpotColorant) return bare;
  }
  // The separator stays: "185 CVC" becomes "185 C" for kGOVSuffixC, and "Black C" becomes "Black "
  // for kGOVNoSuffix.
  return GBuffer(text + GOVSpotSuffixText(suffix).ToStdString());
}

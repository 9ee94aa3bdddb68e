#include "BasicFrameworkCoreLayer/core/GRegEx.h"

#include <deque>
#include <iterator>
#include <string>
#include <utility>

#include <boost/regex/icu.hpp>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

// Callers try one pattern on thousands of names, so the last few stay compiled.
boost::u32regex Compile(const std::string& pattern) {
  constexpr std::size_t kKept = 8;
  static auto& recent = *new std::deque<std::pair<std::string, boost::u32regex>>;
  for (auto& [text, compiled] : recent) {
    if (text == pattern) return compiled;
  }
  using Characters = boost::u8_to_u32_iterator<std::string::const_iterator, UChar32>;
  const auto begin = pattern.begin(), end = pattern.end();
  boost::u32regex compiled;
  compiled.imbue(icu::Locale::getRoot());  // not the host's
  compiled.assign(Characters(begin, begin, end), Characters(end, begin, end));
  if (recent.size() == kKept) recent.pop_back();
  recent.emplace_front(pattern, compiled);
  return compiled;
}

template <class Work>
auto WithPattern(const GBuffer& pattern, Work work) {
  try {
    return work(Compile(pattern.CStr()));
  } catch (const std::bad_alloc&) {
    throw GMemoryException();
  } catch (const std::exception& error) {
    throw GCustomException(GException::kGeneral,
                           GString::FromUTF8("Regular expression \"" + pattern.ToStdString() + "\": " + error.what()));
  }
}

}  // namespace

bool GRegExMatch(const GBuffer& text, const GBuffer& pattern) {
  return WithPattern(pattern,
                     [&](const boost::u32regex& compiled) { return boost::u32regex_match(text.CStr(), compiled); });
}

GBuffer GRegExReplace(const GBuffer& text, const GBuffer& pattern, const GBuffer& format) {
  return WithPattern(pattern, [&](const boost::u32regex& compiled) {
    const char* begin = text.CStr();
    std::string result;
    boost::u32regex_replace(std::back_inserter(result), begin, begin + std::char_traits<char>::length(begin), compiled,
                            format.CStr(), boost::format_no_copy);
    return GBuffer(result);
  });
}

bool GRegExFormat(const GBuffer& text, const GBuffer& pattern, const GBuffer& format, GBuffer& result) {
  return WithPattern(pattern, [&](const boost::u32regex& compiled) {
    boost::cmatch match;
    if (!boost::u32regex_match(text.CStr(), match, compiled)) return false;
    result = GBuffer(match.format(format.CStr()));
    return true;
  });
}

#include "BasicFrameworkCoreLayer/core/GRegEx.h"

#include <deque>
#include <iterator>
#include <locale>
#include <string>
#include <utility>

#include <boost/regex.hpp>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

// Callers try one pattern on thousands of names, so the last few stay compiled.
boost::regex Compile(const std::string& pattern) {
  constexpr std::size_t kKept = 8;
  static auto& recent = *new std::deque<std::pair<std::string, boost::regex>>;
  for (auto& [text, compiled] : recent) {
    if (text == pattern) return compiled;
  }
  boost::regex compiled;
  compiled.imbue(std::locale::classic());  // classes such as \w follow no host's locale
  compiled.assign(pattern);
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
  } catch (const std::runtime_error& error) {
    throw GCustomException(GException::kGeneral,
                           GString::FromUTF8("Regular expression \"" + pattern.ToStdString() + "\": " + error.what()));
  }
}

}  // namespace

bool GRegExMatch(const GBuffer& text, const GBuffer& pattern) {
  return WithPattern(pattern, [&](const boost::regex& compiled) { return boost::regex_match(text.CStr(), compiled); });
}

GBuffer GRegExReplace(const GBuffer& text, const GBuffer& pattern, const GBuffer& format) {
  return WithPattern(pattern, [&](const boost::regex& compiled) {
    const char* begin = text.CStr();
    std::string result;
    boost::regex_replace(std::back_inserter(result), begin, begin + std::char_traits<char>::length(begin), compiled,
                         format.CStr(), boost::format_no_copy);
    return GBuffer(result);
  });
}

bool GRegExFormat(const GBuffer& text, const GBuffer& pattern, const GBuffer& format, GBuffer& result) {
  return WithPattern(pattern, [&](const boost::regex& compiled) {
    boost::cmatch match;
    if (!boost::regex_match(text.CStr(), match, compiled)) return false;
    result = GBuffer(match.format(format.CStr()));
    return true;
  });
}

/*
 * Matches, replaces and formats UTF-8 text with Boost regular expressions that follow ICU's root
 * locale. Each public function hands its work to WithPattern, which fetches the compiled pattern
 * from a small cache and turns failures into the library's own exceptions. Texts are read up to
 * their first null byte.
 */
#include "BasicFrameworkCoreLayer/core/GRegEx.h"

#include <deque>
#include <iterator>
#include <set>
#include <stdexcept>
#include <string>

#include <boost/regex/icu.hpp>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

struct Expression {
  std::string pattern;
  boost::u32regex compiled;
  // Texts on which it gave up, which takes seconds. A document has its fonts on every page.
  std::set<std::string, std::less<>> tooHard;
};

// Callers try one pattern on thousands of names, so the last few stay compiled.
Expression& Compile(const std::string& pattern) {
  // Hits do not move an entry, so the pattern compiled longest ago is the one dropped.
  constexpr std::size_t kKept = 8;
  static auto& recent = *new std::deque<Expression>;
  for (Expression& known : recent) {
    if (known.pattern == pattern) return known;
  }
  using Characters = boost::u8_to_u32_iterator<std::string::const_iterator, UChar32>;
  const auto begin = pattern.begin(), end = pattern.end();
  // Compiled before the cache is touched, so a malformed pattern throws without pushing out a good
  // one.
  boost::u32regex compiled;
  compiled.imbue(icu::Locale::getRoot());  // not the host's
  compiled.assign(Characters(begin, begin, end), Characters(end, begin, end));
  if (recent.size() == kKept) recent.pop_back();
  // Adding at the front of a deque leaves references to its other elements valid.
  return recent.emplace_front(Expression{pattern, compiled, {}});
}

// `match` points into `text`, which must outlive it.
bool MatchWhole(Expression& expression, const char* text, boost::cmatch& match) {
  constexpr std::size_t kMostTexts = 10000;
  if (expression.tooHard.contains(text)) throw std::runtime_error("takes too long");
  try {
    return boost::u32regex_match(text, match, expression.compiled);
  } catch (const std::runtime_error&) {
    // Past the limit a text still fails, but is tried anew each time.
    if (expression.tooHard.size() < kMostTexts) expression.tooHard.emplace(text);
    throw;
  }
}

template <class Work>
auto WithPattern(const GBuffer& pattern, Work work) {
  try {
    // Compiling runs inside the try too, so a malformed pattern is reported like a failed match.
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
  return WithPattern(pattern, [&](Expression& expression) {
    boost::cmatch match;
    return MatchWhole(expression, text.CStr(), match);
  });
}

GBuffer GRegExReplace(const GBuffer& text, const GBuffer& pattern, const GBuffer& format) {
  return WithPattern(pattern, [&](const Expression& expression) {
    const char* begin = text.CStr();
    std::string result;
    // With format_no_copy the text between matches is dropped: "a1b2" with pattern "[0-9]" and
    // format "<$&>" gives "<1><2>", and no match gives an empty result.
    boost::u32regex_replace(std::back_inserter(result), begin, begin + std::char_traits<char>::length(begin),
                            expression.compiled, format.CStr(), boost::format_no_copy);
    return GBuffer(result);
  });
}

bool GRegExFormat(const GBuffer& text, const GBuffer& pattern, const GBuffer& format, GBuffer& result) {
  return WithPattern(pattern, [&](Expression& expression) {
    boost::cmatch match;
    if (!MatchWhole(expression, text.CStr(), match)) return false;
    // Formatted in full before the assignment, so `result` may be the same buffer as `text`;
    // without a match it stays unchanged.
    result = GBuffer(match.format(format.CStr()));
    return true;
  });
}

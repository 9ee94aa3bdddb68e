#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class GOVisitorBase;

// A parameter of a selector that takes one of a few numbers. With another one it would select nothing, and "NOT" behind
// it everything.
struct SelectorNumber {
  struct Meaning {
    std::int32_t number;
    std::string_view text;
  };

  std::int32_t selector;  // 0 for all that have no row of their own
  std::string_view keys;  // with blanks between them
  std::vector<Meaning> meanings;

  std::string Show() const;  // "width (1) or height (2)"
};

const std::vector<SelectorNumber>& GetSelectorNumbers();
// Null for a parameter that takes any number, and for all that is no selector.
const SelectorNumber* FindSelectorNumber(const GOVisitorBase& visitor, std::string_view key);
// Whether it is one of several words with blanks between them.
bool IsAmong(std::string_view words, std::string_view word);

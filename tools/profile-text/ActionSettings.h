#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "tools/profile-text/Statement.h"

class GOVisitorBase;

// Whether the settings of an action do what they say. Those that don't would select nothing or everything, or change
// more than is meant.

// With a number or a name that it doesn't know, a selector finds nothing, and "NOT" behind it takes everything. The
// value is that of the word, as it would be shown. Throws as Fail does.
void TestSelection(const GOVisitorBase& visitor, const Word& word, const std::string& value);
// All settings together. Throws as Fail does.
void TestSettings(const GOVisitorBase& visitor, const Statement& statement);
// How a selector that lacks a parameter takes nothing, or too much; empty for a sound one.
std::string FindSlip(const GOVisitorBase& visitor, const Statement& statement);

// The selections of a list that nothing uses, as "AND" or "OR" is missing: the next selector takes their place.
class UnusedSelections {
 public:
  // In the order of the list.
  void Add(const GOVisitorBase& visitor, const Word& name);
  // The names of their selectors.
  std::vector<Word> Get() const;

 private:
  static constexpr std::size_t kNone = -1;

  void Use(std::size_t count);

  std::vector<std::size_t> stack_;
  std::vector<Word> unused_;
  std::vector<bool> isUsed_;
  bool acts_ = false;
};

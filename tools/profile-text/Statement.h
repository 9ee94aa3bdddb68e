#pragma once

#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"

// The lines of a text that describes a profile or an action list.

// "Key=value" has a key; a plain word has none.
struct Word {
  int line;
  std::string key, value;
  bool isQuoted = false;
  std::vector<std::size_t> commas = {};  // those of the value that stand outside quotation marks
  bool IsVariable() const { return !isQuoted && value.starts_with('$'); }
  GString GetVariable() const { return GString::FromUTF8(value.substr(1)); }
};
// A line, with the indented ones that continue it.
using Statement = std::vector<Word>;

// Throws std::runtime_error with the number of its line.
[[noreturn]] void Fail(const Word& word, const std::string& reason);
// Of many known names it tells those that are most like the wrong one.
[[noreturn]] void FailUnknown(const Word& word, const std::string& what, std::vector<std::string> known);

std::vector<Statement> SplitStatements(const std::string& text);
// Of two that say the same thing the last would win, without a word.
void RefuseRepetitions(const Statement& statement);

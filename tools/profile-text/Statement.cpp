/*
 * Splits a text into statements made of words and reports mistakes as exceptions.
 * SplitStatements() takes the text line by line through SplitWords(), and each word keeps its line
 * number, so Fail() can name the line even when a later check such as RefuseRepetitions() finds
 * the mistake.
 */
#include "tools/profile-text/Statement.h"

#include <algorithm>
#include <cstring>
#include <set>
#include <span>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "tools/profile-text/ValueText.h"

namespace {

// The part of two names that are the same letters in the same order.
double GetLikeness(const std::string& one, const std::string& other) {
  // Longest common subsequence in a single row, where diagonal keeps the entry just overwritten.
  // "Widht" and "Width" share 4 letters, which gives 2 * 4 / 10 = 0.8.
  std::vector<std::int32_t> shared(other.size() + 1);
  for (const char letter : one) {
    std::int32_t diagonal = 0;
    for (std::size_t i = 0; i < other.size(); ++i) {
      const bool isSame = (letter | 0x20) == (other[i] | 0x20);
      const std::int32_t longest = isSame ? diagonal + 1 : std::max(shared[i], shared[i + 1]);
      diagonal = std::exchange(shared[i + 1], longest);
    }
  }
  return 2.0 * shared.back() / static_cast<double>(one.size() + other.size());
}

Statement SplitWords(const std::string& line, int number) {
  Statement words;
  for (std::size_t at = 0; (at = line.find_first_not_of(" \t\r", at)) != std::string::npos && line[at] != '#';) {
    Word word{number, "", ""};
    bool inQuotes = false;
    for (; at < line.size() && (inQuotes || !std::strchr(" \t\r", line[at])); ++at) {
      if (line[at] == '"') {
        inQuotes = !inQuotes;
        word.isQuoted |= word.value.empty();
      } else if (line[at] == '=' && !inQuotes && word.key.empty()) {
        // Only the first = splits: a=b=c has the key a and the value b=c.
        word.key = std::exchange(word.value, "");
      } else {
        // The place in the value tells a separating comma from a quoted one: a,"b,c" becomes a,b,c
        // with only place 1 noted.
        if (!inQuotes && line[at] == ',') word.commas.push_back(word.value.size());
        // Patterns keep theirs, as in \d and \1.
        if (inQuotes && (line.compare(at, 2, "\\\"") == 0 || line.compare(at, 2, "\\\\") == 0)) ++at;
        word.value += line[at];
      }
    }
    if (inQuotes) Fail(word, "a closing quotation mark is missing");
    words.push_back(word);
  }
  return words;
}

}  // namespace

void Fail(const Word& word, const std::string& reason) {
  throw std::runtime_error("line " + std::to_string(word.line) + ": " + reason);
}

void FailUnknown(const Word& word, const std::string& what, std::vector<std::string> known) {
  constexpr std::size_t kMany = 20, kTold = 5;
  const std::string& wrong = word.key.empty() ? word.value : word.key;
  // Up to 20 names are listed in the given order; of more, only the 5 most like the wrong one.
  if (known.size() > kMany) {
    std::stable_sort(known.begin(), known.end(), [&](const std::string& a, const std::string& b) {
      return GetLikeness(wrong, a) > GetLikeness(wrong, b);
    });
    known.resize(kTold);
  }
  Fail(word, "there is no " + what + " \"" + wrong + '"' +
                 (known.empty() ? "" : "; these would do: " + JoinWords(known, ", ")));
}

std::vector<Statement> SplitStatements(const std::string& text) {
  std::vector<Statement> statements;
  std::istringstream lines(text);
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    const Statement words = SplitWords(line, ++number);
    if (words.empty()) continue;
    // A line that starts with a key continues the statement above, even across blank lines; one
    // that starts without a key opens a new statement.
    if (words[0].key.empty() || statements.empty()) statements.emplace_back();
    statements.back().insert(statements.back().end(), words.begin(), words.end());
  }
  if (statements.empty()) throw std::runtime_error("the text is empty");
  return statements;
}

void RefuseRepetitions(const Statement& statement) {
  static const std::set<std::string> kStates = {"warning", "error", "signoff", "silent"};
  std::set<std::string> keys;
  for (const Word& word : std::span(statement).subspan(1)) {
    // States have no key and so share the empty one: "warning" after "error" fails. In quotes they
    // are plain values and may recur.
    if (word.key.empty() && (word.isQuoted || !kStates.contains(word.value))) continue;
    if (!keys.insert(word.key).second) Fail(word, (word.key.empty() ? "the state" : word.key) + " is given twice");
  }
}

#pragma once

#include <cstdint>
#include <deque>

class GString;
struct GMessageRecord;

// A message: its number and its English text in UTF-8, as a named constant in the unit that uses it.
//   const GText kPageIsEmpty{301021, "Page %1 is empty"};      // `static inline const` in a class, `inline const` in a
//   header
// Making one enters it into the English message table, so there is no list to keep. It serves wherever a message
// number is asked for. Two wordings for one number fail a test.
class GText {
 public:
  constexpr GText() = default;  // no message: number 0
  // The text lives as long as the process.
  GText(std::int32_t number, const char* english);

  constexpr operator std::int32_t() const { return number_; }
  constexpr std::int32_t GetNumber() const { return number_; }
  constexpr const char* GetEnglish() const { return english_; }
  // In the current language.
  const GString& ToString() const;

  // Every wording that was ever made, in that order.
  static const std::deque<GMessageRecord>& GetAll();

 private:
  std::int32_t number_ = 0;
  const char* english_ = "";
};

#pragma once

#include <cstdint>
#include <deque>

#include "BasicFrameworkCoreLayer/core/GString.h"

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
  // With "%1", "%2", ... filled by texts, messages or whole numbers.
  template <class... Arguments>
  GString Format(const Arguments&... arguments) const {
    return FormatAll({ToArgument(arguments)...});
  }

  // Every wording that was ever made, in that order.
  static const std::deque<GMessageRecord>& GetAll();

 private:
  static const GString& ToArgument(const GString& text) { return text; }
  static const GString& ToArgument(const GText& text) { return text.ToString(); }
  static GString ToArgument(std::int32_t number) { return GString::GStringFromLong(number); }
  static GString ToArgument(double) = delete;  // say how it is to look: GString::GStringFromDouble, FromLength
  GString FormatAll(std::initializer_list<GString> arguments) const;

  std::int32_t number_ = 0;
  const char* english_ = "";
};

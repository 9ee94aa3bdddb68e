#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

class GString;

// What operators and variables answer: nothing, a truth value, a number, or a text in UTF-16. Each converts to all
// others.
class GvValue {
 public:
  enum Type { kNone, kBool, kInt32, kInt64, kDouble, kText };

  GvValue() = default;
  explicit GvValue(bool value) : value_(value) {}
  explicit GvValue(std::int32_t value) : value_(value) {}
  explicit GvValue(std::int64_t value) : value_(value) {}
  explicit GvValue(double value) : value_(value) {}
  explicit GvValue(std::u16string text) : value_(std::move(text)) {}
  explicit GvValue(const GString& text);
  explicit GvValue(const void*) = delete;

  Type GetType() const { return static_cast<Type>(value_.index()); }
  bool IsNull() const { return GetType() == kNone; }
  bool IsNumber() const { return GetType() >= kInt32 && GetType() <= kDouble; }
  bool IsText() const { return GetType() == kText; }

  // A text is false when it is empty, "0", "false", "no" or "off", but for white space around it; a number when it
  // rounds to 0.
  bool ToBool() const;
  // Halves round up; a text must be a whole number, else it is 0.
  std::int32_t ToInt() const;
  double ToDouble() const;
  std::u16string ToText() const;
  GString ToString() const;

  bool operator==(const GvValue&) const = default;

 private:
  std::variant<std::monostate, bool, std::int32_t, std::int64_t, double, std::u16string> value_;
};

// The whole text, but for white space around it, as a number in C's syntax.
std::optional<double> GvParseNumber(std::u16string_view text);
bool GvIsSpace(char16_t unit);
std::u16string_view GvTrimFront(std::u16string_view text);
std::u16string_view GvTrimBack(std::u16string_view text);
inline std::u16string_view GvTrim(std::u16string_view text) { return GvTrimFront(GvTrimBack(text)); }
std::u16string GvToLower(std::u16string_view text);

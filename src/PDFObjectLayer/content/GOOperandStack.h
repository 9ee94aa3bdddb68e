#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The operands of a content stream: numbers and strings (names are strings here) on a stack each, and the order in
// which they came. Nothing is cleared between operators: what one leaves, a later one may take. Views and spans that it
// gives are valid until the next push.
class GOOperandStack {
 public:
  enum class Kind : std::uint8_t { kNone, kNumber, kString, kArrayStart, kArrayEnd };
  // A member of an array.
  struct Element {
    bool isString;
    double number;
    std::string_view string;
  };

  void PushNumber(double value) {
    numbers_.push_back(value);
    kinds_.push_back(Kind::kNumber);
  }
  void PushString(std::string_view bytes);
  void PushArrayStart() { kinds_.push_back(Kind::kArrayStart); }
  void PushArrayEnd() { kinds_.push_back(Kind::kArrayEnd); }

  // Throws GOSimpleException 1110000 when there are fewer, as every Pop does.
  void Check(std::size_t numbers, std::size_t strings) const {
    if (numbers_.size() < numbers || stringStarts_.size() < strings) ThrowTooFew();
  }
  Kind GetTopKind() const { return kinds_.empty() ? Kind::kNone : kinds_.back(); }
  double PopNumber() { return PopNumbers(1)[0]; }
  // In the order of the stream; valid until the next call.
  std::span<const double> PopNumbers(std::size_t count) {
    Check(count, 0);
    taken_.assign(numbers_.end() - static_cast<std::ptrdiff_t>(count), numbers_.end());
    numbers_.resize(numbers_.size() - count);
    DropKinds(count);
    return taken_;
  }
  // All numbers above the last operand of another kind.
  std::span<const double> PopNumberRun();
  std::string_view PopString();
  // The array on top in the order of the stream, valid until the next call; throws when there is none.
  std::span<const Element> PopArray();

  // Drops what was pushed since the last operator.
  void MarkOperator() { operatorMark_ = kinds_.size(); }
  void DropSinceOperator();

 private:
  [[noreturn]] static void ThrowTooFew();
  void DropKinds(std::size_t count) { kinds_.resize(kinds_.size() > count ? kinds_.size() - count : 0); }

  std::vector<Kind> kinds_;
  std::vector<double> numbers_;
  std::vector<std::size_t> stringStarts_;
  std::string bytes_;
  std::size_t bytesInUse_ = 0;
  std::size_t operatorMark_ = 0;
  std::vector<double> taken_;
  std::vector<Element> array_;
};

/*
 * Holds operands by kind: kinds_ keeps their order, while numbers and string bytes lie in stores
 * of their own. Each pop has to shorten both the store and kinds_ to keep them in step.
 */
#include "PDFObjectLayer/content/GOOperandStack.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOException.h"

void GOOperandStack::ThrowTooFew() { throw GOSimpleException(GOCode::kWrongOperandCount); }

void GOOperandStack::PushString(std::string_view bytes) {
  // Overwrites what popped strings left behind. After "ab" and "cde" the starts are 0 and 2 with 5
  // bytes in use; popping returns to 2.
  bytes_.replace(bytesInUse_, std::string::npos, bytes);
  stringStarts_.push_back(bytesInUse_);
  bytesInUse_ = bytes_.size();
  kinds_.push_back(Kind::kString);
}

// The view points into bytes_, where the text remains until the next PushString.
std::string_view GOOperandStack::PopString() {
  Check(0, 1);
  const std::string_view top(bytes_.data() + stringStarts_.back(), bytesInUse_ - stringStarts_.back());
  bytesInUse_ = stringStarts_.back();
  stringStarts_.pop_back();
  DropKinds(1);
  return top;
}

std::span<const double> GOOperandStack::PopNumberRun() {
  const auto other = std::find_if(kinds_.rbegin(), kinds_.rend(), [](Kind kind) { return kind != Kind::kNumber; });
  return PopNumbers(std::min(static_cast<std::size_t>(other - kinds_.rbegin()), numbers_.size()));
}

std::span<const GOOperandStack::Element> GOOperandStack::PopArray() {
  if (GetTopKind() != Kind::kArrayEnd) ThrowTooFew();
  kinds_.pop_back();
  array_.clear();
  // Takes elements from the top, hence the reversal below, and stops at the first thing that is
  // neither number nor string.
  for (;;) {
    const Kind kind = GetTopKind();
    if (kind == Kind::kNumber && !numbers_.empty()) {
      array_.push_back({false, numbers_.back(), {}});
      numbers_.pop_back();
      kinds_.pop_back();
    } else if (kind == Kind::kString && !stringStarts_.empty()) {
      array_.push_back({true, 0, PopString()});
    } else {
      break;
    }
  }
  if (GetTopKind() == Kind::kArrayStart) kinds_.pop_back();
  std::reverse(array_.begin(), array_.end());
  return array_;
}

void GOOperandStack::DropSinceOperator() {
  while (kinds_.size() > operatorMark_) {
    if (kinds_.back() == Kind::kString && !stringStarts_.empty()) {
      PopString();
      // PopString has already dropped the kind.
      continue;
    }
    if (kinds_.back() == Kind::kNumber && !numbers_.empty()) numbers_.pop_back();
    kinds_.pop_back();
  }
}

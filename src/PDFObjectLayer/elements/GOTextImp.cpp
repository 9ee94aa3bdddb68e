/*
 * Keeps the strings of a text back to back in one buffer, where each entry holds its end and the
 * adjustment before it. A string starts where its predecessor ends, so a change of length must
 * move the ends that follow.
 */
#include "PDFObjectLayer/elements/GOTextImp.h"

#include <utility>

void GOTextImp::BeginTextObject() {
  static std::uint64_t last = 0;
  // Counts from 1, since 0 means no text object.
  textObject_ = ++last;
}

void GOTextImp::SetString(std::int32_t index, std::string_view codes) {
  if (index < 0) return;
  while (index >= GetStringCount()) AppendString({}, textMatrix_);
  const std::size_t start = GetStart(index);
  const std::size_t oldLength = strings_[index].end - start;
  codes_.replace(start, oldLength, codes);
  // With "ab" and "cd" the ends are 2 and 4; making the first "xyz" moves them to 3 and 5.
  for (auto string = strings_.begin() + index; string != strings_.end(); ++string)
    string->end = string->end + codes.size() - oldLength;
}

void GOTextImp::AppendString(std::string_view codes, const GMatrix& textMatrix) {
  if (strings_.empty()) textMatrix_ = textMatrix;
  codes_.append(codes);
  strings_.push_back({std::exchange(lastAdjustment_, 0), codes_.size()});
}

void GOTextImp::AppendStringMerging(std::string_view codes, double adjustment) {
  if (adjustment == 0 && !strings_.empty()) {
    codes_.append(codes);
    strings_.back().end = codes_.size();
  } else {
    lastAdjustment_ = adjustment;
    AppendString(codes, textMatrix_);
  }
}

void GOTextImp::InsertStringAt(std::int32_t index, std::string_view codes, double adjustment) {
  if (index < 0 || index > GetStringCount()) return;
  // Goes in empty, ending where it starts, so that SetString can fill it and move the rest.
  strings_.insert(strings_.begin() + index, {adjustment, GetStart(index)});
  SetString(index, codes);
}

void GOTextImp::RemoveStringAt(std::int32_t index) {
  if (!HasString(index)) return;
  // Emptied first, so that the later ends are right before the entry goes.
  SetString(index, {});
  strings_.erase(strings_.begin() + index);
}

void GOTextImp::Clear() {
  strings_.clear();
  codes_.clear();
  lastAdjustment_ = 0;
}

void GOTextImp::SetAdjustment(std::int32_t index, double adjustment) {
  if (HasString(index)) {
    strings_[index].adjustment = adjustment;
  } else if (index == GetStringCount()) {
    lastAdjustment_ = adjustment;
  }
}

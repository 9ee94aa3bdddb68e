#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

// What a text shows: its strings of character codes as they stand in the content, the adjustments between them and the
// text matrix at the start. Adjustment i stands before string i, and one more follows the last string.
class GOTextImp {
 public:
  static constexpr double kAdjustmentUnit = 0.001;  // of the font size

  const GMatrix& GetTextMatrix() const { return textMatrix_; }
  void SetTextMatrix(const GMatrix& matrix) { textMatrix_ = matrix; }

  // Texts with the same number stood in one text object; 0 for those that were made since.
  std::uint64_t GetTextObject() const { return textObject_; }
  // Rises from text to text there, and is the same in copies.
  std::int32_t GetPlaceInTextObject() const { return placeInTextObject_; }
  void BeginTextObject();
  void BeginNextText() { Clear(), ++placeInTextObject_; }

  std::int32_t GetStringCount() const { return static_cast<std::int32_t>(strings_.size()); }
  // Valid until the next change; empty for an index out of range.
  std::string_view GetString(std::int32_t index) const {
    if (!HasString(index)) return {};
    const std::size_t start = GetStart(index);
    return std::string_view(codes_).substr(start, strings_[index].end - start);
  }
  // All strings, one after the other.
  std::string_view GetCodes() const { return codes_; }
  // Empty strings are added until the index exists.
  void SetString(std::int32_t index, std::string_view codes);
  // The matrix counts only for the first string.
  void AppendString(std::string_view codes, const GMatrix& textMatrix);
  // Joins the last string when the adjustment is 0.
  void AppendStringMerging(std::string_view codes, double adjustment);
  void InsertStringAt(std::int32_t index, std::string_view codes, double adjustment);
  // With the adjustment before it.
  void RemoveStringAt(std::int32_t index);
  // Keeps the storage.
  void Clear();

  // An index out of range answers 0 and changes nothing.
  double GetAdjustment(std::int32_t index) const {
    return HasString(index) ? strings_[index].adjustment : index == GetStringCount() ? lastAdjustment_ : 0;
  }
  void SetAdjustment(std::int32_t index, double adjustment);
  // To the one after the last string.
  void AddAdjustment(double adjustment) { lastAdjustment_ += adjustment; }

 private:
  struct String {
    double adjustment;
    std::size_t end;  // in codes_
  };

  bool HasString(std::int32_t index) const { return index >= 0 && index < GetStringCount(); }
  std::size_t GetStart(std::int32_t index) const { return index == 0 ? 0 : strings_[index - 1].end; }

  std::string codes_;
  std::vector<String> strings_;
  double lastAdjustment_ = 0;
  GMatrix textMatrix_;
  std::uint64_t textObject_ = 0;
  std::int32_t placeInTextObject_ = 0;
};

#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/core/GString.h"

// Text of any writing direction for those who set it glyph by glyph from the left, with fonts whose layout tables they
// don't read. Lines run from left to right; Hebrew and Arabic stretches within them turn round.
class GtxWritingOrder {
 public:
  enum Direction { kFromLeft, kOfFirstLetter };

  explicit GtxWritingOrder(std::u16string text, Direction direction = kFromLeft);
  ~GtxWritingOrder();

  // As it is read, to break it into lines: accents composed, Arabic letters in the forms that join.
  const std::u16string& GetText() const { return text_; }
  // A part of one paragraph, as it is written.
  std::u16string GetLine(std::size_t start, std::size_t end) const;

  // A text of one line as it is written; it runs as its first letter does.
  static GString WriteLine(const GString& text);

  // Joiners, marks of direction and the like.
  static bool IsInvisible(char16_t unit);

 private:
  struct Order;

  std::u16string text_;
  std::unique_ptr<Order> order_;  // null when all runs from left to right
};

#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"

// Text of any writing direction for those who set it glyph by glyph from the left, with fonts whose layout tables they
// don't read. Lines run from left to right; Hebrew and Arabic stretches within them turn round.
class GtxWritingOrder {
 public:
  enum Direction { kFromLeft, kOfFirstLetter };
  struct Stretch {
    std::size_t start, end;  // in the text
    bool isFromRight;
  };

  explicit GtxWritingOrder(std::u16string text, Direction direction = kFromLeft);
  ~GtxWritingOrder();

  // As it is read, to break it into lines: accents composed, Arabic letters in the forms that join, unless the font has
  // to join some.
  const std::u16string& GetText() const { return text_; }
  // Of a part of one paragraph, from left to right.
  std::vector<Stretch> GetStretches(std::size_t start, std::size_t end) const;

  // Text of one direction as it is written.
  static std::u16string Write(std::u16string text, bool isFromRight);
  // A text of one line as it is written; it runs as its first letter does.
  static GString WriteLine(const GString& text);

  // Whether letters one after the other misspell the text: it has marks, or letters that join and have no characters
  // for their joined forms, as in Kurdish and Pashto.
  static bool NeedsJoiningFont(const std::u16string& text);
  static bool NeedsJoiningFont(const GString& text);

  // Joiners, marks of direction and the like.
  static bool IsInvisible(char16_t unit);

 private:
  struct Order;

  std::u16string text_;
  std::unique_ptr<Order> order_;  // null when all runs from left to right
};

#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOElement;
class GOText;

// Texts that lie beside or upon one another on a baseline, from its start. Browsers write each letter of a line by
// itself, and other programs each word in bold. Words in Hebrew among others may come in any order.
struct GOVTextLine {
  struct Piece {
    GOText* text;
    std::int32_t index;  // in the content
    double start, end;   // along the baseline, from the origin of the content
  };

  // From the space of a content to one in which the line runs to the right.
  static GMatrix GetMatrixToLine(const GPoint& along) { return {along.x, -along.y, along.y, along.x, 0, 0}; }

  GPoint along;  // one unit of the content long
  std::vector<Piece> pieces;
};

// The line of a text, and others on its baseline that the content holds next to it, such as the cells of a table's row.
// A wider gap parts two lines, unless an icon fills it; it is told in font sizes.
std::vector<GOVTextLine> GOVGetTextLines(GOText& text, double widestGap);

// What underlines or marks pieces of a line that follow one another, or stands between them, such as small pictures.
// It belongs to them, whether or not it is selected.
std::vector<GOElement*> GOVGetTextMarks(std::span<const GOVTextLine::Piece> pieces, const GPoint& along);

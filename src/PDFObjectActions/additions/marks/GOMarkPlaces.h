#pragma once

#include <vector>

#include "PDFObjectActions/support/GOVPlacement.h"
#include "PDFObjectActions/support/marks/GOOutsideMarks.h"

// Puts the pieces of a new mark beside a page box, clear of other marks: marks that print over each other are of no
// use. All is measured on the page as displayed.
struct GOMarkPlaces {
  GRect box, mediaBox;
  GPoint place;  // for this position of the box around all pieces
  GPositionSupport::Position anchor = GPositionSupport::kCentre;
  double rotation = 0;     // degrees, of a line of pieces
  bool isLine = false;     // so that it may leave out places
  std::size_t fewest = 0;  // pieces that it needs when its side of the page box gets too short

  // How far each piece has to move; pieces at the end without an answer are left out. A line jumps over other marks.
  // What finds no room that way goes beyond them as a whole, and where the page has none there either, stays.
  std::vector<GPoint> FindMoves(std::vector<GRect> pieces, const GOOutsideMarks& others) const;
  // The place, or one beyond the bleed when the pieces would lie on artwork there and the page has room further out.
  // What the crop box shows stays in it.
  GPoint LeaveBleed(const std::vector<GRect>& pieces, const GRect& trim, const GRect& bleed, const GRect& crop) const;

 private:
  bool IsUpright() const;
  std::vector<GPoint> Anchor(const std::vector<GRect>& pieces) const;
  GPoint GetWayFromBox(const GRect& all) const;
  bool LeaveOut(const GOOutsideMarks& others, const std::vector<GRect>& pieces, std::vector<GPoint>& moves) const;
};

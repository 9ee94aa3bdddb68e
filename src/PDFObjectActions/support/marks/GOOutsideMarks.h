#pragma once

#include <map>
#include <tuple>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOPage;

// The printer's marks that a page has, taken to be whatever it shows wholly beyond its trim box. New marks ask it for a
// place where they print over none of them.
class GOOutsideMarks {
 public:
  // Boxes are those on the page as it is shown.
  explicit GOOutsideMarks(GOPage& page);
  // A place to keep free.
  void Add(const GRect& box);

  bool Meet(const GRect& box) const;
  // How far the box has to go until it meets none. The direction is one along an axis, of length 1.
  double GetWayOut(const GRect& box, const GPoint& direction) const;

 private:
  struct Span {
    double low, high;
  };
  // What marks take of a lane along an axis: sorted, and apart from each other.
  const std::vector<Span>& GetTaken(bool upright, const Span& lane) const;

  std::vector<GRect> boxes_;                                                     // with some paper around
  mutable std::map<std::tuple<bool, double, double>, std::vector<Span>> taken_;  // by lane
};

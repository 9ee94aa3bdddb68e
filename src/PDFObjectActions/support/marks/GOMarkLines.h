#pragma once

#include <cmath>
#include <vector>

#include "PDFObjectActions/support/collectors/GOVCollectPaths.h"
#include "PDFObjectActions/support/marks/GOMarkColors.h"

// An upright or a lying line of a printer's mark, on the page as it is shown, in points. It may have been drawn as a
// stroke, as a thin bar, or as one side of a corner; lines that lie on each other in the same paint are one.
struct GOMarkLine {
  double at;        // the x of an upright line, the y of a lying one
  double from, to;  // along it
  bool stroked, filled;
  GOColor color;  // of the stroke where there is one
  GRect drawn;    // the box of what was drawn
  bool dashed;

  double GetLength() const { return to - from; }
  double GetMiddle() const { return (from + to) / 2; }
};

struct GOMarkLines {
  std::vector<GOMarkLine> lying, upright;  // sorted by their place
  std::vector<GRect> circles;              // the boxes of what is round, of any size
};

// What counts as a line.
struct GOMarkLineLimits {
  double minLength, maxLength;
  double minWidth, maxWidth;  // of strokes
  double minBar, maxBar;      // of filled bars
  bool corners;               // whether a sub-path may be two lines at a right angle
  bool dashed = false;        // whether strokes in all inks may be: in black those may well be artwork
};

// Whether two places or two lengths of marks are the same. Programs round coordinates to hundredths of a point, and
// pdftocairo also shrinks pages by a thousandth or two.
constexpr double kGOMarkTolerance = 0.05;
inline bool GOIsSameMeasure(double a, double b, double tolerance = kGOMarkTolerance) {
  return std::fabs(a - b) <= tolerance;
}

GOMarkLines GOFindMarkLines(const GTable<GOCollectedPath>& paths, const GOMarkDetectionSettings& colors,
                            const GOMarkLineLimits& limits);

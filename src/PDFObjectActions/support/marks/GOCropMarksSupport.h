#pragma once

#include <vector>

#include "PDFObjectActions/support/marks/GOMarkLines.h"

class GOPage;
class GOVFields;

// Finds the trim and bleed marks that are drawn on a page: two lines at each corner of a rectangle, all alike. It holds
// the settings of those who look for them, and nothing of a page.
class GOCropMarksSupport {
 public:
  static constexpr double kMostBleed = 30;  // a little over 10 mm, as posters have; marks may begin beyond it

  // One rectangle with its eight lines.
  struct Frame {
    GRect rect;                // in the page's user space
    std::vector<GRect> marks;  // where the lines are drawn on the page as it is shown
  };
  struct Result {
    // By size: one frame is that of the trim marks, and an inner one makes the outer the bleed marks.
    std::vector<Frame> frames;
    const Frame* GetTrim() const { return frames.empty() ? nullptr : &frames.back(); }
    const Frame* GetBleed() const { return frames.size() < 2 ? nullptr : &frames.front(); }
  };

  // Throws what reading the page throws.
  Result Find(GOPage& page) const;

  // Closely enough for a box and its marks.
  static bool IsSameBox(const GRect& a, const GRect& b);

  GOMarkDetectionSettings colors;
  double deviation = 0;  // how far the gaps at a corner may differ

  // With the two switches of the visitor, for trim and for bleed marks.
  void Fields(GOVFields& f, std::int32_t visitorID, const char* trimKey, bool& trim, const char* bleedKey, bool& bleed);

 private:
  std::vector<Frame> FindShown(GOPage& page) const;
  std::vector<Frame> FindFrames(const GOMarkLines& lines) const;
};

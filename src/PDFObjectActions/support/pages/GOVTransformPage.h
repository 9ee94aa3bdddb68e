#pragma once

#include <utility>
#include <vector>

#include "PDFObjectLayer/page/GOPage.h"

// Moves all that a page shows as one block, whatever is selected. Matrices are those of the page's user space.
namespace GOVTransformPage {

inline constexpr GOPage::PageBoxType kAllBoxes[] = {GOPage::kMediaBox, GOPage::kCropBox, GOPage::kArtBox,
                                                    GOPage::kTrimBox, GOPage::kBleedBox};

// Quarter turns leave crumbs of 1e-16, with which no rectangle would be upright any more.
GMatrix WithoutCrumbs(GMatrix matrix);
// Finite, and with an inverse.
bool IsUsable(const GMatrix& matrix);
// What does in user space what the matrix does on the page as displayed. Ask before any box changes.
GMatrix FromDisplay(const GOPage& page, const GMatrix& matrix);
// Elements, clips and annotations.
void MoveContent(GOPage& page, const GMatrix& matrix);
// The boxes too.
void MoveAll(GOPage& page, const GMatrix& matrix);

// Printer's marks may begin at a corner of the page, with half the width of their line in it.
bool LiesBeyond(const GRect& box, const GRect& page);
// Whether somebody cropped the page after this box was drawn: the crop box cuts more than bleed off it.
bool IsCropped(const GOPage& page, const GRect& frame);
// For a page that is about to get larger in this box: what lay beyond its edge stays hidden, but for bleed, which is up
// to 10 mm of what reaches over it. A page without a trim box that somebody cropped has none. A sheet keeps its marks
// where the crop box goes on hiding them.
void KeepHidden(GOPage& page, GOPage::PageBoxType growing);
// For one whose content is about to move in its crop box by this matrix: the same, but what lies all beyond that box,
// such as marks, stays where it is. Unless it `showsBleed`, what ran off an edge and now moves away from it ends there.
void KeepHiddenAndMarks(GOPage& page, const GMatrix& move, bool showsBleed);
// For one whose content was moved by this matrix: what lay all beyond the trim box and ran out of the bleed goes back.
void PutBackMarks(GOPage& page, const GRect& trim, const GRect& bleed, const GMatrix& moved);

// The boxes whose place is within one of this type, as they are now. They go with the content when that is fitted into
// another one.
class InnerBoxes {
 public:
  // A box that is no smaller than the outer one frames the page, not what is on it: `kSmaller` leaves it out.
  enum Kept { kAll, kSmaller };
  InnerBoxes(const GOPage& page, GOPage::PageBoxType outer, Kept kept);
  void Move(GOPage& page, const GMatrix& matrix) const;

 private:
  std::vector<std::pair<GOPage::PageBoxType, GRect>> boxes_;
};

}  // namespace GOVTransformPage

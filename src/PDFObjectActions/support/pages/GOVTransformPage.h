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

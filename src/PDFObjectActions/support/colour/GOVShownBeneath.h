#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "pdf-core/objects/GAObject.h"

class GOPage;

// Knows where the current page shows text and art through light areas that overprint them, such as a yellow mark over
// black text. These would be gone under an area that covers them. The page is rendered when the first such area is
// asked for, so one object should serve a whole run.
class GOVShownBeneath {
 public:
  // Whether a side that overprints in a single colour shows something dark through it. Small letters hide too little to
  // matter, and dark colours hide it anyway. A thin line counts where it cuts text or lies along another line.
  bool IsUnder(const GOVPaints& paints, GOVSide side);
  // Whether a side in a spot colour shows through a picture or gradient in process colours that overprints it, as
  // shadows are written by programs that flatten transparency. These cover process colours.
  bool IsSeenThroughPicture(const GOVPaints& paints, GOVSide side);

 private:
  void Render(GOPage& page);
  void FindSeenThroughPictures(GOPage& page);
  // From both looks of the page, in CMYK.
  void FindLostEdges(const std::uint8_t* shown, const std::uint8_t* covered);

  GAObject page_;
  GRect area_;      // around all of them, on the page as it is displayed
  GMatrix toPage_;  // from pixels to there
  std::int32_t width_ = 0, height_ = 0;
  std::vector<float> lost_;                  // by pixel: the contrast that would go
  std::set<std::array<double, 5>> cutting_;  // the places of thin lines that count

  GAObject picturesPage_;
  std::set<std::array<double, 5>> seenThrough_;  // the places of spot colours
};

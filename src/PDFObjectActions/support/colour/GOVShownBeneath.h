#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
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
  // Whether a side in a spot colour, which is to go to gray, RGB, CMYK or process inks, shows through a picture or
  // gradient that overprints it, as shadows are written by programs that flatten transparency. In process colours these
  // cover others, in single process inks what the new colour has on their plates, and in the same spot colour, which
  // they keep, they would print it once more.
  bool IsSeenThroughPicture(const GOVPaints& paints, GOVSide side, const GOColorSpaceResource& target);
  // For who turns other colours into spot colours first: pictures have covered these, and go on doing so.
  void RememberSpots(GOPage& page);
  // Whether a picture or gradient that overprints in process colours shows a spot colour through it. In an ink it would
  // put a box there. Who asks has to call the other one before he changes anything on the page.
  bool ShowsSpot(const GOVPaints& paints) const;
  void FindShownSpots(GOPage& page);

 private:
  void Render(GOPage& page);
  void FindPictures(GOPage& page);
  // From both looks of the page, in CMYK.
  void FindLostEdges(const std::uint8_t* shown, const std::uint8_t* covered);

  GAObject page_;
  GRect area_;      // around all of them, on the page as it is displayed
  GMatrix toPage_;  // from pixels to there
  std::int32_t width_ = 0, height_ = 0;
  std::vector<float> lost_;                  // by pixel: the contrast that would go
  std::set<std::array<double, 5>> cutting_;  // the places of thin lines that count

  using Plates = std::array<bool, GOCMYKValue::kCount>;
  static Plates FindPlates(const GOVPaints& paints, GOVSide side, const GOColorSpaceResource& target);

  // Orders are those of painting.
  struct Picture {
    GRect box;
    std::size_t order;
    GTable<GBuffer> spots;   // that it prints in, none in process colours
    Plates plates;           // of process colours that it clears where it has no ink
    GQuad shape;             // on the displayed page, not valid for gradients
    GOClipRef clip;          // of its content
    GMatrix toContent;       // from the displayed page
    std::int64_t asked = 0;  // when it was last tried; large ones come up many times for a large element
    bool showsSpot = false;  // found by FindShownSpots
  };
  struct Cover {
    GRect box;
    std::size_t order;
  };
  // Whether there is a picture that counts, through which a side in a spot colour shows, and for which `use` answers
  // yes.
  bool AnyPictureShowing(const GOVPaints& paints, GOVSide side, const std::function<bool(const Picture&)>& counts,
                         const std::function<bool(Picture&)>& use);
  // Whether a picture, as its clip shows it, covers some of an element in a part of the page.
  bool Covers(const Picture& picture, const GOElement& element, const GRect& part);
  GAObject picturesPage_;
  std::vector<Picture> pictures_;  // and gradients that overprint
  GOVRectGrid nearPictures_;
  std::vector<Cover> covers_;  // what hides all beneath its box
  // The orders of spot colours, by their places and inks: a gray that goes to an ink on its way may lie on one of them.
  std::map<std::pair<std::array<double, 5>, std::string>, std::size_t> spots_;
  std::int64_t asked_ = 0;  // how many sides so far
  std::int64_t tests_ = 0;  // so far on this page
};

#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "renderer/coverage/GIntRect.h"
#include "renderer/painting/GprSampledImages.h"

class GOElement;
class GOPage;

// Keeps a small picture of what is transparent on a page, with the plates of its spot inks, so that a fix which makes
// it opaque can look at its own work: whatever its rules missed, the page tells. A page without transparency has none.
class GOVLookBefore {
 public:
  // Before the first change of a page, from a fix that changes what the entry below the top of the stack selects, or
  // `all` that blends. With `forScreens`, it must look alike without overprint, too, which most viewers leave out.
  void Remember(GOPage& page, bool forScreens, bool all = false);
  bool IsEmpty() const { return area_.IsEmpty(); }
  // What fades out gets a hard edge, where a spot ink may go as well. Beneath what is half-transparent all over, one
  // goes elsewhere, too.
  void ExpectEdge(GOElement& element, double opacity);
  // Before what it holds, which is half-transparent with it.
  void ExpectFaintGroup(const GOElement& group);
  struct Loss {
    std::optional<GBuffer> ink;  // that is gone from its plate there; none where the page looks different
    GrAreaID place;
    bool isOnScreen = false;  // only without overprint
    bool isGain = false;      // the ink prints much more instead
  };
  // After the last change: what is clearly different. Unknown where the page can't be rendered.
  std::optional<std::vector<Loss>> Compare(GOPage& page);
  // The same for a page that stays transparent, while its colors go to CMYK: whether they clearly look different.
  std::optional<bool> HasOtherColors(GOPage& page);

 private:
  struct Picture {
    using Pixel = std::array<std::uint8_t, 3>;  // red, green, blue
    GIntSize size;
    GMatrix toPage;  // as it is displayed
    std::vector<Pixel> pixels;
    struct Plate {
      GBuffer ink;
      std::vector<std::uint8_t> tints;  // none if the ink prints nowhere
    };
    std::vector<Plate> plates;           // of spot inks
    std::vector<Pixel> withoutSpotInks;  // if there are any
  };
  class Comparison;
  Picture Render(GOPage& page, const GOColor& paper, bool overprints = true);
  std::optional<Picture> RenderAgain(GOPage& page);

  GRect area_;     // on the page as it is displayed
  GOColor paper_;  // white where the page blends
  Picture before_;
  std::vector<Picture::Pixel> inCMYK_;  // where a page with CMYK and other colors doesn't say how they blend
  Picture onScreen_;                    // without overprint, where that counts
  GprSampledImages images_;
  std::vector<GRect> faded_, faintGroups_, words_;
};

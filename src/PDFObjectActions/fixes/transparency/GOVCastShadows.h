#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "PDFObjectActions/support/colour/GOVPaperMix.h"

class GOContent;
class GOElement;
class GOImage;

// The soft shadows of a page that have become opaque parts of what they lie on. Of those that overlap, each part shows
// all: the upper one would cut a box out of the others.
class GOVCastShadows {
 public:
  struct Cast {
    const GOElement* ground = nullptr;  // none for the paper
    GOImage* part = nullptr;            // until its content ends
    GRect box = {};                     // around what shows, in the page's user space
    GOVSoftShade shade;
    bool isOnPanel = false;               // above its ground proper
    std::vector<std::size_t> later = {};  // that its part must show as well
    std::size_t painted = 0;              // how many of these it shows
  };

  // The one whose part that is, which shows all that it must from then on; or null.
  const Cast* Finish(const GOElement* part);
  // Those that a new part must show; it is one of the ground, or of the part of the host.
  std::vector<const GOVSoftShade*> GetBeneath(const Cast& cast, const Cast* host) const;
  // Once its part is in its place. Answers how many pixels are to be painted again for it.
  double Add(Cast cast);
  bool IsEmpty() const { return casts_.empty(); }
  // The parts of the lowest ground in a content that lie within clips of it, and show all that they must from then on.
  std::vector<GOImage*> GetParts(const GOContent& content, const std::vector<GOClipRef>& outline);
  // For each content at its end.
  void End(const GOContent& content);

 private:
  void Finish(Cast& cast);

  std::vector<Cast> casts_;
};

// Into how many each pixel of a coarse picture goes, so that the shadow on it stays soft.
GOImageSize GOVCountParts(const GOImage& picture, const GOVSoftShade& shade);
// A picture in one color. Null for colors whose components are no shares.
std::unique_ptr<GOImage> GOVCreatePixel(const GOColor& color);
// What a gradient shows in the unit square of a matrix in its content, as a picture there. Null where it leaves some
// bare, and for such colors.
std::unique_ptr<GOImage> GOVPaintGradient(const GOElement& element, const GMatrix& matrix);

#pragma once

#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/images/GOImageFilter.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectToolsLayer/colour/GOColorantRemap.h"

class GOColor;
class GOImage;
class GOImageInterface;
class GOTilingColorSpace;
struct GOVMaskSamples;

// What half-transparent colors, gradients and pictures look like on paper, or on a ground in another color.

// With `multiplies`, the two are multiplied, as far as the ground shows.

// Changes the color. False for gradients, and for patterns that have colors of their own.
bool GOVMixWithPaper(GOColor& color, double opacity, const GOColor& ground = {}, bool multiplies = false);
// Answers a new one; null where it has no colors.
GSharedObject<GOShadingResource> GOVMixWithPaper(const GOShadingResource& gradient, double opacity,
                                                 const GOColor& ground = {}, bool multiplies = false);
// Changes this placement, see GOVSamples. False for stencil masks.
bool GOVMixWithPaper(GOImageInterface& picture, double opacity, const GOColor& ground = {}, bool multiplies = false);
// The same by the picture's own soft mask, pixel by pixel. False where that only cuts out, or is finer than the
// picture.
bool GOVMixWithPaperByMask(GOImage& picture);

// A soft shadow, or another picture in one color that is seen by its mask alone.
struct GOVSoftShade {
  std::shared_ptr<const GOVMaskSamples> mask;
  GMatrix place;  // of its unit square
  GOColor color;
  double opacity = 1;
  bool multiplies = false;
  std::vector<GOClipRef> clips = {};  // all that it is seen through, in the same content
  GMatrix toPage = {};                // from there
  bool goesOn = false;                // beyond its square, as it is at the edge
};
// Changes a picture to what it looks like beneath these, of which the first lies lowest; each pixel becomes so many.
// `toPage` leads there from the picture's content.
bool GOVMixWithShades(GOImage& picture, std::span<const GOVSoftShade* const> shades, const GOImageSize& parts,
                      const GMatrix& toPage);

// Spot inks keep their plates: they mix with others in a space that has all inks of both.
class GOVJointInks {
 public:
  // Puts both colors there where one has a spot ink that the other lacks. Those without plates, such as RGB, stay.
  void Join(GOColor& color, GOColor& ground);

 private:
  GOColorSpaceRef FindSpace(const GOColorantComponents& inks);

  GOColorSpaceRef process_;
  std::vector<std::pair<GOColorantComponents, GOColorSpaceRef>> spaces_;
};

struct GOVTile {
  bool isOpaque = false;  // a colored pattern whose parts can be mixed one by one
  bool isWhole = false;   // and that leaves nothing bare
};
GOVTile GOVReadTile(GOTilingColorSpace& pattern);

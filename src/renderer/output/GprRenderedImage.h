#pragma once

#include <cstdint>
#include <memory>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "renderer/coverage/GIntRect.h"
#include "renderer/inks/GprInk.h"

class GOColor;
class GOElement;
class GOPage;
class GprInkSet;
class GprSampledImages;

// The pixels of a rectangle of a page, rendered band by band as they are read; it holds the page, whose content and
// selection must stay as they are until the last read. For bytes, read it through one of GprRenderedImageStreams.h.
//
// Only SELECTED objects are painted, so a selector has to run over the page and its forms first; what lies in pattern
// cells, glyphs and soft masks is painted with its user. Annotations are never painted.
//
// Pixels are counted row by row from the top left: index = y * width + x. Each has the components of the image's colour
// space and then one value for each spot ink of the page, all from 0 to 1. Read in ascending order: what lies behind is
// rendered again. Two readers may take turns, each ascending.
//
// Reading throws what the model throws, a GprSimpleException (GprException.h) for text without a font program and for a
// content that is damaged, uses itself or is too complex, and a GAbortException when the user cancels. The image can be
// read again.
class GprRenderedImage : GNonCopyable {
 public:
  // `rect` lies in the page as it is displayed (GOPage::kDisplaySpace); `resolution` is in pixels per inch. The image
  // has the space of `color`, which must be one for which GprIsBlendingSpace holds. With a value that colour lies under
  // the page, every pixel is opaque, and a page with transparency is composed in the space of its group if that names
  // one, and one whose process inks overprint in CMYK; without a value nothing lies there. With `textBoxFallback` a
  // glyph without an outline is painted as a frame and is no failure. Throws GprCode::kInvalidArea for a resolution
  // that is not positive, a rectangle that is not finite or has no area, like the box of a page that has none, a side
  // of more than 2^22 pixels and more than 2^32 in all. A rectangle smaller than a pixel gives one pixel.
  GprRenderedImage(const GSharedObject<GOPage>& page, const GRect& rect, double resolution, const GOColor& color,
                   bool textBoxFallback);
  // In DeviceCMYK on white paper: the plates.
  GprRenderedImage(const GSharedObject<GOPage>& page, const GRect& rect, double resolution, bool textBoxFallback);
  ~GprRenderedImage();

  // Before the first read: every object knocks out, whatever its graphics state says.
  void IgnoreOverprint();
  // Before the first read: the page is composed in this space, whatever it names itself, and then becomes an image in
  // its own one. Nothing changes without one.
  void ComposeIn(const GOColorSpaceRef& space);
  // Before the first read: the image is for a GprRenderedImageOutputPreviewStream, so colorants that don't mix
  // like inks have no plates.
  void PrepareForPreview();
  // Before the first read: on CMYK, greys that these elements have in RGB and grey spaces become all inks by the
  // profile for RGB, not black alone. It borrows the set.
  void UseAllInksFor(const std::unordered_set<const GOElement*>& elements);
  // Before the first read: takes large images from an earlier rendering, and leaves them there for a later one.
  void ShareImages(GprSampledImages& images);
  // Before the first read: lines without a width take as much ink as in print, and are no whole pixel wide.
  void MeasureInk();
  // Before the first read: damaged data of an image are an error (2452), not filler. For a picture that takes its
  // place.
  void RefuseDamage();
  // Before all else, for one of many images of a page: its inks are known, and forms that hold something selected are
  // selected themselves. So neither takes a look at the whole page.
  void ExpectPart(const GprInkSet& inks);
  // How much work one band may take, in units of about one painted pixel. The default is enough for any real page.
  void SetWorkLimit(std::int64_t units);

 private:
  class Bands;
  friend GOColorSpaceRef GprGetColorSpace(const GprRenderedImage&);
  friend GIntSize GprGetBoundsSize(const GprRenderedImage&);
  friend GMatrix GprGetDeviceToPageMatrix(const GprRenderedImage&);
  friend const GprInkSet& GprGetInkSet(GprRenderedImage&);
  friend void GprRenderColorRange(GprRenderedImage&, std::int64_t, std::int64_t, GTable<double>&);
  friend void GprRenderAlphaRange(GprRenderedImage&, std::int64_t, std::int64_t, GTable<double>&);
  friend std::int64_t GprCountBlankPixels(GprRenderedImage&, std::int64_t, std::int64_t);

  std::unique_ptr<Bands> bands_;
};

// Whether objects can be composed in it: grey, RGB or CMYK, be it a device space, calibrated or given by a profile.
bool GprIsBlendingSpace(const GOColorSpaceResource& space);

GOColorSpaceRef GprGetColorSpace(const GprRenderedImage& image);
GIntSize GprGetBoundsSize(const GprRenderedImage& image);
std::int64_t GprGetPixelCount(const GprRenderedImage& image);
// From pixels, (0, 0) being the top left corner of the first, to the page as it is displayed.
GMatrix GprGetDeviceToPageMatrix(const GprRenderedImage& image);

// The spot inks in the order of their channels, which is that of the bytes of their names. "All", "None" and the four
// process inks are never among them. The first call walks the page; the answer lives as long as the image.
const GTable<GprInk>& GprGetInks(GprRenderedImage& image);
const GprInkSet& GprGetInkSet(GprRenderedImage& image);

// Both replace the content of `out` by the values of the pixels from `first` to before `last`, as far as the image has
// them. A few thousand pixels at a time are fastest.
// Process components, then spot inks.
void GprRenderColorRange(GprRenderedImage& image, std::int64_t first, std::int64_t last, GTable<double>& out);
// Shape, then opacity; the alpha is their product. Without a background both are 0 where nothing is painted.
void GprRenderAlphaRange(GprRenderedImage& image, std::int64_t first, std::int64_t last, GTable<double>& out);

// How many pixels from `first` on, up to `last`, are known to be untouched by any object and so equal to each other. It
// may answer fewer than there are. Most of a page is blank: a reader that asks need look at only the first of them.
std::int64_t GprCountBlankPixels(GprRenderedImage& image, std::int64_t first, std::int64_t last);

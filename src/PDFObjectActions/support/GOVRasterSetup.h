#pragma once

#include <cstdint>
#include <memory>
#include <unordered_set>

#include "PDFObjectActions/selectors/layers/GOVSelectOptionalContent.h"
#include "PDFObjectActions/support/GOVSelectionScope.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "pdf-core/filters/GAFilter.h"

class GOElement;
class GOImage;
class GOPage;
class GprRenderedImage;

// What the fixes that turn content into a bitmap share. An object is their working state for one run (GOVWork): it
// keeps the colour space that it has put into the document.
class GOVRasterSetup {
 public:
  enum Compression : std::int32_t { kJPEG = 0, kFlate = 1, kUncompressed = 2, kJPEG2000 = 3 };

  // White, in the space in which a page is to be rendered: with `usePage` that of its group, where it has one, unless
  // that is gray and the page opaque and coloured; else one of the family (kGCCMYK, kGCRGB, any other is grey), by its
  // target profile where colour management names one.
  GOColor GetBackground(GOPage& page, std::int32_t family, bool usePage);
  void Reset() { blendSpace_.Reset(); }
  // The RGB space in which a page is to be composed before it becomes a picture in another one, since something in it
  // blends as light does: that of its group, or where it names none, as those of browsers, DeviceRGB. Else none: pages
  // for a press are composed in the picture's own.
  static GOColorSpaceRef FindSpaceOfLight(GOPage& page, const GOColorSpaceResource& ofPicture);

  // Quality is in per cent; below 0 JPEG 2000 loses nothing. None for unknown types.
  static GTable<GAFilter> GetFilters(Compression type, std::int32_t quality);
  // What lets colors through, or blends as light does. In black ink alone, dark panels and shadows would lie on a photo
  // like fog.
  static std::unordered_set<const GOElement*> FindVeils(GOPage& page);
  // Renders all of it, spot inks mixed in, into a new image of the page's document. That covers `box`, given on the
  // page as it is displayed, when it stands in the page's own content; it is marked as added last.
  static std::unique_ptr<GOImage> CreateImage(GOPage& page, GprRenderedImage& rendering, const GRect& box,
                                              const GTable<GAFilter>& filters);

 private:
  static GOColorSpaceRef PrepareBlendSpace(GOPage& page, std::int32_t family);

  GOColorSpaceRef blendSpace_;
};

// While it lives, the objects of a page and its forms that the layers show in print are the selected ones, and so
// those that the renderer paints. The page's document must be the current one.
class GOVShownContent {
 public:
  explicit GOVShownContent(GOPage& page);
  GOVSelectionScope& GetScope() { return scope_; }

 private:
  GOVSelect& PrepareSelector(GOPage& page);

  GOVSelectOptionalContent selector_{GOVSelectOptionalContent::kVisibleByDefault, GOVSelectOptionalContent::kPrinted};
  GOVSelectionScope scope_;
};

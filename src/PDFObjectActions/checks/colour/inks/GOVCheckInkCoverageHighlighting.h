#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "PDFObjectActions/support/inks/GOVInkLimit.h"
#include "renderer/output/GprRenderedImageStreams.h"

class GADoc;
class GOPage;
class GOResource;
struct GRect;

// A rendering as RGB bytes that show where its total ink meets a limit: yellow at the limit, red further off, then
// magenta. All else is black.
class GOVCheckInkCoverageHighlighting final : public GprRenderedImageByteStream {
 public:
  GOVCheckInkCoverageHighlighting(GprRenderedImage& rendering, const GOVInkLimit& limit)
      : GprRenderedImageByteStream(rendering), limit_(limit) {}

  // A form XObject in `doc`, to be laid over the page: it greys that out and shows those colours. `box` is what was
  // rendered, on the page as it is displayed.
  static GSharedObject<GOResource> CreateOverlay(GprRenderedImage& rendering, const GOVInkLimit& limit,
                                                 const GRect& box, const GOPage& page, const GADoc& doc);

  std::unique_ptr<GInStream> Clone() const override { return std::make_unique<GOVCheckInkCoverageHighlighting>(*this); }
  std::int32_t GetBytesPerPixel() const override { return kComponents; }

 private:
  static constexpr std::int32_t kComponents = 3;

  void AppendPixels(GBuffer& buffer) override;

  GOVInkLimit limit_;
};

/*
 * Renders a soft mask into a grey layer of the wanted size and copies its opacities into a plain
 * array of floats, row by row. The rendering state is kept from one call to the next, but only
 * after a call that succeeded.
 */
#include "renderer/output/GprSoftMaskValues.h"

#include <algorithm>

#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "renderer/painting/GprObjectBlender.h"

struct GprSoftMaskReader::Tools {
  const GprInkSet noInks{GOColorInfoReport()};  // spot colours are their alternates in masks
  GprRendering rendering{noInks, false};
};

// These are defined here because unique_ptr can destroy Tools only where the type is complete.
GprSoftMaskReader::GprSoftMaskReader() = default;

GprSoftMaskReader& GprSoftMaskReader::operator=(GprSoftMaskReader&& other) noexcept = default;

GprSoftMaskReader::~GprSoftMaskReader() = default;

GprSoftMaskValues GprSoftMaskReader::Read(GOSoftMaskDict& mask, const GMatrix& toPixels, const GIntSize& size) {
  constexpr std::int64_t kMostWork = 1 << 27;  // what takes longer is no usual mask
  // While a mask is read the member is empty, so an exception destroys the state and the next call
  // makes a new one.
  std::unique_ptr<Tools> tools = tools_ ? std::move(tools_) : std::make_unique<Tools>();  // a failure ends them
  GprRendering& rendering = tools->rendering;
  rendering.budget.SetLimit(kMostWork);
  rendering.BeginBand();
  const GIntRect bounds = GprMakeIntRect({}, size);
  GprLayer page(bounds, rendering.colors.MakeLayerInfo(GOSharedDeviceGraySpace(), false, false), rendering.planes);
  GprObjectBlender blender(rendering, page, GprMakeRectRegion(bounds), bounds, toPixels, {});
  const GprSoftMask rendered = blender.RenderSoftMask(mask, toPixels, false, bounds);
  const auto outside = static_cast<float>(rendered.opacityOutside);
  // Every pixel starts with the outside value, which stays where the mask painted nothing or there
  // is no mask layer.
  GprSoftMaskValues read{size, std::vector<float>(std::size_t(size.width) * size.height, outside), outside};
  for (std::int32_t y = 0; rendered.mask && y < size.height; ++y) {
    const GprLayer::Extent painted = rendered.mask->GetPainted(y);
    if (painted.x0 >= painted.x1) continue;
    // With a width of 10, row 2 painted from 3 to before 7 fills values 23 to 26.
    std::copy_n(rendered.mask->GetPixels(painted.x0, y).opacities, painted.x1 - painted.x0,
                read.values.begin() + std::ptrdiff_t(y) * size.width + painted.x0);
  }
  tools_ = std::move(tools);
  return read;
}

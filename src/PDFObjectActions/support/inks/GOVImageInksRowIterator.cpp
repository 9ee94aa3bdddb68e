/*
 * Turns a rendering or an image into rows of total ink per pixel. ReadRow asks for the pixels in
 * pieces of limited size, from front to back, and the two subclasses only fetch the values.
 * GOVInkComponents tells how many values a pixel takes and which of them count as ink.
 */
#include "PDFObjectActions/support/inks/GOVImageInksRowIterator.h"

#include <numeric>

#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "renderer/output/GprRenderedImage.h"

namespace {

GOVInkComponents GetInksOfRendering(GprRenderedImage& rendering) {
  const GOColorSpaceRef space = GprGetColorSpace(rendering);
  const std::int32_t count = space->GetComponentCount() + GprGetInks(rendering).GetCount();
  // Gray counts as additive only when no further ink stands beside it.
  return {count, count == 1 && space->HasFamilyBit(GOColorSpaceResource::kGrayBit)};
}

GOVInkComponents GetInksOfImage(const GOImageInterface& image) {
  GOColorSpaceRef space = image.GetColorSpace();
  // An indexed space is judged by the space of its palette's colors, not by its single index.
  if (space && space->GetFamily() == GOColorSpaceResource::kIndexed) space = space->GetBaseSpace();
  // Without a color space the count is 0, and ReadRow answers false at once.
  return space ? GOVInkComponents(*space) : GOVInkComponents(0, false);
}

}  // namespace

GOVInkComponents::GOVInkComponents(std::int32_t count, bool additive)
    : count_(count), inks_(count), additive_(additive) {
  std::iota(inks_.begin(), inks_.end(), 0);
}

GOVInkComponents::GOVInkComponents(const GOColorSpaceResource& space)
    : GOVInkComponents(space.GetComponentCount(), space.GetFamily() == GOColorSpaceResource::kDeviceGray) {
  if (additive_ || space.GetFamily() == GOColorSpaceResource::kDeviceCMYK) return;
  const GTable<GBuffer> names = GOColorantNames::GetAll(space);
  // Only the list of inks shrinks, while `count_` remains the step from pixel to pixel. With the
  // names Orange, None and Varnish, the list goes from 0, 1, 2 to 0, 2. A component beyond the
  // names is dropped too.
  std::erase_if(inks_, [&](std::int32_t i) {
    return i >= names.GetCount() || (GOColorantKind(names[i]) & (kGONoneColorant | kGOAllColorant));
  });
}

bool GOVImageInksRowIterator::ReadRow(std::vector<double>& row) {
  constexpr std::int32_t kPixelsAtATime = 4096;
  const std::int32_t step = components_.GetCount();
  row.clear();
  for (std::int32_t left = size_.width; left > 0;) {
    // A row of 10000 pixels is fetched as 4096, 4096 and 1808. When fewer come than were asked
    // for, the loop asks again for the rest; when none come, the row fails, though `row` may hold
    // its beginning.
    ReadPixels(std::min(left, kPixelsAtATime), values_);
    const std::int32_t count = step > 0 ? values_.GetCount() / step : 0;
    if (count == 0) return false;
    const double* pixel = values_.begin();
    for (std::int32_t i = 0; i < count; ++i, pixel += step) row.push_back(components_.Sum(pixel));
    left -= count;
  }
  return !row.empty();
}

GOVImageInksRowIteratorForRenderedImage::GOVImageInksRowIteratorForRenderedImage(GprRenderedImage& rendering)
    : GOVImageInksRowIterator(GprGetBoundsSize(rendering), GetInksOfRendering(rendering)), rendering_(rendering) {}

void GOVImageInksRowIteratorForRenderedImage::ReadPixels(std::int32_t count, GTable<double>& values) {
  // `next_` counts pixels through the whole rendering, not within a row, so each piece starts
  // where the last one ended.
  GprRenderColorRange(rendering_, next_, next_ + count, values);
  next_ += count;
}

GOVImageInksRowIteratorForGOImage::GOVImageInksRowIteratorForGOImage(const GOImageInterface& image)
    : GOVImageInksRowIterator({image.GetSize().width, image.GetSize().height}, GetInksOfImage(image)), image_(image) {}

GOVImageInksRowIteratorForGOImage::~GOVImageInksRowIteratorForGOImage() = default;

void GOVImageInksRowIteratorForGOImage::ReadPixels(std::int32_t count, GTable<double>& values) {
  // Opened at the first read and then kept, since later calls go on from the place it has reached.
  if (!samples_) samples_ = std::make_unique<GOImageFilterSource>(image_);
  samples_->ReadRow(values, count);
}

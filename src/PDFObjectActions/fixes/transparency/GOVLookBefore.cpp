#include "PDFObjectActions/fixes/transparency/GOVLookBefore.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "PDFObjectActions/support/bounds/GOVMergeRect.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

namespace {

// Finds the box around all that may look different once it is opaque. Groups alone make no difference.
class TransparentArea final : public GOVCollector {
 public:
  explicit TransparentArea(const GRect& page)
      : GOVCollector(GOVKinds::kAllContents - GOVKinds::kSoftMaskContent), page_(page) {}
  const GRect& Get() const { return area_; }

  void VisitElement(GOElement& element) override { Add(element, tests_.SelectElement(element)); }
  void VisitImage(GOImage& image) override { Add(image, tests_.SelectImage(image)); }

 private:
  void Add(const GOElement& element, bool isTransparent) {
    const GOSelectable& judged = element;
    if (!isTransparent || !judged.GetEntry(1)) return;
    // A pattern or a glyph may be used anywhere.
    const bool isMeasured = GOContextStack::GetSpecialContentDepth() == 0 &&
                            GTry([&] { GOVBounds::Unite(area_, GOVBounds::Cut(GOVGetClippedBox(element), page_)); });
    if (!isMeasured) area_ = page_;
  }

  const GRect page_;
  GRect area_;
  GOVSelectTransparency tests_;
};

// The pixels of some boxes, of which there may be thousands.
class ExcusedPixels {
 public:
  ExcusedPixels(const std::vector<GRect>& boxes, const GMatrix& toPixels, const GIntSize& size)
      : width_(size.width + 1), height_(size.height), counts_(static_cast<std::size_t>(width_) * (size.height + 1)) {
    for (const GRect& box : boxes) {
      const GIntRect rect = GIntRect::Enclosing(GRect(box).Transform(toPixels)).Intersect(GprMakeIntRect({}, size));
      ++At(rect.x0, rect.y0), --At(rect.x1, rect.y0), --At(rect.x0, rect.y1), ++At(rect.x1, rect.y1);
    }
    for (std::int32_t y = 0; y <= size.height; ++y) {
      for (std::int32_t x = 0; x < size.width; ++x) At(x + 1, y) += At(x, y);
    }
    for (std::size_t i = width_; i < counts_.size(); ++i) counts_[i] += counts_[i - width_];
  }
  bool HasAll() const {
    for (std::int32_t y = 0; y < height_; ++y) {
      for (std::int32_t x = 0; x + 1 < width_; ++x) {
        if (!Has(x, y)) return false;
      }
    }
    return true;
  }
  bool Has(std::int32_t x, std::int32_t y) const { return counts_[static_cast<std::size_t>(y) * width_ + x] > 0; }

 private:
  std::int32_t& At(std::int32_t x, std::int32_t y) { return counts_[static_cast<std::size_t>(y) * width_ + x]; }

  std::int32_t width_, height_;
  std::vector<std::int32_t> counts_;
};

}  // namespace

// Two pictures of one area. What counts is what a reader misses: areas in another color, and lines, letters and edges
// that are gone. Letters that became clearer, or moved by a pixel, don't count.
class GOVLookBefore::Comparison {
 public:
  Comparison(const Picture& before, const Picture& after) : before_(before), after_(after) {}

  // `use(x, y)` for each place.
  template <class Use>
  void ForEachLoss(Use use) const {
    constexpr double kOtherColor = 30, kEdge = 15;  // of 255
    constexpr std::int32_t kLeastSide = 4;
    const auto [width, height] = before_.size;
    // The side of the largest square in another color that ends at a pixel.
    std::vector<std::int32_t> sides(width + 1), above(width + 1);
    for (std::int32_t y = 0; y < height; ++y) {
      std::swap(sides, above);
      for (std::int32_t x = 0; x < width; ++x) {
        const bool isOther = GetDistance(At(before_, x, y), At(after_, x, y)) > kOtherColor;
        sides[x + 1] = isOther ? 1 + std::min({sides[x], above[x], above[x + 1]}) : 0;
        if (sides[x + 1] >= kLeastSide) {
          use(x, y);
        } else if (const double edge = GetEdge(before_, x, y); edge > kEdge && IsLost(edge, x, y)) {
          use(x, y);
        }
      }
    }
  }

 private:
  static const Picture::Pixel& At(const Picture& picture, std::int32_t x, std::int32_t y) {
    return picture.pixels[static_cast<std::size_t>(y) * picture.size.width + x];
  }

  // As far as the eye goes by it.
  static double GetDistance(const Picture::Pixel& a, const Picture::Pixel& b) {
    const double red = a[0] - b[0], green = a[1] - b[1], blue = a[2] - b[2];
    return std::sqrt(0.3 * red * red + 0.59 * green * green + 0.11 * blue * blue);
  }

  // How much the pixels on both sides differ.
  static double GetEdge(const Picture& picture, std::int32_t x, std::int32_t y) {
    double edge = 0;
    if (x > 0 && x + 1 < picture.size.width) edge = GetDistance(At(picture, x - 1, y), At(picture, x + 1, y));
    if (y > 0 && y + 1 < picture.size.height)
      edge = std::max(edge, GetDistance(At(picture, x, y - 1), At(picture, x, y + 1)));
    return edge;
  }

  bool IsLost(double edge, std::int32_t x, std::int32_t y) const {
    constexpr std::int32_t kNear = 2;
    constexpr double kLeft = 0.35;
    for (std::int32_t v = std::max(y - kNear, 0); v <= std::min(y + kNear, after_.size.height - 1); ++v) {
      for (std::int32_t u = std::max(x - kNear, 0); u <= std::min(x + kNear, after_.size.width - 1); ++u) {
        if (GetEdge(after_, u, v) >= kLeft * edge) return false;
      }
    }
    return true;
  }

  const Picture& before_;
  const Picture& after_;
};

void GOVLookBefore::Remember(GOPage& page) {
  const GProgressScope progress(0);
  *this = {};
  GTry([&] {
    TransparentArea area(page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace));
    page.ProcessContent(area);
    area_ = area.Get();
    if (!area_.IsEmpty()) before_ = Render(page);
  });
}

void GOVLookBefore::Excuse(const GOElement& element) {
  if (before_.pixels.empty() || GOContextStack::GetSpecialContentDepth() > 0) return;
  GTry([&] { excused_.push_back(GOVGetClippedBox(element)); });
}

GOVLookBefore::Result GOVLookBefore::Compare(GOPage& page) {
  constexpr std::int32_t kLeastPixels = 40, kReach = 6;  // places that are as near to each other are one
  if (area_.IsEmpty()) return Result::kAlike;
  if (before_.pixels.empty()) return Result::kUnknown;
  const GProgressScope progress(0);
  const ExcusedPixels excused(excused_, before_.toPage.GetInverse(), before_.size);
  if (excused.HasAll()) return Result::kAlike;
  images_.KeepNoMore();
  Picture after;
  if (!GTry([&] { after = Render(page); }) || after.size != before_.size) return Result::kUnknown;
  std::vector<GIntRect> losses;
  std::int32_t count = 0;
  Comparison(before_, after).ForEachLoss([&](std::int32_t x, std::int32_t y) {
    if (excused.Has(x, y)) return;
    ++count;
    GOVMergeRect({x - kReach, y - kReach, x + kReach, y + kReach}, losses);
  });
  if (count < kLeastPixels) return Result::kAlike;
  const GMatrix toUser = after.toPage.Then(page.GetDefaultMatrix().GetInverse());
  GTable<GRect> areas;
  for (const GIntRect& loss : losses) areas.Append(loss.ToRect().Transform(toUser));
  losses_.emplace(std::move(areas), GUniqueNumber().Get());
  return Result::kDifferent;
}

GOVLookBefore::Picture GOVLookBefore::Render(GOPage& page) {
  constexpr double kResolution = 36, kMostPixels = 1e6;
  const double pixels = area_.GetWidth() * area_.GetHeight() * std::pow(kResolution / 72, 2);
  const GOVShownContent shown(page);
  GprRenderedImage rendering(GSharedObject<GOPage>(&page), area_,
                             kResolution * std::sqrt(std::min(1.0, kMostPixels / pixels)), true);
  rendering.PrepareForPreview();
  rendering.ShareImages(images_);
  Picture picture;
  picture.size = GprGetBoundsSize(rendering);
  picture.toPage = GprGetDeviceToPageMatrix(rendering);
  GprRenderedImageOutputPreviewStream stream(rendering);
  GBuffer inks;
  const std::int32_t count = picture.size.width * picture.size.height * stream.GetBytesPerPixel();
  if (ReadFully(stream, inks, count) != count) return {};
  picture.pixels.reserve(count / stream.GetBytesPerPixel());
  for (const std::uint8_t *pixel = inks.GetData(), *end = pixel + count; pixel < end; pixel += 4) {
    const auto mix = [&](int ink) { return static_cast<std::uint8_t>(255 - std::min(255, pixel[ink] + pixel[3])); };
    picture.pixels.push_back({mix(0), mix(1), mix(2)});
  }
  return picture;
}

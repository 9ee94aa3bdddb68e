#include "PDFObjectActions/support/colour/GOVShownBeneath.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "renderer/GprBudget.h"
#include "renderer/coverage/GprOutline.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/coverage/GprScanlines.h"
#include "renderer/coverage/GprStroker.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

namespace {

constexpr double kLeastContrast = 0.25;  // less is hardly seen

struct Pixel {
  double red, green, blue;
  explicit Pixel(const std::uint8_t* cmyk)
      : red(Mix(cmyk[0], cmyk[3])), green(Mix(cmyk[1], cmyk[3])), blue(Mix(cmyk[2], cmyk[3])) {}
  static double Mix(std::uint8_t ink, std::uint8_t black) { return std::max(0.0, 1 - (ink + black) / 255.0); }
};

double GetContrast(const std::uint8_t* cmyk, const std::uint8_t* other) {
  const Pixel a(cmyk), b(other);
  return 0.3 * std::abs(a.red - b.red) + 0.59 * std::abs(a.green - b.green) + 0.11 * std::abs(a.blue - b.blue);
}

bool IsLight(const GOColor& color) {
  const std::unique_ptr<GOColor> gray =
      GOConvertColorSimple(color, GOSharedDeviceGraySpace(), GOColorUse::kOther, true, false, kGONoIntent);
  return gray && !gray->View().empty() && gray->View()[0] > kLeastContrast;
}

// On the displayed page.
GRect GetShownBox(const GOElement& element) {
  const GRect box = element.GetBoundingBox(kGODisplaySpace);
  return element.GetClipping() ? GOVBounds::Cut(box, element.GetClipping()->GetBounds(kGODisplaySpace)) : box;
}

bool IsLightArea(const GOVPaints& paints, GOVSide side) {
  constexpr double kLeastSide = 3, kLeastLetters = 30;  // in points
  if (!paints.GetOverprint(side) || !paints.GetColor(side).GetValue()) return false;
  if (const GOText* const text = paints.GetText()) {
    if (side == kGOVStroke || GOVSelectTextPointSize::GetPointSize(*text) < kLeastLetters) return false;
  } else if (side == kGOVStroke && paints.GetPath()) {
    if (paints.GetPath()->GetTransformedLineWidth() < kLeastSide) return false;
  } else {
    const GRect box = paints.GetElement().GetBoundingBox(kGODisplaySpace);
    if (std::min(box.GetWidth(), box.GetHeight()) < kLeastSide) return false;
  }
  return IsLight(paints.GetColor(side));
}

// What one side of an element covers. A map has thousands with thousands of points each, so each is drawn once.
class PaintedPixels {
 public:
  PaintedPixels(const GOVPaints& paints, GOVSide side, const GMatrix& toPixels, const GIntRect& seen)
      : seen_(seen), around_{seen.x0 - kAround, seen.y0 - kAround, seen.x1 + kAround, seen.y1 + kAround} {
    const GMatrix matrix = paints.GetElement().GetMatrix().Then(toPixels);
    GprBudget budget;
    GprRasterizer rasterizer(budget);
    if (const GOPath* const path = paints.GetPath()) {
      GprOutline outline;
      outline.Reset(GprLargestScale(matrix));
      path->ForEachSegments([&](const GPathData& segments) { outline.AppendPath(segments); });
      const GprFillRule rule = path->GetFillMode() == kGOEvenOdd ? GprFillRule::kEvenOdd : GprFillRule::kNonZero;
      if (side == kGOVFill) {
        GprFillOutline(outline, matrix, rule, around_, rasterizer, pixels_);
      } else {
        GprStroker(rasterizer).Stroke(outline, GprLineSettings::Of(*path->GetLineState()), matrix, around_, pixels_);
      }
    } else if (paints.GetText()) {  // what is lost between the letters is rarely lost under something else
      GprRectToScanlines(paints.GetElement().GetBoundingBox(kGOContentSpace), toPixels, around_, rasterizer, pixels_);
    } else {
      GprRectToScanlines({0, 0, 1, 1}, matrix, around_, rasterizer, pixels_);
    }
    isPainted_.resize(static_cast<std::size_t>(around_.GetPixelCount()));
    pixels_.ForEachSpan(around_, [&](const GprSpan& span) {
      for (std::int32_t x = span.x0; x < span.x1; ++x)
        isPainted_[GetIndex(x, span.y)] = (span.covers ? span.covers[x - span.x0] : span.cover) > kGprFullCover / 2;
    });
  }

  // Until `use` answers no.
  template <class Use>
  void ForEach(Use use) const {
    bool goesOn = true;
    pixels_.ForEachSpan(seen_, [&](const GprSpan& span) {
      for (std::int32_t x = span.x0; goesOn && x < span.x1; ++x) goesOn = use(x, span.y);
    });
  }

  // For a pixel that is seen: whether what lies on all sides of it is painted, too.
  bool HasAround(std::int32_t x, std::int32_t y) const {
    return isPainted_[GetIndex(x - kAround, y)] && isPainted_[GetIndex(x + kAround, y)] &&
           isPainted_[GetIndex(x, y - kAround)] && isPainted_[GetIndex(x, y + kAround)];
  }

 private:
  static constexpr std::int32_t kAround = 2;
  std::size_t GetIndex(std::int32_t x, std::int32_t y) const {
    return static_cast<std::size_t>(y - around_.y0) * around_.GetWidth() + (x - around_.x0);
  }

  const GIntRect seen_, around_;
  GprScanlines pixels_;
  std::vector<std::uint8_t> isPainted_;
};

}  // namespace

bool GOVShownBeneath::IsUnder(const GOVPaints& paints, GOVSide side) {
  constexpr double kLeastLoss = 3;  // in square points of black
  GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page || GOContextStack::GetCurrentAnnotation() || GOContextStack::GetSpecialContentDepth() > 0 ||
      !IsLightArea(paints, side)) {
    return false;
  }
  if (page_ != page->GetGAObject()) Render(*page);
  if (lost_.empty()) return false;

  const GRect box = GOVBounds::Cut(GetShownBox(paints.GetElement()), area_);
  if (box.IsEmpty()) return false;
  const GMatrix toPixels = toPage_.GetInverse();
  const GIntRect seen = GIntRect::Enclosing(GRect(box).Transform(toPixels)).Intersect({0, 0, width_, height_});
  if (seen.IsEmpty()) return false;
  const PaintedPixels painted(paints, side, GOContextStack::GetDisplayMatrix().Then(toPixels), seen);
  double loss = 0;
  painted.ForEach([&](std::int32_t x, std::int32_t y) {
    const float lost = lost_[static_cast<std::size_t>(y) * width_ + x];
    // What is lost at its own edge may be seen through one that lies above it.
    if (lost > 0 && painted.HasAround(x, y)) loss += lost;
    return loss < kLeastLoss;
  });
  return loss >= kLeastLoss;
}

void GOVShownBeneath::Render(GOPage& page) {
  constexpr double kPointsPerInch = 72, kMostPixels = 2e6;
  const GProgressScope progress(0);
  page_ = page.GetGAObject();
  lost_.clear();
  try {
    area_ = GRect();
    GOVForEachPageElement(page, [this](const GOVPageElement& found) {
      const GOVPaints paints(found.element);
      const bool counts = paints.HasColor(kGOVFill) && IsLightArea(paints, kGOVFill);
      if (counts || (paints.HasColor(kGOVStroke) && IsLightArea(paints, kGOVStroke)))
        GOVBounds::Unite(area_, GetShownBox(found.element));
    });
    area_ = GOVBounds::Cut(area_, page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace));
    if (area_.IsEmpty()) return;
    const GOVShownContent shown(page);
    const double share = std::min(1.0, kMostPixels / (area_.GetWidth() * area_.GetHeight()));
    GBuffer looks[2];
    for (GBuffer& look : looks) {
      GprRenderedImage rendering(GSharedObject<GOPage>(&page), area_, kPointsPerInch * std::sqrt(share), true);
      rendering.PrepareForPreview();
      if (&look == &looks[1]) rendering.IgnoreOverprint();
      const GIntSize size = GprGetBoundsSize(rendering);
      width_ = size.width;
      height_ = size.height;
      toPage_ = GprGetDeviceToPageMatrix(rendering);
      GprRenderedImageOutputPreviewStream pixels(rendering);
      const std::int32_t count = width_ * height_ * GOCMYKValue::kCount;
      if (ReadFully(pixels, look, count) != count) return;
    }
    FindLostEdges(looks[0].GetData(), looks[1].GetData());
  } catch (const GAbortException&) {
    throw;
  } catch (const GMemoryException&) {
    throw;
  } catch (const GException&) {  // a page that can't be rendered shows nothing
    lost_.clear();
  }
}

void GOVShownBeneath::FindLostEdges(const std::uint8_t* shown, const std::uint8_t* covered) {
  constexpr std::int32_t kInks = GOCMYKValue::kCount;
  lost_.resize(static_cast<std::size_t>(width_) * height_);
  for (std::int32_t y = 1; y + 1 < height_; ++y) {
    for (std::int32_t x = 1; x + 1 < width_; ++x) {
      const std::size_t pixel = static_cast<std::size_t>(y) * width_ + x;
      double most = 0;
      for (const std::size_t step : {std::size_t{1}, static_cast<std::size_t>(width_)}) {
        const std::size_t before = kInks * (pixel - step), after = kInks * (pixel + step);
        if (std::equal(shown + before, shown + before + kInks, shown + after)) continue;
        most =
            std::max(most, GetContrast(shown + before, shown + after) - GetContrast(covered + before, covered + after));
      }
      if (most > kLeastContrast) lost_[pixel] = static_cast<float>(most);
    }
  }
}

#include "PDFObjectActions/support/state/GOVMaskOutline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "renderer/output/GprSoftMaskValues.h"

namespace {

constexpr std::size_t kMostCrossings = 20000;
constexpr GRect kAllPages{-90000, -90000, 90000, 90000};  // geometry leaves out what lies beyond 100,000 units

// A grid of pixels over a box, with one more around it. Narrow boxes have narrow pixels, and so has what holds lines
// of this width or height; slanted ones have both.
struct Grid {
  Grid(const GRect& box, double side, const GPoint& lines = {}) {
    constexpr double kFewest = 30, kPixelsOfLine = 2;
    const double mostForLines = lines.x > 0 && lines.y > 0 ? 1000 : 4000;
    const double scale = side / std::max(box.GetWidth(), box.GetHeight());
    const auto count = [&](double length, double line) {
      const double forLines = line > 0 ? std::min(kPixelsOfLine * length / line, mostForLines) : 0;
      return std::ceil(std::max({length * scale, kFewest, forLines}));
    };
    const double width = count(box.GetWidth(), lines.x), height = count(box.GetHeight(), lines.y);
    const double x = width / box.GetWidth(), y = height / box.GetHeight();
    toPixels = {x, 0, 0, y, 1 - box.x0 * x, 1 - box.y0 * y};
    size = {static_cast<std::int32_t>(width) + 2, static_cast<std::int32_t>(height) + 2};
  }

  GMatrix toPixels;
  GIntSize size;
};

// The lines between pixels that lie above the level and others, as closed figures. The pixels around all others are
// alike.
class Tracer {
 public:
  // The gradient is that of the mask, if it has only one.
  Tracer(const GprSoftMaskValues& samples, double level, const GMatrix& fromPixels,
         const std::optional<GOVPlacedGradient>& gradient)
      : samples_(samples), level_(level), fromPixels_(fromPixels), gradient_(gradient) {}

  // Nothing when there are too many.
  GOClipRef CreateClip() {
    if (!FindCrossings()) return nullptr;
    GPathData outline;
    std::int32_t figures = 0;
    if (samples_.outside > level_) {
      outline.SetRectFromBox(kAllPages);
      ++figures;
    }
    for (; !next_.empty(); ++figures) {
      std::vector<GPoint> points;
      const Crossing first = next_.begin()->first;
      Crossing last = first;
      const auto add = [&](Crossing crossing) {
        const bool isCorner = (IsAtEdge(last) || IsAtEdge(crossing)) && IsDown(last) != IsDown(crossing);
        const GPoint from = GetPoint(last), to = GetPoint(crossing);
        if (isCorner) Add(IsDown(last) ? GPoint{to.x, from.y} : GPoint{from.x, to.y}, points);
        Add(to, points);
        last = crossing;
      };
      for (auto at = next_.begin(); at != next_.end(); at = next_.find(Follow(at))) add(at->first);
      add(first);
      for (GPoint& point : points) point.Transform(fromPixels_);
      outline.MoveTo(points[0]);
      for (std::size_t i = 1; i + 1 < points.size(); ++i) outline.LineTo(points[i]);
      outline.ClosePath();
    }
    const auto clip = GMakeShared<GOClipPath>(GOSubPathBlock{std::move(outline), figures});
    clip->SetFillRule(kGOEvenOdd);
    return clip;
  }

 private:
  // Of the line from one pixel's middle to that of its right neighbour, or of the one below it.
  using Crossing = std::int64_t;
  Crossing At(std::int32_t x, std::int32_t y, bool isDown) const {
    return (std::int64_t{y} * samples_.size.width + x) * 2 + isDown;
  }

  bool FindCrossings() {
    for (std::int32_t y = 0; y + 1 < samples_.size.height; ++y) {
      for (std::int32_t x = 0; x + 1 < samples_.size.width; ++x) {
        const std::array<bool, 4> shows{Shows(x, y), Shows(x + 1, y), Shows(x + 1, y + 1), Shows(x, y + 1)};
        if (shows[0] == shows[1] && shows[0] == shows[2] && shows[0] == shows[3]) continue;
        const Crossing sides[]{At(x, y, false), At(x + 1, y, true), At(x, y + 1, false), At(x, y, true)};
        for (std::size_t end = 0; end < shows.size(); ++end) {
          if (!shows[end] || shows[(end + 1) % 4]) continue;
          std::size_t start = end;
          while (shows[start]) start = (start + 3) % 4;
          next_[sides[end]] = sides[start];
        }
      }
      if (next_.size() > kMostCrossings) return false;
    }
    return true;
  }

  bool Shows(std::int32_t x, std::int32_t y) const { return samples_.At(x, y) > level_; }

  Crossing Follow(std::map<Crossing, Crossing>::iterator at) {
    const Crossing next = at->second;
    next_.erase(at);
    return next;
  }

  static bool IsDown(Crossing crossing) { return crossing % 2 != 0; }
  GIntPoint GetPixel(Crossing crossing) const {
    return {static_cast<std::int32_t>(crossing / 2 % samples_.size.width),
            static_cast<std::int32_t>(crossing / 2 / samples_.size.width)};
  }
  // Of all pixels. The mask may end there, sharply.
  bool IsAtEdge(Crossing crossing) const {
    const GIntPoint pixel = GetPixel(crossing);
    return IsDown(crossing) ? pixel.y == 0 || pixel.y + 2 == samples_.size.height
                            : pixel.x == 0 || pixel.x + 2 == samples_.size.width;
  }

  GPoint GetPoint(Crossing crossing) const {
    const GIntPoint pixel = GetPixel(crossing);
    const bool isDown = IsDown(crossing);
    const double way = IsAtEdge(crossing) ? 0.5 : FindWay(pixel, isDown);
    return {pixel.x + 0.5 + (isDown ? 0 : way), pixel.y + 0.5 + (isDown ? way : 0)};
  }

  // From the pixel's middle to that of the next one. Where the mask ends sharply, its last pixels tell how far it
  // covers them, however strongly it shows there.
  double FindWay(const GIntPoint& pixel, bool isDown) const {
    const auto at = [&](std::int32_t step) {
      return double{samples_.At(pixel.x + (isDown ? 0 : step), pixel.y + (isDown ? step : 0))};
    };
    const double from = at(0), to = at(1);
    if (const std::optional<double> way = gradient_ ? FindWayInGradient(pixel, isDown) : std::nullopt) return *way;
    const bool isEnd = from > to;
    const double inside = at(isEnd ? -1 : 2), beyond = at(isEnd ? 2 : -1);
    constexpr double kNoise = 0.05;
    if (beyond <= kNoise * level_ && inside >= (1 - kNoise) * std::max(from, to)) {
      const double covered = (from + to) / inside - 0.5;
      return isEnd ? covered : 1 - covered;
    }
    return (level_ - from) / (to - from);
  }

  // Where a gradient ends at once, pixels don't tell the place. None where something else ends it.
  std::optional<double> FindWayInGradient(const GIntPoint& pixel, bool isDown) const {
    constexpr std::int32_t kSteps = 12;
    const auto shows = [&](double way) {
      const GPoint point{pixel.x + 0.5 + (isDown ? 0 : way), pixel.y + 0.5 + (isDown ? way : 0)};
      return gradient_->GetOpacityAt(GPoint(point).Transform(fromPixels_)).value_or(0) > level_;
    };
    const bool showsFirst = Shows(pixel.x, pixel.y);
    if (shows(0) != showsFirst || shows(1) == showsFirst) return {};
    double from = 0, to = 1;
    for (std::int32_t i = 0; i < kSteps; ++i) {
      const double middle = (from + to) / 2;
      (shows(middle) == showsFirst ? from : to) = middle;
    }
    return (from + to) / 2;
  }

  // Straight lines need no points on their way.
  static void Add(const GPoint& point, std::vector<GPoint>& points) {
    constexpr double kStraight = 0.03;
    if (points.size() > 1) {
      const GPoint &from = points[points.size() - 2], &middle = points.back();
      const double x = point.x - from.x, y = point.y - from.y;
      if (std::fabs(x * (middle.y - from.y) - y * (middle.x - from.x)) < kStraight * std::hypot(x, y))
        points.pop_back();
    }
    points.push_back(point);
  }

  const GprSoftMaskValues& samples_;
  const double level_;
  const GMatrix fromPixels_;
  const std::optional<GOVPlacedGradient>& gradient_;
  std::map<Crossing, Crossing> next_;
};

// Around what a group paints, as far as its objects tell, in the coordinates of its mask.
GRect MeasureGroup(const GOForm& group) {
  GRect objects;
  const bool isKnown = GTry([&] {
    const GOContent& content = *const_cast<GOForm&>(group).ReadContent();
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
      if (!content.GetObjectAt(i).IsKind(GOObjectKind::kElement)) continue;
      const auto& element = static_cast<const GOElement&>(content.GetObjectAt(i));
      const GRect box = element.GetBoundingBox(kGOContentSpace);
      objects.AddRect(element.GetClipping() ? box.Intersect(element.GetClipping()->GetBounds(kGOContentSpace)) : box);
    }
  });
  if (isKnown) objects = objects.Intersect(group.GetBBox());
  return (isKnown && !objects.IsEmpty() ? objects : group.GetBBox()).Transform(group.GetPlacementMatrix());
}

// Around all pixels that differ from what lies outside, and some more; empty without one.
GRect FindPainted(const GprSoftMaskValues& samples) {
  GIntRect painted;
  for (std::int32_t y = 0; y < samples.size.height; ++y) {
    for (std::int32_t x = 0; x < samples.size.width; ++x) {
      if (samples.At(x, y) != samples.outside) painted = painted.Unite({x - 1, y - 1, x + 2, y + 2});
    }
  }
  return painted.ToRect();
}

// Around all pixels that show something, in the mask's coordinates.
GRect FindShown(const GprSoftMaskValues& samples, const GMatrix& fromPixels) {
  constexpr double kLeast = 0.02;
  if (samples.outside > kLeast) return kAllPages;
  GIntRect shown;
  for (std::int32_t y = 0; y < samples.size.height; ++y) {
    for (std::int32_t x = 0; x < samples.size.width; ++x) {
      if (samples.At(x, y) > kLeast) shown = shown.Unite({x, y, x + 1, y + 1});
    }
  }
  return shown.ToRect().Transform(fromPixels);
}

// How pixels lie that show something, but less than the level. Soft rims are narrow.
struct Shades {
  Shades(const GprSoftMaskValues& samples, double most, double faint = kGOVFaint) {
    const auto isBetween = [&](std::int32_t x, std::int32_t y) {
      return samples.At(x, y) > 0.1 * most && samples.At(x, y) < 0.9 * most;
    };
    for (std::int32_t y = 1; y + 1 < samples.size.height; ++y) {
      for (std::int32_t x = 1; x + 1 < samples.size.width; ++x) {
        if (samples.At(x, y) > most / 2) ++shown;
        if (!isBetween(x, y)) continue;
        const bool isWide = isBetween(x - 1, y) && isBetween(x + 1, y) && isBetween(x, y - 1) && isBetween(x, y + 1);
        if (!isWide) ++rims;
        if (isWide && samples.At(x, y) <= most * faint) ++faded;
      }
    }
  }

  bool IsFine() const { return rims >= shown / 4; }  // such as a frame or writing
  bool IsFaded() const { return faded > shown / 50; }

  std::int64_t shown = 0, rims = 0, faded = 0;
};

}  // namespace

std::optional<GOVMaskOutline> GOVTraceMask(GOSoftMaskDict& mask, GprSoftMaskReader& reader) {
  // Many groups are as large as the page, so a first look finds the part that matters.
  constexpr double kFirstLook = 64, kSecondLook = 200, kCloseLook = 500;  // pixels on the longer side
  const GOContent* const content = mask.GetContent();
  if (!content || content->GetObjectCount() != 1 || !content->GetObjectAt(0).IsKind(GOObjectKind::kForm)) return {};
  GRect box = MeasureGroup(static_cast<const GOForm&>(content->GetObjectAt(0)));
  if (!(box.GetWidth() > 0) || !(box.GetHeight() > 0) || box.IsUnbounded()) return {};
  const std::optional<GOVPlacedGradient> gradient = GOVPlacedGradient::FindInMask(mask);
  const bool fadesOut = gradient && gradient->FadesOut();  // the rest of a page may hold much more
  const GPoint lines = gradient ? gradient->MeasureLines() : GPoint();
  for (const double side : {kFirstLook, kSecondLook, kCloseLook}) {
    const Grid grid(box, side, lines);
    const GprSoftMaskValues samples = reader.Read(mask, grid.toPixels, grid.size);
    const GMatrix fromPixels = grid.toPixels.GetInverse();
    if (side == kFirstLook) {
      GRect painted = FindPainted(samples);
      if (!painted.IsEmpty()) box = box.Intersect(painted.Transform(fromPixels));
      continue;
    }
    const auto strongest = std::ranges::max_element(samples.values);
    double most = *strongest;
    const Shades shades(samples, most);
    const bool isFine = shades.IsFine();
    bool isFaded = shades.IsFaded() || fadesOut;
    if (isFine && side != kCloseLook) continue;
    if (most == 0) return GOVMaskOutline{GOVMaskedArea{.clip = {}, .hidden = GOVBounds::kEverywhere}, 0, false};
    const bool isIntricate = shades.rims > 2 * shades.shown;
    const GOClipRef clip = isIntricate ? nullptr : Tracer(samples, most / 2, fromPixels, gradient).CreateClip();
    if (isFine || gradient) {  // thin lines look fainter than they are
      const auto at = static_cast<double>(strongest - samples.values.begin());
      const double x = std::fmod(at, samples.size.width), y = std::floor(at / samples.size.width);
      const Grid close(GRect{x - 1, y - 1, x + 2, y + 2}.Transform(fromPixels), kFirstLook);
      const double nearby = std::ranges::max(reader.Read(mask, close.toPixels, close.size).values);
      // Stripes finer than a pixel look like an even tone.
      constexpr double kNoise = 1.1;
      if (!isFine && nearby > kNoise * most) isFaded = true;
      if (isFine) most = std::max(most, nearby);
    }
    if (!clip) return GOVMaskOutline{{}, most, isFaded};
    const GOClipRef dense = most < kGOVDense ? nullptr
                            : isFaded        ? Tracer(samples, kGOVDense, fromPixels, gradient).CreateClip()
                                             : clip;
    return GOVMaskOutline{GOVMaskedArea{.clip = clip, .hidden = {}}, most, isFaded, FindShown(samples, fromPixels),
                          dense};
  }
  return {};
}

GSharedObject<GOImageResource> GOVPaintMask(GOSoftMaskDict& mask, GprSoftMaskReader& reader, const GRect& box,
                                            double length) {
  constexpr double kFewest = 16;  // pixels on the longer side
  if (!GOVBoxTests::HasArea(box)) return {};
  const double scale = std::max(length, kFewest) / std::max(box.GetWidth(), box.GetHeight());
  const GIntSize size{static_cast<std::int32_t>(std::ceil(box.GetWidth() * scale)),
                      static_cast<std::int32_t>(std::ceil(box.GetHeight() * scale))};
  const double x = size.width / box.GetWidth(), y = size.height / box.GetHeight();
  GBuffer samples;
  for (const float value : reader.Read(mask, {x, 0, 0, -y, -box.x0 * x, box.y1 * y}, size).values)
    samples.AppendByte(static_cast<std::uint8_t>(value * 255 + 0.5));
  GMemoryInStream in(samples);
  const GOImageData data{in, {GAFlateFilterImp::Create()}, {size.width, size.height}, 1, 8};
  const std::unique_ptr<GOImage> picture =
      GOImage::GOImageFromSamples(GOContextStack::GetCurrentDocument()->GetGADocRef(), data, GOSharedDeviceGraySpace());
  return GSharedObject<GOImageResource>(&picture->GetImageResource());
}

bool GOVFadesOut(const GOImageResource& mask, double faint) {
  constexpr std::int32_t kSide = 200, kLeastSide = 3;  // a fade may have a single row
  GOImageFilterSource source(mask);
  const GOImageSize size = source.GetSize();
  if (size.width <= 0 || size.height <= 0 || source.GetComponentCount() != 1) return false;
  GprSoftMaskValues samples;
  samples.size = {std::clamp(size.width, kLeastSide, kSide), std::clamp(size.height, kLeastSide, kSide)};
  samples.values.resize(std::size_t(samples.size.width) * samples.size.height);
  // The pixels of the grid that hold a row or column of the picture.
  const auto getSpan = [](std::int64_t at, std::int64_t grid, std::int64_t all) {
    const auto first = std::int32_t(at * grid / all);
    return std::pair(first, std::max(first + 1, std::int32_t((at + 1) * grid / all)));
  };
  GTable<double> row;
  for (std::int32_t y = 0; y < size.height; ++y) {
    const auto [top, bottom] = getSpan(y, samples.size.height, size.height);
    // Of the many rows of a photo that share one of the grid, the last stands for all.
    const bool isCovered = y + 1 < size.height && getSpan(y + 1, samples.size.height, size.height).first == top;
    if (isCovered && source.SkipPixels(size.width) == size.width) continue;
    if (!source.ReadRow(row, size.width) || row.GetCount() < size.width) return false;
    for (std::int32_t x = 0; x < size.width; ++x) {
      const auto [left, right] = getSpan(x, samples.size.width, size.width);
      for (std::int32_t line = top; line < bottom; ++line) {
        for (std::int32_t column = left; column < right; ++column)
          samples.values[std::size_t(line) * samples.size.width + column] = float(row[x]);
      }
    }
  }
  const Shades shades(samples, std::ranges::max(samples.values), faint);
  return !shades.IsFine() && shades.IsFaded();  // small icons are all soft rims
}

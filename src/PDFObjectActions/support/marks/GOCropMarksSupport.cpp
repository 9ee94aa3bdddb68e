#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {

constexpr GOMarkLineLimits kCropMarkLimits{
    .minLength = 8, .maxLength = 40, .minWidth = 0.099, .maxWidth = 2, .minBar = 0.099, .maxBar = 2, .corners = true};

// Two lines that point at one corner of a rectangle.
struct Corner {
  const GOMarkLine *lying, *upright;
  double gap;    // from the corner to the nearer ends
  bool crossed;  // the lines run past each other

  double GetX() const { return upright->at; }
  double GetY() const { return lying->at; }
};

enum Side : bool { kLow, kHigh };

// One at each corner of a rectangle.
struct FourCorners {
  const Corner *first, *right, *top, *last;

  GRect GetRect() const { return {first->GetX(), first->GetY(), last->GetX(), last->GetY()}; }
  GOCropMarksSupport::Frame ToFrame() const {
    GOCropMarksSupport::Frame frame{GetRect(), {}};
    for (const Corner* corner : {first, right, top, last}) {
      frame.marks.push_back(corner->lying->drawn);
      frame.marks.push_back(corner->upright->drawn);
    }
    return frame;
  }
};

class FrameFinder {
 public:
  FrameFinder(const GOMarkLines& lines, double deviation)
      : deviation_(deviation), width_(deviation + kGOMarkTolerance), maxGap_(10 * deviation + 25) {
    for (const Side x : {kLow, kHigh}) {
      for (const Side y : {kLow, kHigh}) FindCorners(lines, x, y);
    }
    std::ranges::stable_sort(corners_[kHigh][kLow], {}, &Corner::GetY);
    std::ranges::stable_sort(corners_[kLow][kHigh], {}, &Corner::GetX);
    std::ranges::stable_sort(corners_[kHigh][kHigh], {}, &Corner::GetY);
    if (!lines.lying.empty()) highest_ = lines.lying.back().at;
  }

  // The largest one that `bool accept(const FourCorners&)` takes.
  template <class Accept>
  std::optional<FourCorners> FindLargest(Accept accept) const {
    std::optional<FourCorners> largest;
    double area = 0;
    for (const Corner& first : corners_[kLow][kLow]) {
      ForEachNear(corners_[kHigh][kLow], &Corner::GetY, first, [&](const Corner& right) {
        const double width = right.GetX() - first.GetX();
        if (width < kLeastSide || width * (highest_ - first.GetY()) <= area || !Match(first, right)) return;
        ForEachNear(corners_[kLow][kHigh], &Corner::GetX, first, [&](const Corner& top) {
          const double height = top.GetY() - first.GetY();
          if (height < kLeastSide || width * height <= area || !Match(first, top)) return;
          ForEachNear(corners_[kHigh][kHigh], &Corner::GetY, top, [&](const Corner& last) {
            const FourCorners found{&first, &right, &top, &last};
            if (width * height <= area || !IsNear(last.GetX(), right.GetX()) || !Match(first, last) || !accept(found))
              return;
            largest = found;
            area = width * height;
          });
        });
      });
    }
    return largest;
  }

 private:
  static constexpr double kLeastSide = 0.2, kUneven = 0.5;
  enum CornerKind { kNoCorner, kOpen, kCrossed };

  bool IsNear(double a, double b) const { return std::fabs(a - b) < width_; }

  bool Match(const Corner& a, const Corner& b) const {
    return a.crossed == b.crossed && IsNear(a.gap, b.gap) && IsNear(a.lying->GetLength(), b.lying->GetLength()) &&
           a.lying->stroked == b.lying->stroked;
  }

  // The corners are sorted by the coordinate.
  template <class Use>
  void ForEachNear(const std::vector<Corner>& corners, double (Corner::*coordinate)() const, const Corner& corner,
                   Use use) const {
    const double place = (corner.*coordinate)();
    for (auto at = std::ranges::lower_bound(corners, place - width_, {}, coordinate);
         at != corners.end() && ((*at).*coordinate)() < place + width_; ++at)
      use(*at);
  }

  void FindCorners(const GOMarkLines& lines, Side x, Side y) {
    const auto getGapX = [&](double end, double at) { return x == kLow ? at - end : end - at; };
    const auto getGapY = [&](double end, double at) { return y == kLow ? at - end : end - at; };
    // Both gaps of a corner are about the same, so the upright lines are sorted by the difference from the origin.
    struct Upright {
      double difference;
      const GOMarkLine* line;
    };
    std::vector<Upright> uprights;
    for (const GOMarkLine& line : lines.upright)
      uprights.push_back({getGapX(0, line.at) - getGapY(y == kLow ? line.to : line.from, 0), &line});
    std::ranges::sort(uprights, {}, &Upright::difference);
    std::vector<Corner>& corners = corners_[x][y];
    const double most = deviation_ + kUneven - 2 * GetLeastGap();
    for (const GOMarkLine& lying : lines.lying) {
      const double end = x == kLow ? lying.to : lying.from;
      const double difference = getGapY(0, lying.at) - getGapX(end, 0);
      const auto first = static_cast<std::ptrdiff_t>(corners.size());
      for (auto at = std::ranges::lower_bound(uprights, difference - most, {}, &Upright::difference);
           at != uprights.end() && at->difference <= difference + most; ++at) {
        const GOMarkLine& upright = *at->line;
        if (upright.stroked != lying.stroked || !IsNear(upright.GetLength(), lying.GetLength())) continue;
        const double gapX = getGapX(end, upright.at);
        const double gapY = getGapY(y == kLow ? upright.to : upright.from, lying.at);
        if (const CornerKind kind = Judge(gapX, gapY, lying.GetLength()); kind != kNoCorner)
          corners.push_back({&lying, &upright, (std::fabs(gapX) + std::fabs(gapY)) / 2, kind == kCrossed});
      }
      std::ranges::sort(corners.begin() + first, corners.end(), {}, &Corner::upright);
    }
  }

  double GetLeastGap() const { return -kGOMarkTolerance - deviation_; }

  CornerKind Judge(double gapX, double gapY, double length) const {
    constexpr double kNearly = 0.95;
    const double least = GetLeastGap();
    if (std::fabs(std::fabs(gapX) - std::fabs(gapY)) >= deviation_ + kUneven) return kNoCorner;
    // Two lines that cross in their middles are none.
    const auto runsPast = [&](double gap) { return gap < least && (length + gap) * kNearly > kGOMarkTolerance - gap; };
    if (runsPast(gapX) && runsPast(gapY)) return kCrossed;
    return gapX >= least && gapY >= least && gapX < maxGap_ && gapY < maxGap_ ? kOpen : kNoCorner;
  }

  double deviation_, width_, maxGap_, highest_ = 0;
  std::vector<Corner> corners_[2][2];
};

// The cross-hairs of registration marks are no crop marks.
void DropTargets(GOMarkLines& lines) {
  GRect extent;
  for (const GRect& circle : lines.circles) GOVBounds::Unite(extent, circle);
  GOVRectGrid grid(extent);
  for (std::size_t i = 0; i < lines.circles.size(); ++i) grid.Add(static_cast<std::int32_t>(i), lines.circles[i]);
  const auto meetsTarget = [&](const GRect& line) {
    return grid.AnyNear(line, [&](std::int32_t number) {
      const GRect& circle = lines.circles[number];
      return circle.x0 < line.x1 && line.x0 < circle.x1 && circle.y0 < line.y1 && line.y0 < circle.y1;
    });
  };
  std::erase_if(lines.lying, [&](const GOMarkLine& line) {
    return meetsTarget({line.from, line.at, line.to, line.at});
  });
  std::erase_if(lines.upright, [&](const GOMarkLine& line) {
    return meetsTarget({line.at, line.from, line.at, line.to});
  });
}

bool LiesInside(const GRect& inner, const GRect& outer) {
  return inner.x0 >= outer.x0 && inner.x1 <= outer.x1 && inner.y0 >= outer.y0 && inner.y1 <= outer.y1;
}

}  // namespace

GOCropMarksSupport::Result GOCropMarksSupport::Find(GOPage& page) const {
  GTable<GOCollectedPath> paths;
  GOVCollectPaths collector(paths);
  page.Accept(collector);
  GOMarkLines lines = GOFindMarkLines(paths, colors, kCropMarkLimits);
  DropTargets(lines);
  const GRect media = page.GetBox(GOPage::kMediaBox);
  const auto isOutside = [&](bool lying) {
    return [&media, lying](const GOMarkLine& line) {
      const auto holds = [&](double end) {
        return media.Contains(lying ? GPoint{end, line.at} : GPoint{line.at, end});
      };
      return !holds(line.from) && !holds(line.to);
    };
  };
  std::erase_if(lines.lying, isOutside(true));
  std::erase_if(lines.upright, isOutside(false));

  const FrameFinder finder(lines, deviation);
  const std::optional<FourCorners> outer = finder.FindLargest([](const FourCorners&) { return true; });
  if (!outer) return {};
  const auto sharesLine = [&](const FourCorners& inner) {
    for (const auto corner : {&FourCorners::first, &FourCorners::right, &FourCorners::top, &FourCorners::last}) {
      if ((inner.*corner)->lying == ((*outer).*corner)->lying ||
          (inner.*corner)->upright == ((*outer).*corner)->upright)
        return true;
    }
    return false;
  };
  const auto getFamily = [](const FourCorners& frame) {
    return frame.last->upright->color.GetColorSpace()->GetFamily();
  };
  const std::optional<FourCorners> inner = finder.FindLargest([&](const FourCorners& frame) {
    return !frame.first->crossed && LiesInside(frame.GetRect(), outer->GetRect()) && !sharesLine(frame) &&
           getFamily(frame) == getFamily(*outer);
  });
  if (inner) return {{outer->ToFrame(), inner->ToFrame()}};
  if (outer->first->crossed) return {};
  return {{outer->ToFrame()}};
}

bool GOCropMarksSupport::IsSameBox(const GRect& a, const GRect& b) {
  constexpr double kTolerance = 0.02;
  return GDoubleEqual4(a.x0, a.y0, a.x1, a.y1, b.x0, b.y0, b.x1, b.y1, kTolerance);
}

void GOCropMarksSupport::Fields(GOVFields& f, std::int32_t visitorID, const char* trimKey, bool& trim,
                                const char* bleedKey, bool& bleed) {
  constexpr double kDecimals = 100000;
  f(trimKey, trim);
  f(bleedKey, bleed);
  colors.Fields(f, visitorID);
  f("Detect100PercentBlack", colors.black);
  f("Deviation", deviation);
  const bool bothKinds = f.Since(3, !trim || !bleed);
  if (f.Since(2, deviation != 0 || colors.black)) {
    f(4, deviation);
    f(5, colors.black);
    if (f.IsReading()) deviation = std::round(deviation * kDecimals) / kDecimals;
  } else if (f.IsReading()) {
    deviation = 0;
    colors.black = false;
  }
  if (bothKinds) {
    f(6, trim);
    f(7, bleed);
  } else if (f.IsReading()) {
    trim = bleed = true;
  }
}

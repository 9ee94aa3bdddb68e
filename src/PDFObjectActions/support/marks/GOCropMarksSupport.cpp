#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {

constexpr GOMarkLineLimits kCropMarkLimits{.minLength = 8,
                                           .maxLength = 40,
                                           .minWidth = 0.099,
                                           .maxWidth = 2,
                                           .minBar = 0.099,
                                           .maxBar = 2,
                                           .corners = true,
                                           .dashed = true};

constexpr double kMostBleed = GOCropMarksSupport::kMostBleed;

// Two lines that point at one corner of a rectangle.
struct Corner {
  const GOMarkLine *lying, *upright;
  double x, y;
  double length;  // of the lying line; the other is about as long
  double gap;     // from the corner to the nearer ends
  bool crossed;   // the lines run past each other
};

enum Side : bool { kLow, kHigh };

// One at each corner of a rectangle.
struct FourCorners {
  const Corner *first, *right, *top, *last;

  GRect GetRect() const { return {first->x, first->y, last->x, last->y}; }
  GOCropMarksSupport::Frame ToFrame() const {
    GOCropMarksSupport::Frame frame{GetRect(), {}};
    for (const Corner* corner : {first, right, top, last}) {
      frame.marks.push_back(corner->lying->drawn);
      frame.marks.push_back(corner->upright->drawn);
    }
    return frame;
  }
};

// Whether a corner of the trim marks may belong to this one of the bleed marks. Mazes, crosses and other drawings
// within the page have such lines, too, but hardly as long as the marks and as close to them.
bool IsWithinBleed(const Corner& trim, const Corner& bleed, double mostBleed) {
  constexpr double kMostOfEqualMarks = 40, kAlike = 0.1;
  // Layout programs begin the bleed marks nearer to their corners and end both equally far from them. Such marks need
  // no limit: hard covers and canvases, which are folded over, have a bleed of several centimetres.
  const double longer = bleed.length - trim.length;
  if (longer > kGOMarkTolerance && std::fabs(trim.gap - bleed.gap - longer) < kAlike) return true;
  const bool areEqual = GOIsSameMeasure(bleed.length, trim.length);
  const double most = areEqual ? std::max(kMostOfEqualMarks, mostBleed) : mostBleed;
  return std::fabs(trim.x - bleed.x) <= most && std::fabs(trim.y - bleed.y) <= most;
}

// Corners in rows of about one height, or in columns, which are rows of the turned page. A row that many marks share is
// searched as quickly as one of few.
class CornerRows {
 public:
  using Coordinate = double Corner::*;

  CornerRows(std::vector<Corner> corners, Coordinate across, Coordinate along, double tolerance)
      : across_(across), along_(along), tolerance_(tolerance) {
    for (const Corner& corner : corners) corners_.push_back({GetRow(corner.*across), corner.*along, corner});
    std::ranges::stable_sort(corners_, {}, GetPlace);
  }

  // Those nearer to this place across the rows than the tolerance, from one place along them to another.
  template <class Use>
  void ForEach(double across, double from, double to, Use use) const {
    const double row = GetRow(across);
    for (const double near : {row - 1, row, row + 1}) {
      for (auto at = std::ranges::lower_bound(corners_, std::pair(near, from), {}, GetPlace);
           at != corners_.end() && at->row == near && at->along <= to; ++at) {
        if (std::fabs(at->corner.*across_ - across) < tolerance_) use(at->corner);
      }
    }
  }

 private:
  struct Placed {
    double row, along;
    Corner corner;
  };
  static std::pair<double, double> GetPlace(const Placed& placed) { return {placed.row, placed.along}; }
  double GetRow(double across) const { return std::floor(across / tolerance_); }

  Coordinate across_, along_;
  double tolerance_;
  std::vector<Placed> corners_;
};

class FrameFinder {
 public:
  FrameFinder(const GOMarkLines& lines, double deviation)
      : deviation_(deviation),
        width_(deviation + kGOMarkTolerance),
        maxGap_(10 * deviation + kMostBleed),
        firsts_(FindCorners(lines, kLow, kLow)),
        rights_(FindCorners(lines, kHigh, kLow), &Corner::y, &Corner::x, width_),
        tops_(FindCorners(lines, kLow, kHigh), &Corner::x, &Corner::y, width_),
        lasts_(FindCorners(lines, kHigh, kHigh), &Corner::y, &Corner::x, width_) {
    if (!lines.lying.empty()) highest_ = lines.lying.back().at;
    if (!lines.upright.empty()) rightmost_ = lines.upright.back().at;
  }

  // The largest one that `bool accept(const FourCorners&)` takes. With bleed marks given, their trim marks.
  template <class Accept>
  std::optional<FourCorners> FindLargest(const FourCorners* bleed, Accept accept) const {
    constexpr double kMostShare = 0.05;  // of posters and banners, whose bleed is wider
    const double side = bleed ? std::min(bleed->last->x - bleed->first->x, bleed->last->y - bleed->first->y) : 0;
    const double mostBleed = std::max(maxGap_, kMostShare * side);
    const auto mayBelong = [&](const Corner& corner, const Corner* FourCorners::*place) {
      return !bleed || IsWithinBleed(corner, *(bleed->*place), mostBleed);
    };
    std::optional<FourCorners> largest;
    double area = 0;
    std::vector<const Corner*> rights, tops;
    for (const Corner& first : firsts_) {
      const double mostWidth = rightmost_ - first.x, mostHeight = highest_ - first.y;
      if (mostWidth < kLeastSide || mostHeight < kLeastSide || mostWidth * mostHeight <= area) continue;
      if (!mayBelong(first, &FourCorners::first)) continue;
      const auto findMatches = [&](std::vector<const Corner*>& matches, const Corner* FourCorners::*place) {
        matches.clear();
        return [&, place](const Corner& corner) {
          if (Match(first, corner) && mayBelong(corner, place)) matches.push_back(&corner);
        };
      };
      rights_.ForEach(first.y, first.x + std::max(kLeastSide, area / mostHeight), rightmost_,
                      findMatches(rights, &FourCorners::right));
      if (rights.empty()) continue;
      tops_.ForEach(first.x, first.y + std::max(kLeastSide, area / mostWidth), highest_,
                    findMatches(tops, &FourCorners::top));
      for (const Corner* right : rights) {
        const double width = right->x - first.x;
        for (const Corner* top : tops) {
          const double found = width * (top->y - first.y);
          if (found <= area) continue;
          lasts_.ForEach(top->y, right->x - width_, right->x + width_, [&](const Corner& last) {
            const FourCorners corners{&first, right, top, &last};
            if (found <= area || !IsNear(last.x, right->x) || !Match(first, last) || !accept(corners)) return;
            largest = corners;
            area = found;
          });
        }
      }
    }
    return largest;
  }

 private:
  static constexpr double kLeastSide = 0.2, kUneven = 0.5;
  enum CornerKind { kNoCorner, kOpen, kCrossed };

  bool IsNear(double a, double b) const { return std::fabs(a - b) < width_; }

  bool Match(const Corner& a, const Corner& b) const {
    return a.crossed == b.crossed && IsNear(a.gap, b.gap) && IsNear(a.length, b.length) &&
           a.lying->stroked == b.lying->stroked;
  }

  std::vector<Corner> FindCorners(const GOMarkLines& lines, Side x, Side y) const {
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
    std::vector<Corner> corners;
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
          corners.push_back({&lying, &upright, upright.at, lying.at, lying.GetLength(),
                             (std::fabs(gapX) + std::fabs(gapY)) / 2, kind == kCrossed});
      }
      std::ranges::sort(corners.begin() + first, corners.end(), {}, &Corner::upright);
    }
    return corners;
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

  double deviation_, width_, maxGap_, highest_ = 0, rightmost_ = 0;
  std::vector<Corner> firsts_;  // the lower left ones
  CornerRows rights_, tops_, lasts_;
};

// The cross-hairs of registration marks are no crop marks. They share their middle with a circle, unlike crop marks on
// which a round letter of the page information lies.
void DropTargets(GOMarkLines& lines) {
  constexpr double kOffMiddle = 0.1;
  GRect extent;
  for (const GRect& circle : lines.circles) GOVBounds::Unite(extent, circle);
  GOVRectGrid grid(extent);
  for (std::size_t i = 0; i < lines.circles.size(); ++i) grid.Add(static_cast<std::int32_t>(i), lines.circles[i]);
  const auto meetsTarget = [&](const GRect& line) {
    return grid.AnyNear(line, [&](std::int32_t number) {
      const GRect& circle = lines.circles[number];
      return std::fabs(circle.x0 + circle.x1 - line.x0 - line.x1) < 2 * kOffMiddle &&
             std::fabs(circle.y0 + circle.y1 - line.y0 - line.y1) < 2 * kOffMiddle;
    });
  };
  std::erase_if(lines.lying, [&](const GOMarkLine& line) {
    return meetsTarget({line.from, line.at, line.to, line.at});
  });
  std::erase_if(lines.upright, [&](const GOMarkLine& line) {
    return meetsTarget({line.at, line.from, line.at, line.to});
  });
}

// Marks stand alone, while the lines of a calendar or a crossword may be drawn cell by cell: one ends where the next,
// as long as it, begins. Word processors draw the crossings between them by themselves, while the lines of web pages
// run over each other there. None are in the colors of marks.
void DropTables(std::vector<GOMarkLine>& lines, const GOMarkDetectionSettings& colors) {
  constexpr double kWidestCrossing = kCropMarkLimits.maxWidth;
  GOMarkDetectionSettings ofMarks = colors;
  ofMarks.black = false;
  std::vector<bool> goesOn(lines.size());
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const GOMarkLine& line = lines[i];
    for (std::size_t next = i + 1; next < lines.size() && GOIsSameMeasure(lines[next].at, line.at) &&
                                   lines[next].from <= line.to + kWidestCrossing;
         ++next) {
      if (lines[next].from < line.to - kWidestCrossing) continue;
      if (GOIsSameMeasure(lines[next].GetLength(), line.GetLength())) goesOn[i] = goesOn[next] = true;
    }
  }
  std::size_t place = 0;
  std::erase_if(lines, [&](const GOMarkLine& line) { return goesOn[place++] && !ofMarks.IsMarkColor(line.color); });
}

GOColorSpaceResource::ColorSpaceType FamilyOfMark(const GOMarkLine& line) {
  return line.color.GetColorSpace()->GetFamily();
}

// The lines at the two ends of an edge of a page.
struct EdgeMarks {
  const GOMarkLine *low, *high;
};

GOCropMarksSupport::Frame ToFrame(const EdgeMarks& below, const EdgeMarks& above, const EdgeMarks& left,
                                  const EdgeMarks& right) {
  GOCropMarksSupport::Frame frame{{left.low->at, below.low->at, right.low->at, above.low->at}, {}};
  for (const EdgeMarks* edge : {&below, &above, &left, &right}) {
    frame.marks.push_back(edge->low->drawn);
    frame.marks.push_back(edge->high->drawn);
  }
  return frame;
}

bool AreAlike(const GOMarkLine& a, const GOMarkLine& b, double width) {
  return a.stroked == b.stroked && std::fabs(a.GetLength() - b.GetLength()) < width &&
         FamilyOfMark(a) == FamilyOfMark(b);
}

// All that are like these two and begin as far out, by their place.
std::vector<EdgeMarks> FindAlikeEdges(const std::vector<GOMarkLine>& lines, const EdgeMarks& like, double width) {
  std::vector<const GOMarkLine*> highs;
  for (const GOMarkLine& line : lines) {
    if (std::fabs(line.from - like.high->from) < width && AreAlike(line, *like.high, width)) highs.push_back(&line);
  }
  std::vector<EdgeMarks> edges;
  for (const GOMarkLine& line : lines) {
    if (std::fabs(line.to - like.low->to) >= width || !AreAlike(line, *like.low, width)) continue;
    const auto other = std::ranges::lower_bound(highs, line.at - width, {}, &GOMarkLine::at);
    if (other != highs.end() && (*other)->at < line.at + width) edges.push_back({&line, *other});
  }
  return edges;
}

// The trim marks that begin as far out as the bleed marks. Where the bleed is not as wide on all sides, the two lines
// at a corner of theirs have different gaps.
std::optional<GOCropMarksSupport::Frame> FindUnevenTrim(const GOMarkLines& lines, const FourCorners& bleed,
                                                        double width) {
  int inside = 0;
  // The next edge inwards, or that of the bleed itself where there is none.
  const auto find = [&](const std::vector<GOMarkLine>& all, const EdgeMarks& outer, double inwards) {
    EdgeMarks next = outer;
    double least = kMostBleed;
    for (const EdgeMarks& edge : FindAlikeEdges(all, outer, width)) {
      const double distance = (edge.low->at - outer.low->at) * inwards;
      if (distance < width || distance >= least) continue;
      next = edge;
      least = distance;
    }
    inside += next.low != outer.low;
    return next;
  };
  const EdgeMarks below = find(lines.lying, {bleed.first->lying, bleed.right->lying}, 1);
  const EdgeMarks above = find(lines.lying, {bleed.top->lying, bleed.last->lying}, -1);
  const EdgeMarks left = find(lines.upright, {bleed.first->upright, bleed.top->upright}, 1);
  const EdgeMarks right = find(lines.upright, {bleed.right->upright, bleed.last->upright}, -1);
  if (inside < 2) return {};  // a single line may be that of a fold
  return ToFrame(below, above, left, right);
}

// Trim marks without bleed marks that begin where such a bleed ends, as Scribus draws them.
std::optional<GOCropMarksSupport::Frame> FindLoneUnevenTrim(const GOMarkLines& lines, double deviation) {
  if (lines.lying.empty() || lines.upright.empty()) return {};
  const double width = deviation + kGOMarkTolerance;
  const auto find = [&](const std::vector<GOMarkLine>& all) {
    const EdgeMarks outermost{&*std::ranges::min_element(all, {}, &GOMarkLine::from),
                              &*std::ranges::max_element(all, {}, &GOMarkLine::to)};
    return FindAlikeEdges(all, outermost, width);
  };
  const std::vector<EdgeMarks> lying = find(lines.lying), upright = find(lines.upright);
  if (lying.empty() || upright.empty()) return {};
  // Few sheets are folded both ways, while the ticks around a chart divide both of its axes.
  constexpr std::size_t kUnfolded = 2;
  if (lying.size() > kUnfolded && upright.size() > kUnfolded) return {};
  const GOCropMarksSupport::Frame frame = ToFrame(lying.front(), lying.back(), upright.front(), upright.back());
  const EdgeMarks &sides = lying.front(), &ends = upright.front();
  const auto begins = [&](double gap) { return gap > -width && gap < 10 * deviation + kMostBleed; };
  const bool isFrame = GOVBoxTests::HasArea(frame.rect) && AreAlike(*sides.low, *sides.high, width) &&
                       AreAlike(*sides.low, *ends.low, width) && AreAlike(*sides.low, *ends.high, width) &&
                       begins(frame.rect.x0 - sides.low->to) && begins(sides.high->from - frame.rect.x1) &&
                       begins(frame.rect.y0 - ends.low->to) && begins(ends.high->from - frame.rect.y1);
  if (!isFrame) return {};
  return frame;
}

bool LiesInside(const GRect& inner, const GRect& outer) {
  return inner.x0 >= outer.x0 && inner.x1 <= outer.x1 && inner.y0 >= outer.y0 && inner.y1 <= outer.y1;
}

}  // namespace

GOCropMarksSupport::Result GOCropMarksSupport::Find(GOPage& page) const {
  Result result{FindShown(page)};
  for (Frame& frame : result.frames) frame.rect.Transform(page.GetDefaultMatrix().GetInverse());
  return result;
}

std::vector<GOCropMarksSupport::Frame> GOCropMarksSupport::FindShown(GOPage& page) const {
  GTable<GOCollectedPath> paths;
  GOVCollectPaths collector(paths);
  page.Accept(collector);
  GOMarkLines lines = GOFindMarkLines(paths, colors, kCropMarkLimits);
  DropTargets(lines);
  if (colors.black) {
    DropTables(lines.lying, colors);
    DropTables(lines.upright, colors);
  }
  const GRect media = page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace);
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

  GOMarkLines dashed;
  const auto takeDashed = [](std::vector<GOMarkLine>& from, std::vector<GOMarkLine>& to) {
    const auto rest =
        std::stable_partition(from.begin(), from.end(), [](const GOMarkLine& line) { return !line.dashed; });
    to.assign(rest, from.end());
    from.erase(rest, from.end());
  };
  takeDashed(lines.lying, dashed.lying);
  takeDashed(lines.upright, dashed.upright);
  std::vector<Frame> frames = FindFrames(lines);
  if (frames.size() != 1) return frames;
  // The bleed marks of Scribus are dashed. Alone they would pass for trim marks.
  const std::vector<Frame> bleed = FindFrames(dashed);
  if (bleed.size() == 1 && LiesInside(frames[0].rect, bleed[0].rect)) frames.insert(frames.begin(), bleed[0]);
  return frames;
}

std::vector<GOCropMarksSupport::Frame> GOCropMarksSupport::FindFrames(const GOMarkLines& lines) const {
  const FrameFinder finder(lines, deviation);
  const std::optional<FourCorners> outer = finder.FindLargest(nullptr, [](const FourCorners&) { return true; });
  if (!outer) {
    const std::optional<Frame> trim = FindLoneUnevenTrim(lines, deviation);
    return trim ? std::vector{*trim} : std::vector<Frame>{};
  }
  const auto sharesLine = [&](const FourCorners& inner) {
    for (const auto corner : {&FourCorners::first, &FourCorners::right, &FourCorners::top, &FourCorners::last}) {
      if ((inner.*corner)->lying == ((*outer).*corner)->lying ||
          (inner.*corner)->upright == ((*outer).*corner)->upright)
        return true;
    }
    return false;
  };
  const std::optional<FourCorners> inner = finder.FindLargest(&*outer, [&](const FourCorners& frame) {
    return !frame.first->crossed && LiesInside(frame.GetRect(), outer->GetRect()) && !sharesLine(frame) &&
           FamilyOfMark(*frame.last->upright) == FamilyOfMark(*outer->last->upright);
  });
  if (inner) return {outer->ToFrame(), inner->ToFrame()};
  if (outer->first->crossed) return {};
  if (const auto trim = FindUnevenTrim(lines, *outer, deviation + kGOMarkTolerance)) return {outer->ToFrame(), *trim};
  return {outer->ToFrame()};
}

bool GOCropMarksSupport::IsSameBox(const GRect& a, const GRect& b) {
  return GOVBoxTests::AreEqual(a, b, kGOMarkTolerance);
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

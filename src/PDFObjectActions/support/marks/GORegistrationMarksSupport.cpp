/*
 * Finds registration marks around the trim box by looking for crosses of a lying and an upright
 * line that recur in matching places and paint on opposite sides of the page. GOFindMarkLines
 * supplies the lines, FindCrosses files the crosses by search area, and the boxes of sets that
 * agree are appended to the caller's list. FindSets serves two of the finders and wants a cross
 * near the middle of each side; it groups alike crosses first to keep the nested loops short. The
 * third finder wants eight crosses, two at each corner. Crosses point into the line lists, which
 * therefore have to stay unchanged while they are in use.
 */
#include "PDFObjectActions/support/marks/GORegistrationMarksSupport.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <span>
#include <unordered_map>

namespace {

constexpr double kWidestBar = 1;

// Crosses that share one line, and whose other lines are alike in all but their place along it. Where lines lie close,
// there are many more crosses than lines.
template <class Mark>
struct AlikeCrosses {
  Mark sample;
  std::vector<GRect> boxes;
  // Set once the boxes are reported, so that a group in several sets isn't reported again.
  bool isFound = false;
};

template <class Mark>
std::vector<AlikeCrosses<Mark>> GroupCrosses(const std::vector<Mark>& crosses, const GOMarkLine* Mark::*shared,
                                             const GOMarkLine* Mark::*other) {
  // Much tighter than the mark tolerance, because the sample answers for its whole group: with a
  // loose limit, a member could differ noticeably from what was tested.
  constexpr double kRounding = 1e-6;
  std::vector<AlikeCrosses<Mark>> groups;
  std::unordered_map<const GOMarkLine*, std::vector<std::size_t>> byLine;
  for (const Mark& cross : crosses) {
    const GOMarkLine& line = *(cross.*other);
    // The address of a line can be the key because copies of a line have been merged into one.
    // Indexes are kept rather than pointers, as the groups may move when their vector grows.
    std::vector<std::size_t>& known = byLine[cross.*shared];
    const auto group = std::ranges::find_if(known, [&](std::size_t i) {
      const GOMarkLine& sample = *(groups[i].sample.*other);
      return GOIsSameMeasure(sample.GetLength(), line.GetLength(), kRounding) && sample.stroked == line.stroked &&
             sample.filled == line.filled && sample.color.Equals(line.color);
    });
    if (group == known.end()) {
      known.push_back(groups.size());
      groups.push_back({cross, {cross.GetBox()}});
    } else {
      groups[*group].boxes.push_back(cross.GetBox());
    }
  }
  return groups;
}

template <class Mark>
using Coordinate = double (Mark::*)() const;

template <class Mark>
void SortGroups(std::vector<AlikeCrosses<Mark>>& groups, Coordinate<Mark> coordinate) {
  std::ranges::stable_sort(groups, {}, [=](const auto& group) { return (group.sample.*coordinate)(); });
}

// Of groups that are sorted by the coordinate, those that lie about there; it is for the caller to test them.
template <class Mark>
auto GetNear(std::vector<AlikeCrosses<Mark>>& groups, Coordinate<Mark> coordinate, double place, double tolerance) {
  const auto getPlace = [=](const auto& group) { return (group.sample.*coordinate)(); };
  // Searches twice the tolerance to either side, so that rounding at the edge loses nothing the
  // exact test would accept. The groups must be sorted by the same coordinate. The span refers to
  // the groups themselves, so isFound can be set through it.
  return std::span(std::ranges::lower_bound(groups, place - 2 * tolerance, {}, getPlace),
                   std::ranges::upper_bound(groups, place + 2 * tolerance, {}, getPlace));
}

}  // namespace

// Pairs lying lines with the uprights that pass through them. Both ends of both lines must lie in
// some area, though not necessarily the same one. The left end of the lying line alone decides
// where the cross is filed, which may be under several areas if they overlap.
std::vector<std::vector<GORegistrationMarksSupport::Mark>> GORegistrationMarksSupport::FindCrosses(
    const GOMarkLines& lines, const std::vector<GRect>& areas, bool centred) {
  const auto isInSome = [&](const GPoint& point) {
    return std::ranges::any_of(areas, [&](const GRect& area) { return area.Contains(point); });
  };
  std::vector<std::vector<Mark>> crosses(areas.size());
  for (const GOMarkLine& lying : lines.lying) {
    const GPoint left{lying.from, lying.at};
    if (!isInSome(left) || !isInSome({lying.to, lying.at})) continue;
    for (auto upright = std::ranges::upper_bound(lines.upright, lying.from, {}, &GOMarkLine::at);
         upright != lines.upright.end() && upright->at < lying.to; ++upright) {
      // The comparisons are strict: lines that only touch, as in an L or a T, are no cross.
      if (!(upright->from < lying.at && lying.at < upright->to)) continue;
      // A lying line from 10 to 28 has its middle at 19, so an upright at 19.04 passes and one at
      // 19.1 doesn't.
      if (centred &&
          !(GOIsSameMeasure(upright->at, lying.GetMiddle()) && GOIsSameMeasure(lying.at, upright->GetMiddle())))
        continue;
      if (!isInSome({upright->at, upright->from}) || !isInSome({upright->at, upright->to})) continue;
      for (std::size_t i = 0; i < areas.size(); ++i) {
        if (areas[i].Contains(left)) crosses[i].push_back({&lying, &*upright});
      }
    }
  }
  return crosses;
}

bool GORegistrationMarksSupport::HaveMatchingPaint(const Mark& a, const Mark& b, bool stroked) {
  for (const GOMarkLine* line : {a.lying, a.upright, b.lying, b.upright}) {
    // Wants pure strokes or pure fills: a line that is both fails whichever is asked for.
    if (line->stroked != stroked || line->filled == stroked) return false;
  }
  return a.lying->color.Equals(b.upright->color) && a.upright->color.Equals(b.lying->color);
}

void GOCenterRegistrationMarksSupport::FindSets(const GTable<GOCollectedPath>& paths,
                                                const GOMarkDetectionSettings& colors, const GRect& trim,
                                                const GRect& media, const Style& style, std::vector<GRect>& marks) {
  constexpr double kInside = 5, kBeyond = 30, kOffMiddle = 2;
  const double x = (trim.x0 + trim.x1) / 2, y = (trim.y0 + trim.y1) / 2;
  enum { kTop, kLeft, kBottom, kRight };
  // These follow the order of the enum. Each strip starts 5 points inside the trim and ends 30
  // beyond the media box. With a trim from x 0 to 600 and a reach of 60, the top one runs from x
  // 240 to 360.
  const std::vector<GRect> areas = {{x - style.reach, trim.y1 - kInside, x + style.reach, media.y1 + kBeyond},
                                    {media.x0 - kBeyond, y - style.reach, trim.x0 + kInside, y + style.reach},
                                    {x - style.reach, media.y0 - kBeyond, x + style.reach, trim.y0 + kInside},
                                    {trim.x1 - kInside, y - style.reach, media.x1 + kBeyond, y + style.reach}};
  const GOMarkLineLimits limits{.minLength = 8,
                                .maxLength = style.maxLength,
                                .minWidth = 0.1,
                                .maxWidth = 2,
                                .minBar = 0,
                                .maxBar = kWidestBar,
                                .corners = false};
  const GOMarkLines lines = GOFindMarkLines(paths, colors, limits);
  const auto crosses = FindCrosses(lines, areas, style.centred);
  const auto isSame = [&](double a, double b) { return GOIsSameMeasure(a, b, style.tolerance); };
  const auto agree = [&](const Mark& a, const Mark& b, bool turned) {
    // A turned comparison is for crosses a quarter turn apart: the lying line of the top one is
    // measured against the upright of the left one.
    const GOMarkLine &lying = turned ? *b.upright : *b.lying, &upright = turned ? *b.lying : *b.upright;
    return isSame(a.lying->GetLength(), lying.GetLength()) && isSame(a.upright->GetLength(), upright.GetLength()) &&
           HaveMatchingPaint(a, b, style.stroked);
  };
  using Group = AlikeCrosses<Mark>;
  const auto use = [&](Group& group) {
    if (!group.isFound) marks.insert(marks.end(), group.boxes.begin(), group.boxes.end());
    group.isFound = true;
  };
  const auto isRow = [&](const Group& left, const Group& right) {
    return isSame(left.sample.GetY(), right.sample.GetY()) && agree(left.sample, right.sample, false);
  };
  // Top and bottom crosses are compared by the place and ends of their uprights, left and right
  // ones by the height of their lying lines. Grouping by just that line lets the test of a sample
  // hold for its group.
  std::vector<Group> tops = GroupCrosses(crosses[kTop], &Mark::upright, &Mark::lying);
  std::vector<Group> bottoms = GroupCrosses(crosses[kBottom], &Mark::upright, &Mark::lying);
  std::vector<Group> lefts = GroupCrosses(crosses[kLeft], &Mark::lying, &Mark::upright);
  std::vector<Group> rights = GroupCrosses(crosses[kRight], &Mark::lying, &Mark::upright);
  SortGroups(bottoms, &Mark::GetX);
  SortGroups(lefts, &Mark::GetY);
  SortGroups(rights, &Mark::GetY);
  const auto getRights = [&](const Group& left) {
    return GetNear(rights, &Mark::GetY, left.sample.GetY(), style.tolerance);
  };
  // Left groups without a partner on the right can't complete a set, so they go before the nested
  // loops. Erasing keeps the order that GetNear needs.
  std::erase_if(lefts, [&](const Group& left) {
    return std::ranges::none_of(getRights(left), [&](const Group& right) { return isRow(left, right); });
  });
  for (Group& top : tops) {
    for (Group& bottom : GetNear(bottoms, &Mark::GetX, top.sample.GetX(), style.tolerance)) {
      if (lefts.empty() || !isSame(top.sample.GetX(), bottom.sample.GetX()) || !agree(top.sample, bottom.sample, false))
        continue;
      // The side crosses belong halfway between the upper end of the bottom upright and the lower
      // end of the top one. With these at 20 and 820, half is 400, and a left cross has to lie
      // within 2 of y 420.
      const double low = bottom.sample.upright->to, half = std::fabs(top.sample.upright->from - low) / 2;
      for (Group& left : GetNear(lefts, &Mark::GetY, low + half, kOffMiddle)) {
        if (left.isFound && top.isFound && bottom.isFound) continue;
        if (!GOIsSameMeasure(half, left.sample.GetY() - low, kOffMiddle) || !agree(top.sample, left.sample, true))
          continue;
        for (Group* group : {&top, &bottom}) use(*group);
        // Which right groups go with a left one doesn't depend on top or bottom, so they were
        // reported along with it the first time.
        if (left.isFound) continue;
        use(left);
        for (Group& right : getRights(left)) {
          if (isRow(left, right)) use(right);
        }
      }
    }
  }
}

void GOCenterRegistrationMarksSupport::FindMarks(const GTable<GOCollectedPath>& paths,
                                                 const GOMarkDetectionSettings& colors, const GRect& trimBox,
                                                 const GRect& mediaBox, std::vector<GRect>& marks) const {
  constexpr double kReach = 60;
  FindSets(paths, colors, trimBox, mediaBox,
           {.reach = kReach, .maxLength = kReach, .tolerance = kGOMarkTolerance, .centred = true, .stroked = true},
           marks);
}

void GOTomboRegistrationMarksSupport::FindMarks(const GTable<GOCollectedPath>& paths,
                                                const GOMarkDetectionSettings& colors, const GRect& trimBox,
                                                const GRect& mediaBox, std::vector<GRect>& marks) const {
  constexpr double kReach = 90, kTolerance = 0.1;
  // Two passes are needed, since a set has to be filled throughout or stroked throughout.
  for (const bool stroked : {false, true}) {
    FindSets(paths, colors, trimBox, mediaBox,
             {.reach = kReach, .maxLength = kReach, .tolerance = kTolerance, .centred = false, .stroked = stroked},
             marks);
  }
}

void GOIllustratorRegistrationMarksSupport::FindMarks(const GTable<GOCollectedPath>& paths,
                                                      const GOMarkDetectionSettings& colors, const GRect& trim,
                                                      const GRect& media, std::vector<GRect>& marks) const {
  constexpr double kReach = 28, kBeyond = 10, kAround = 2;
  constexpr GOMarkLineLimits kLimits{.minLength = 17,
                                     .maxLength = 19,
                                     .minWidth = 0.2,
                                     .maxWidth = 0.5,
                                     .minBar = 0,
                                     .maxBar = kWidestBar,
                                     .corners = false};
  enum { kTopLeft, kTopRight, kLeftTop, kLeftBottom, kBottomLeft, kBottomRight, kRightTop, kRightBottom };
  // There are two areas at each corner, in the order of the enum: one beyond the top or bottom
  // edge and one beyond the left or right edge. They begin at the trim edge and reach 28 along it.
  const std::vector<GRect> areas = {{trim.x0, trim.y1, trim.x0 + kReach, media.y1 + kBeyond},
                                    {trim.x1 - kReach, trim.y1, trim.x1, media.y1 + kBeyond},
                                    {media.x0 - kBeyond, trim.y1 - kReach, trim.x0, trim.y1},
                                    {media.x0 - kBeyond, trim.y0, trim.x0, trim.y0 + kReach},
                                    {trim.x0, media.y0 - kBeyond, trim.x0 + kReach, trim.y0},
                                    {trim.x1 - kReach, media.y0 - kBeyond, trim.x1, trim.y0},
                                    {trim.x1, trim.y1 - kReach, media.x1 + kBeyond, trim.y1},
                                    {trim.x1, trim.y0, media.x1 + kBeyond, trim.y0 + kReach}};
  const GOMarkLines lines = GOFindMarkLines(paths, colors, kLimits);
  const auto crosses = FindCrosses(lines, areas, true);
  const auto agree = [](const Mark& a, const Mark& b) {
    return GOIsSameMeasure(a.lying->GetLength(), b.lying->GetLength()) &&
           GOIsSameMeasure(a.upright->GetLength(), b.upright->GetLength()) && HaveMatchingPaint(a, b, true);
  };
  const auto inRow = [&](const Mark& a, const Mark& b) { return GOIsSameMeasure(a.GetY(), b.GetY()) && agree(a, b); };
  const auto inColumn = [&](const Mark& a, const Mark& b) {
    return GOIsSameMeasure(a.GetX(), b.GetX()) && agree(a, b);
  };
  // Two rows of two, or two columns of two, whose ends lie above each other or beside each other.
  using Four = std::array<const Mark*, 4>;
  // Takes one cross from each of four areas and drops a partial choice as soon as a pair
  // disagrees. The first must agree with the second along one axis and with the third along the
  // other, and the fourth with both of these. A cross can end up in several fours.
  const auto findFours = [&](int a, int b, int c, int d, const auto& alongFirst, const auto& acrossFirst) {
    std::vector<Four> fours;
    for (const Mark& first : crosses[a]) {
      for (const Mark& second : crosses[b]) {
        if (!alongFirst(first, second)) continue;
        for (const Mark& third : crosses[c]) {
          if (!acrossFirst(first, third)) continue;
          for (const Mark& fourth : crosses[d]) {
            if (alongFirst(third, fourth) && acrossFirst(second, fourth))
              fours.push_back({&first, &second, &third, &fourth});
          }
        }
      }
    }
    return fours;
  };
  const std::vector<Four> ends = findFours(kTopLeft, kTopRight, kBottomLeft, kBottomRight, inRow, inColumn);
  std::vector<Four> sides = findFours(kLeftTop, kLeftBottom, kRightTop, kRightBottom, inColumn, inRow);
  // The marks of both lie equally far from each other in opposite corners. Each counts once, in however many sets.
  const auto getSum = [](const Mark& a, const Mark& b) { return a.GetY() + b.GetY(); };
  // Equal vertical distances in opposite corners amount to equal sums. With topLeft at 830,
  // leftTop at 800, rightBottom at 40 and bottomRight at 10, both distances are 30 and both sums
  // 840. A sum needs only one of the two sets, so the sides can be sorted by it and searched
  // instead of being tried one by one.
  const auto getHeight = [&](const Four& side) { return getSum(*side[0], *side[3]); };
  std::ranges::stable_sort(sides, {}, getHeight);
  std::set<std::pair<const Mark*, const Mark*>> found;
  // The pair is the key, so a pair shared by several sets adds its three boxes once. With a side
  // mark lying from x 5 to 23 and an end mark upright from y 820 to 838, the third box is x 3 to
  // 25 and y 818 to 840.
  const auto use = [&](const Mark* side, const Mark* end) {
    if (!found.emplace(side, end).second) return;
    marks.push_back(side->GetBox());
    marks.push_back(end->GetBox());
    // What lies in a corner between its two marks belongs to them.
    marks.push_back({side->lying->from - kAround, end->upright->from - kAround, side->lying->to + kAround,
                     end->upright->to + kAround});
  };
  for (const auto& [topLeft, topRight, bottomLeft, bottomRight] : ends) {
    const double height = getSum(*topLeft, *bottomRight);
    for (auto side = std::ranges::lower_bound(sides, height - kGOMarkTolerance, {}, getHeight);
         side != sides.end() && getHeight(*side) <= height + kGOMarkTolerance; ++side) {
      const auto& [leftTop, leftBottom, rightTop, rightBottom] = *side;
      // The sums have settled the vertical distance; this settles the horizontal one.
      if (!GOIsSameMeasure(topLeft->GetX() - leftTop->GetX(), rightBottom->GetX() - bottomRight->GetX())) continue;
      use(leftTop, topLeft);
      use(rightTop, topRight);
      use(leftBottom, bottomLeft);
      use(rightBottom, bottomRight);
    }
  }
}

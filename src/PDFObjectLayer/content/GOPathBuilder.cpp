/*
 * Collects the segments of a path in one buffer and notes for each sub-path the offset where it
 * begins, so that CreateBlock can leave out whole sub-paths. Lines and curves pass through
 * BeginSegment before they are stored; it opens a sub-path when there is none to continue and
 * updates the flags of the last one. Clear keeps start_ and closed_, so a line after a path that
 * ended closed begins at that path's start.
 */
#include "PDFObjectLayer/content/GOPathBuilder.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectLayer/elements/GOPathFlattener.h"

void GOPathBuilder::BeginSubPath(const GPoint& start, bool loneMove, bool degenerate) {
  subPaths_.push_back({segments_.GetBuffer().GetLength(), loneMove, degenerate});
  start_ = start;
}

void GOPathBuilder::MoveTo(const GPoint& point) {
  BeginSubPath(point, true, true);
  segments_.MoveTo(point);
  hasStart_ = true;
  closed_ = false;
}

void GOPathBuilder::Rectangle(const GPoint& origin, const GPoint& size) {
  const GPoint corner{origin.x + size.x, origin.y + size.y};
  // Without the finite tests an infinite origin would equal its corner whatever the size.
  BeginSubPath(origin, false, corner == origin && std::isfinite(corner.x) && std::isfinite(corner.y));
  segments_.AppendRect(origin, size);
  closed_ = true;
}

void GOPathBuilder::BeginSegment(std::initializer_list<GPoint> points) {
  if (closed_) MoveTo(start_);
  if (subPaths_.empty()) {
    // No move came before: hasStart_ is false until the next MoveTo, so the test below is skipped
    // and the sub-path stays degenerate whatever follows.
    BeginSubPath(*points.begin(), false, true);
    hasStart_ = false;
  }
  SubPath& subPath = subPaths_.back();
  subPath.loneMove = false;
  if (subPath.degenerate && hasStart_) {
    // From a start at (0, 0) a line to (0, 0) keeps the flag, one to (4, 0) clears it, and a line
    // back does not set it again.
    subPath.degenerate =
        std::ranges::all_of(points, [&](const GPoint& point) { return GOPointsCoincide(point, start_); });
  }
}

void GOPathBuilder::LineTo(const GPoint& end) {
  BeginSegment({end});
  segments_.LineTo(end);
}

void GOPathBuilder::CurveTo(const GPoint& control1, const GPoint& control2, const GPoint& end) {
  BeginSegment({control1, control2, end});
  segments_.CurveTo(control1, control2, end);
}

void GOPathBuilder::CurveToV(const GPoint& control2, const GPoint& end) {
  BeginSegment({control2, end});
  segments_.CurveToV(control2, end);
}

void GOPathBuilder::CurveToY(const GPoint& control1, const GPoint& end) {
  BeginSegment({control1, end});
  segments_.CurveToY(control1, end);
}

void GOPathBuilder::Close() {
  if (closed_ || subPaths_.empty()) return;
  // A move with a close is no lone move, so kDropTrailingMoves keeps it.
  subPaths_.back().loneMove = false;
  segments_.ClosePath();
  closed_ = true;
}

GOSubPathBlock GOPathBuilder::CreateBlock(Cleanup cleanup) const {
  std::size_t end = subPaths_.size();
  while (cleanup == kDropTrailingMoves && end > 1 && subPaths_[end - 1].loneMove) --end;
  const auto isDropped = [&](const SubPath& subPath) { return cleanup == kDropDegenerate && subPath.degenerate; };
  if (end == subPaths_.size() && std::ranges::none_of(subPaths_, isDropped))
    return {segments_, static_cast<std::int32_t>(end)};

  GOSubPathBlock block;
  for (std::size_t i = 0; i < end; ++i) {
    if (isDropped(subPaths_[i])) continue;
    ++block.count;
    // The next offset is the limit even when that sub-path is dropped, so none of its segments
    // slip in.
    const std::int32_t limit = i + 1 < subPaths_.size() ? subPaths_[i + 1].offset : segments_.GetBuffer().GetLength();
    for (GPathIterator segment(segments_.GetBuffer(), subPaths_[i].offset);
         segment.Next() && segment.GetOffset() < limit;) {
      block.segments.AppendSegment(segment);
    }
  }
  block.segments.Compact();
  return block;
}

void GOPathBuilder::Clear() {
  segments_.Clear();
  subPaths_.clear();
}

/*
 * Keeps a path as one string of bytes in which each record is an opcode followed by its points,
 * and builds, queries and transforms it. Append maintains two offsets with the bytes: last_ marks
 * the newest record and figure_ the one that began the current figure. Reading goes through
 * GPathIterator, which copies the points out because the single opcode bytes leave them unaligned.
 * A rectangle stays one record of origin and size until a method needs its corners.
 */
#include "BasicFrameworkCoreLayer/core/GPathData.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>

namespace {

// Append and the iterator both depend on these counts; a record written with another count would
// make the iterator lose its place.
constexpr std::int32_t kPointCounts[] = {0, 1, 2, 1, 3, 2, 2, 0};  // by opcode

// The far side of a rectangle that may be unbounded, where -infinity + infinity would be no number.
double FarSide(double origin, double size) { return std::isinf(size) ? size : origin + size; }

}  // namespace

void GPathData::Clear() {
  bytes_.Clear();
  last_ = figure_ = 0;
}

void GPathData::Append(GPathOpcode opcode, const GPoint* points, std::int32_t count) {
  last_ = bytes_.GetLength();
  // GetCurrentPoint goes back to this record once the figure is closed.
  if (opcode == GPathOpcode::kMoveTo || opcode == GPathOpcode::kRectangle) figure_ = last_;
  std::uint8_t record[1 + 3 * sizeof(GPoint)] = {static_cast<std::uint8_t>(opcode)};
  const std::size_t size = static_cast<std::size_t>(count) * sizeof(GPoint);
  if (size > 0) std::memcpy(record + 1, points, size);
  bytes_.Append(record, static_cast<std::int32_t>(1 + size));
}

void GPathData::CurveTo(const GPoint& control1, const GPoint& control2, const GPoint& end) {
  const GPoint points[] = {control1, control2, end};
  Append(GPathOpcode::kCurveTo, points, 3);
}

void GPathData::CurveToV(const GPoint& control2, const GPoint& end) {
  const GPoint points[] = {control2, end};
  Append(GPathOpcode::kCurveToV, points, 2);
}

void GPathData::CurveToY(const GPoint& control1, const GPoint& end) {
  const GPoint points[] = {control1, end};
  Append(GPathOpcode::kCurveToY, points, 2);
}

void GPathData::AppendRect(const GPoint& origin, const GPoint& size) {
  const GPoint points[] = {origin, size};
  Append(GPathOpcode::kRectangle, points, 2);
}

// An unbounded box gets an infinite size instead of a difference of its sides, and FarSide turns
// that back into an infinite far side.
void GPathData::AppendRectFromBox(const GRect& box) {
  constexpr double kInfinity = std::numeric_limits<double>::infinity();
  AppendRect({box.x0, box.y0},
             box.IsUnbounded() ? GPoint{kInfinity, kInfinity} : GPoint{box.x1 - box.x0, box.y1 - box.y0});
}

void GPathData::AppendSegment(const GPathIterator& segment) {
  Append(segment.GetOpcode(), segment.GetPoints(), kPointCounts[static_cast<int>(segment.GetOpcode())]);
}

void GPathData::ResetMoveTo(const GPoint& point) {
  Clear();
  MoveTo(point);
}

void GPathData::SetRect(const GPoint& origin, const GPoint& size) {
  Clear();
  AppendRect(origin, size);
}

void GPathData::SetRectFromBox(const GRect& box) {
  Clear();
  AppendRectFromBox(box);
}

// Counts what GetPoint can number: four corners for a rectangle, nothing for a closing and only
// the end point for a curve.
std::int32_t GPathData::CountPoints() const {
  std::int32_t count = 0;
  for (GPathIterator i(*this); i.Next();) {
    if (i.GetOpcode() == GPathOpcode::kRectangle) {
      count += 4;
    } else if (i.GetOpcode() != GPathOpcode::kClosePath) {
      ++count;
    }
  }
  return count;
}

// Presents a rectangle as a move and three lines. In a rectangle followed by a line, index 4 loses
// 4 at the rectangle and finds the line's end with 0. An index past the end gives kNone and leaves
// out as it was.
GPathOpcode GPathData::GetPoint(std::int32_t index, GPoint& out) const {
  if (index < 0) return GPathOpcode::kNone;
  for (GPathIterator i(*this); i.Next();) {
    if (i.GetOpcode() == GPathOpcode::kClosePath) continue;
    if (i.GetOpcode() == GPathOpcode::kRectangle) {
      if (index < 4) {
        GPoint corners[4];
        i.GetRectPoints(corners);
        out = corners[index];
        return index == 0 ? GPathOpcode::kMoveTo : GPathOpcode::kLineTo;
      }
      index -= 4;
    } else if (index-- == 0) {
      out = i.GetEndPoint();
      return i.GetOpcode();
    }
  }
  return GPathOpcode::kNone;
}

GPoint GPathData::GetFirstPoint() const {
  GPathIterator i(*this);
  i.Next();
  return i.GetPoints()[0];
}

GPathOpcode GPathData::GetLastOpcode() const {
  // The test for empty bytes is needed because last_ is 0 then too.
  return bytes_.IsEmpty() ? GPathOpcode::kNone : static_cast<GPathOpcode>(bytes_[last_]);
}

GPoint GPathData::GetCurrentPoint() const {
  // After a closing the current point is the start of the figure. For a rectangle it is the
  // origin.
  GPathIterator i(bytes_, GetLastOpcode() == GPathOpcode::kClosePath ? figure_ : last_);
  i.Next();
  return i.GetEndPoint();
}

bool GPathData::IsClosed() const {
  return GetLastOpcode() == GPathOpcode::kClosePath || GetLastOpcode() == GPathOpcode::kRectangle;
}

// In one walk: a content stream may close a figure thousands of times.
void GPathData::RemoveClosings() {
  std::int32_t end = bytes_.GetLength();
  last_ = figure_ = 0;
  for (GPathIterator i(*this); i.Next();) {
    if (i.GetOpcode() == GPathOpcode::kClosePath) {
      // The minimum holds on to the first closing of a run, so one cut removes the whole run.
      end = std::min(end, i.GetOffset());
      continue;
    }
    // Another record follows, so the closings before it stay; only those at the very end are cut.
    end = bytes_.GetLength();
    last_ = i.GetOffset();
    if (i.GetOpcode() == GPathOpcode::kMoveTo || i.GetOpcode() == GPathOpcode::kRectangle) figure_ = last_;
  }
  bytes_.SetLength(end);
}

// Leaves the last figure without a closing, so that it can be continued. A rectangle is rewritten
// as a move and three lines, even where closings followed it.
void GPathData::OpenLastFigure() {
  if (GetLastOpcode() == GPathOpcode::kClosePath) RemoveClosings();
  if (GetLastOpcode() != GPathOpcode::kRectangle) return;
  GPathIterator rectangle(bytes_, last_);
  rectangle.Next();
  GPoint corners[4];
  rectangle.GetRectPoints(corners);
  // The corners have been read by now, as this cuts off the rectangle's record; the move takes its
  // place.
  bytes_.SetLength(last_);
  MoveTo(corners[0]);
  for (int i = 1; i < 4; ++i) LineTo(corners[i]);
}

void GPathData::Transform(const GMatrix& matrix) {
  GPathData result;
  result.bytes_.Reserve(bytes_.GetLength());
  for (GPathIterator i(*this); i.Next();) {
    // A matrix may rotate or skew the rectangle, which origin and size cannot express, so it
    // becomes four corners and a closing.
    if (i.GetOpcode() == GPathOpcode::kRectangle) {
      const auto transform =
          i.GetRectCorners().IsUnbounded() ? GMatrix::TransformPointExtended : GMatrix::TransformPoint;
      GPoint corners[4];
      i.GetRectPoints(corners);
      for (GPoint& corner : corners) transform(corner, matrix);
      result.MoveTo(corners[0]);
      for (int k = 1; k < 4; ++k) result.LineTo(corners[k]);
      result.ClosePath();
    } else {
      const std::int32_t count = kPointCounts[static_cast<int>(i.GetOpcode())];
      GPoint points[3];
      for (int k = 0; k < count; ++k) points[k] = GPoint(i.GetPoints()[k]).Transform(matrix);
      result.Append(i.GetOpcode(), points, count);
    }
  }
  *this = std::move(result);
}

void GPathData::Compact() {
  if (bytes_.GetCapacity() > bytes_.GetLength()) bytes_ = GBuffer(bytes_.View());
}

// Steps to the next record and is false at the end. An unknown code is passed over as a single
// byte: the result is true with kNone as opcode, and the walk goes on behind it.
bool GPathIterator::Next() {
  opcode_ = GPathOpcode::kNone;
  if (at_ == end_) return false;
  offset_ = static_cast<std::int32_t>(at_ - start_);
  const std::uint8_t code = *at_++;
  if (code < 1 || code > 7) return true;
  const std::size_t size = static_cast<std::size_t>(kPointCounts[code]) * sizeof(GPoint);
  // A record whose points are cut short ends the walk before anything is copied.
  if (static_cast<std::size_t>(end_ - at_) < size) {
    at_ = end_;
    return false;
  }
  if (size > 0) std::memcpy(points_, at_, size);
  at_ += size;
  opcode_ = static_cast<GPathOpcode>(code);
  return true;
}

const GPoint& GPathIterator::GetEndPoint() const {
  // A rectangle's second point is its size and not a position, so only the origin counts.
  const std::int32_t count = opcode_ == GPathOpcode::kRectangle ? 1 : kPointCounts[static_cast<int>(opcode_)];
  return points_[count > 1 ? count - 1 : 0];
}

// Meant for records with three points: after a shorter one the remaining places still hold values
// from earlier records.
void GPathIterator::GetCurvePoints(GPoint (&out)[3]) const { std::copy(points_, points_ + 3, out); }

void GPathIterator::GetTwoPoints(GPoint (&out)[2]) const { std::copy(points_, points_ + 2, out); }

// Negative sizes are kept as they are: origin (10, 20) with size (30, -5) gives the far corner
// (40, 15).
GRect GPathIterator::GetRectCorners() const {
  const GPoint &origin = points_[0], &size = points_[1];
  return {origin.x, origin.y, FarSide(origin.x, size.x), FarSide(origin.y, size.y)};
}

void GPathIterator::GetRectPoints(GPoint (&out)[4]) const {
  GQuad quad;
  GQuad::FromRect(quad, GetRectCorners());
  std::copy(quad.corners, quad.corners + 4, out);
}

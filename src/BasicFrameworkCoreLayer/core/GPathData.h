#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

// Operators of a path segment, named as in PDF.
enum class GPathOpcode : std::uint8_t {
  kNone = 0,
  kMoveTo,     // m: a point
  kRectangle,  // re: x, y, width, height; a closed figure of its own
  kLineTo,     // l: a point
  kCurveTo,    // c: two control points and the end
  kCurveToV,   // v: the second control point and the end; the first is the current point
  kCurveToY,   // y: the first control point and the end; the second is the end
  kClosePath,  // h
};

class GPathIterator;

// The segments of a path in one byte string: an opcode byte followed by the segment's coordinates as doubles, x first.
class GPathData {
 public:
  void Clear();
  bool IsEmpty() const { return bytes_.IsEmpty(); }

  void MoveTo(const GPoint& point) { Append(GPathOpcode::kMoveTo, &point, 1); }
  void LineTo(const GPoint& point) { Append(GPathOpcode::kLineTo, &point, 1); }
  void CurveTo(const GPoint& control1, const GPoint& control2, const GPoint& end);
  void CurveToV(const GPoint& control2, const GPoint& end);
  void CurveToY(const GPoint& control1, const GPoint& end);
  void AppendRect(const GPoint& origin, const GPoint& size);
  // Width and height become infinite when the box is unbounded on any side.
  void AppendRectFromBox(const GRect& box);
  void ClosePath() { Append(GPathOpcode::kClosePath, nullptr, 0); }
  // A copy of the segment that the iterator stands on.
  void AppendSegment(const GPathIterator& segment);
  // The same after Clear.
  void ResetMoveTo(const GPoint& point);
  void SetRect(const GPoint& origin, const GPoint& size);
  void SetRectFromBox(const GRect& box);

  // The ends of the segments and the corners of the rectangles.
  std::int32_t CountPoints() const;
  // The opcode that draws to that point (of a rectangle, move to and line to), or none beyond the last.
  GPathOpcode GetPoint(std::int32_t index, GPoint& out) const;
  GPoint GetFirstPoint() const;
  // Where the next segment starts.
  GPoint GetCurrentPoint() const;
  bool IsClosed() const;
  // Takes the closing away from the end: a rectangle becomes three lines.
  void OpenLastFigure();
  // Rectangles become closed polygons.
  void Transform(const GMatrix& matrix);
  // Gives spare storage back.
  void Compact();

  const GBuffer& GetBuffer() const { return bytes_; }
  bool operator==(const GPathData& other) const { return bytes_ == other.bytes_; }

 private:
  void Append(GPathOpcode opcode, const GPoint* points, std::int32_t count);
  void RemoveClosings();
  GPathOpcode GetLastOpcode() const;

  GBuffer bytes_;
  std::int32_t last_ = 0;    // where the last segment starts
  std::int32_t figure_ = 0;  // where the current figure starts
};

// Reads a path segment by segment; the path must stay unchanged meanwhile.
class GPathIterator {
 public:
  explicit GPathIterator(const GPathData& path) : GPathIterator(path.GetBuffer()) {}
  // Starts at the segment at `offset`.
  explicit GPathIterator(const GBuffer& bytes, std::int32_t offset = 0)
      : start_(bytes.begin()), at_(start_ + offset), end_(bytes.end()) {}

  // False at the end. An unknown opcode byte counts as a segment without an opcode.
  bool Next();
  GPathOpcode GetOpcode() const { return opcode_; }
  // The points as stored; the second one of a rectangle is its size.
  const GPoint* GetPoints() const { return points_; }
  // Where the segment ends: the last point of a curve, the origin of a rectangle.
  const GPoint& GetEndPoint() const;
  void GetCurvePoints(GPoint (&out)[3]) const;
  void GetTwoPoints(GPoint (&out)[2]) const;
  GRect GetRectCorners() const;
  // (x0, y0), (x1, y0), (x1, y1), (x0, y1)
  void GetRectPoints(GPoint (&out)[4]) const;
  // The place in the bytes where the segment starts.
  std::int32_t GetOffset() const { return offset_; }

 private:
  const std::uint8_t* start_;
  const std::uint8_t* at_;
  const std::uint8_t* end_;
  std::int32_t offset_ = 0;
  GPathOpcode opcode_ = GPathOpcode::kNone;
  GPoint points_[3];
};

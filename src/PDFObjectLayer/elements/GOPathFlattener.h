#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

// A cubic Bezier curve.
struct GOCubic {
  GPoint start, control1, control2, end;

  // The curve that the iterator stands on ("c", "v" or "y").
  static GOCubic FromSegment(const GPoint& current, const GPathIterator& segment);
  GPoint GetPoint(double t) const;
  // How many chords stay within the tolerance of the curve; at least 2.
  std::int32_t CurveSegmentCount(double tolerance) const;
  // From its start or its end into the curve's own course; zero for a point.
  GPoint GetStartDirection() const;
  GPoint GetEndDirection() const;
  // Appends the ends of that many chords.
  void FlattenCubic(std::int32_t count, std::vector<GPoint>& out) const;
  void SplitCubic(GOCubic& first, GOCubic& second) const;
  double CubicLength(double tolerance) const;
};

struct GOEdge {
  enum Kind : std::uint8_t {
    kLine,
    kFarLine,  // its box misses the area in question
    kCurve,    // kept whole; with an area in question, one that misses it
  };
  GPoint start, end;
  GPoint control1, control2;  // of a curve
  Kind kind = kLine;
  bool closed = false;          // on the first edge of a closed figure, and on all three of a rectangle
  bool continuesCurve = false;  // a chord after the first of its curve
  GPoint departure = {},
         arrival = {};  // the directions of the curve at the ends of its first and last chord; else zero
};

// The edges of one figure, dash or polygon. As an area it is closed from its last point to its first.
using GOEdgeList = GTable<GOEdge>;

// Boxes in which (0, 0) is a point like any other.
GRect GOBoxOf(const GPoint& a, const GPoint& b);
bool GOBoxesMeet(const GRect& a, const GRect& b);
// Within the process-wide tolerance.
bool GOPointsCoincide(const GPoint& a, const GPoint& b);

// Turns the figures of a path into edges, one figure after the other. Only curves near the area in question become
// chords, and figures far from it are passed over. The segments are borrowed.
class GOPathFlattener {
 public:
  // Everything counts as near, and curves stay whole.
  explicit GOPathFlattener(const GPathData& segments) : segment_(segments) {}
  GOPathFlattener(const GPathData& segments, const GRect& area, double tolerance)
      : segment_(segments), hasArea_(true), area_(area), tolerance_(tolerance) {}

  // Replaces the edges by those of the next figure that has any; false when none is left.
  bool NextFigure(GOEdgeList& edges);

 private:
  void ReadFigure(GOEdgeList& edges);
  void AddLine(const GPoint& end, GOEdgeList& edges);
  void AddRectangle(GOEdgeList& edges);
  void AddCurve(GOEdgeList& edges);
  void AddDot(const GPoint& end, GOEdgeList& edges);
  // Widens the figure's box; whether this part of it is near.
  bool Cover(const GRect& box);

  GPathIterator segment_;
  bool pending_ = false;  // the iterator stands on the first segment of the next figure
  bool hasArea_ = false;
  GRect area_;
  double tolerance_ = 0;

  bool hasCurrent_ = false;
  GPoint current_;
  GRect box_;
  std::vector<GPoint> chordEnds_;
};

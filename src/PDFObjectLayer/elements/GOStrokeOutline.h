#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "PDFObjectLayer/elements/GOPathFlattener.h"
#include "PDFObjectLayer/state/GOLineState.h"

// How a line is drawn, in the units of its segments. The dash is borrowed.
struct GOStrokeStyle {
  double width = 1;
  GOLineCap cap = kGOButtCap;
  GOLineJoin join = kGOMiterJoin;
  double miterLimit = 10;
  std::span<const double> dash = {};
  double phase = 0;

  static GOStrokeStyle Of(const GOLineState& state);
  // How far the stroke may lie from its path.
  double GetReach() const;
};

// Takes the convex polygons whose union is a stroke.
class GOPolygonSink {
 public:
  // True when it wants no more.
  virtual bool AddPolygon(std::span<const GPoint> corners) = 0;

 protected:
  ~GOPolygonSink() = default;
};

// Builds the stroked area of figures (ISO 32000-1, 8.4.3) from their lines, caps and joins, and hands it over piece by
// piece. Dashes far from the area in question are left out.
class GOStrokeOutline {
 public:
  GOStrokeOutline(const GOStrokeStyle& style, const GRect& area, double tolerance, GOPolygonSink& sink);

  // Uses the edges up. True when the sink wants no more.
  bool AddFigure(GOEdgeList& edges);

 private:
  // A place in the dash pattern.
  struct DashCursor {
    std::size_t index = 0;
    double left = 0;
    bool on = true;
  };
  // Where the line in hand turns, or begins or ends. The directions are unit vectors, or zero for those of the lines.
  struct Corner {
    GPoint point;
    GPoint arrival = {}, departure = {};
    bool isSmooth = false;  // within a curve
  };
  void PrepareDash();
  void NextDash(DashCursor& cursor) const;
  void SkipDashes(DashCursor& cursor, double length) const;
  bool IsDashed(const GOEdgeList& edges) const;
  bool ApplyDash(const GOEdgeList& edges, bool closed);
  bool FinishDash();

  // Goes on with an edge, or with the part of it that ends at the point.
  void DrawTo(const GPoint& point, const GOEdge& edge, bool fromStart, bool toEnd);
  bool StrokeOutline(bool closed);
  bool AppendLineCap(const GPoint& end, const GPoint& inward);
  bool AppendJoin(const GPoint& joint, const GPoint& before, const GPoint& after);
  // The outer side of a bend.
  bool AppendBend(const GPoint& joint, const GPoint& before, const GPoint& after);
  bool AppendCircle(const GPoint& centre);

  GOStrokeStyle style_;
  double radius_;
  GRect area_;
  double tolerance_;
  GOPolygonSink& sink_;
  std::vector<double> dash_;
  double dashPeriod_ = 0;  // after which lengths and gaps repeat
  DashCursor dashStart_;
  std::vector<Corner> line_;  // the figure or dash in hand
  std::vector<Corner> firstDash_;
  std::vector<GPoint> polygon_;
};

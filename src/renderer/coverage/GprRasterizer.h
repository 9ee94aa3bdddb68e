#pragma once

#include <memory>
#include <span>

#include "renderer/coverage/GIntRect.h"

class GprBudget;
class GprOutline;
class GprScanlines;

enum class GprFillRule { kNonZero, kEvenOdd };

// The anti-aliasing scan converter: polygons in device pixels go in, their coverage comes out. Any numbers will do for
// coordinates. One serves a whole rendering, whose budget it borrows.
class GprRasterizer {
 public:
  explicit GprRasterizer(GprBudget& budget);
  ~GprRasterizer();

  // Starts anew; nothing outside the box will be covered.
  void SetClipBox(const GIntRect& box);
  const GIntRect& GetClipBox() const { return clip_; }
  GprBudget& GetBudget() const { return budget_; }

  // Polygons are closed by the next move and by the sweep.
  void MoveTo(const GPoint& point);
  void LineTo(const GPoint& point);
  void AddPolygon(std::span<const GPoint> points, const GMatrix& matrix);
  void AddOutline(const GprOutline& outline, const GMatrix& matrix);
  // Throws GprCode::kTooComplex when the edges pass through more pixels than it can hold.
  void Sweep(GprFillRule rule, GprScanlines& out);

 private:
  struct Cells;
  bool IsInside(const GPoint& p) const { return p.x >= box_.x0 && p.x <= box_.x1 && p.y >= box_.y0 && p.y <= box_.y1; }
  void AddClippedEdge(GPoint from, GPoint to);
  void AddEdge(const GPoint& from, const GPoint& to);

  GprBudget& budget_;
  std::unique_ptr<Cells> cells_;
  GIntRect clip_;
  GRect box_;
  GPoint start_, current_;
};

// These fill `out` anew with the part inside the clip. Upright rectangles take a short way, and share their rows.
void GprFillOutline(const GprOutline& outline, const GMatrix& matrix, GprFillRule rule, const GIntRect& clip,
                    GprRasterizer& rasterizer, GprScanlines& out);
void GprRectToScanlines(const GRect& rect, const GMatrix& matrix, const GIntRect& clip, GprRasterizer& rasterizer,
                        GprScanlines& out);

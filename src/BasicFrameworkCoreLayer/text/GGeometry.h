#pragma once

#include <cstdint>

// Numeric and geometric helpers. Comparisons use one process-wide tolerance, which callers may change and restore.
extern double GDefaultTolerance;  // 1.6e-05
extern bool GDefaultRelative;     // false

class GToleranceScope {
 public:
  GToleranceScope(double tolerance, bool relative) : tolerance_(GDefaultTolerance), relative_(GDefaultRelative) {
    GDefaultTolerance = tolerance;
    GDefaultRelative = relative;
  }
  GToleranceScope(const GToleranceScope&) = delete;
  GToleranceScope& operator=(const GToleranceScope&) = delete;
  ~GToleranceScope() {
    GDefaultTolerance = tolerance_;
    GDefaultRelative = relative_;
  }

 private:
  double tolerance_;
  bool relative_;
};

struct GPoint;

bool GDoubleEqual(double a, double b, double tolerance = GDefaultTolerance, bool relative = GDefaultRelative);
bool GDoubleEqual2(double a1, double a2, double b1, double b2, double tolerance = GDefaultTolerance,
                   bool relative = GDefaultRelative);
bool GDoubleEqual3(double a1, double a2, double a3, double b1, double b2, double b3,
                   double tolerance = GDefaultTolerance, bool relative = GDefaultRelative);
bool GDoubleEqual4(double a1, double a2, double a3, double a4, double b1, double b2, double b3, double b4,
                   double tolerance = GDefaultTolerance, bool relative = GDefaultRelative);

// Number of real roots; -1 when every x is one.
std::int32_t GSolveQuadratic(double a, double b, double c, double& r1, double& r2);
std::int32_t GSolveCubic(double a, double b, double c, double d, double& r1, double& r2, double& r3);

void GBezierBounds(double x0, double y0, double x1, double y1, double x2, double y2, double x3, double y3, double& minX,
                   double& minY, double& maxX, double& maxY);
void GBezierTangent(double t, double x0, double y0, double x1, double y1, double x2, double y2, double x3, double y3,
                    double& dx, double& dy);
// 0 crossing, 1 the lines cross outside the segments, 2 parallel, 3 collinear.
std::int32_t GSegmentIntersection(double x0, double y0, double x1, double y1, double x2, double y2, double x3,
                                  double y3, double& x, double& y);
bool GPointInPolygon(double x, double y, const GPoint* points, std::int32_t count);
bool GPolylineMeetsRect(const GPoint* points, std::int32_t count, double minX, double minY, double maxX, double maxY);

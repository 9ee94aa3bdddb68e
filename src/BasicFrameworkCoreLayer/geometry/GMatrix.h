#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GValue.h"

struct GMatrix;

struct GPoint {
  double x = 0, y = 0;

  GPoint& Transform(const GMatrix& matrix);
  bool operator==(const GPoint&) const = default;
};

struct GSize {
  double width = 0, height = 0;
  bool operator==(const GSize&) const = default;
};

// The mapping x' = a x + c y + e, y' = b x + d y + f, in the order of PDF.
struct GMatrix {
  double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  // The identity when singular.
  GMatrix& Invert();
  GMatrix GetInverse() const {
    GMatrix inverse = *this;
    return inverse.Invert();
  }
  static GPoint& TransformPoint(GPoint& point, const GMatrix& matrix);
  // The same where coordinates may be infinite.
  static GPoint& TransformPointExtended(GPoint& point, const GMatrix& matrix);
  // 1 moves both ways, 2 scales, 3 rotates by degrees; others give the identity.
  static GMatrix& SetElementary(GMatrix& matrix, std::int32_t kind, double value);

  static GMatrix Translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
  static GMatrix Scaling(double x, double y) { return {x, 0, 0, y, 0, 0}; }
  static GMatrix Rotation(double degrees);
  // The matrix applied along axes that are turned by the angle, and so that the point stays where it is.
  static GMatrix TransformAboutPoint(const GMatrix& matrix, const GPoint& point, double degrees = 0);
  // First this matrix, then the other: the product of PDF's cm operator is `operand.Then(ctm)`.
  GMatrix Then(const GMatrix& next) const;
  bool IsIdentity() const { return *this == GMatrix(); }
  // Equal within the process-wide tolerance of GDoubleEqual.
  static bool IsClose(const GMatrix& a, const GMatrix& b);
  double GetDeterminant() const { return a * d - b * c; }

  bool operator==(const GMatrix&) const = default;
};

struct GRect {
  double x0 = 0, y0 = 0, x1 = 0, y1 = 0;

  // The bounding box of the transformed corners.
  GRect& Transform(const GMatrix& matrix);
  // Widens the rectangle; the empty one (all zero) is replaced.
  GRect& AddPoint(const GPoint& point);
  GRect& AddRect(const GRect& other);
  // x0 <= x1 and y0 <= y1.
  GRect& Normalize();
  GRect Intersect(const GRect& other) const;  // the empty rectangle when they do not meet

  bool IsEmpty() const { return x0 == 0 && y0 == 0 && x1 == 0 && y1 == 0; }
  bool IsUnbounded() const;
  // Equal within the process-wide tolerance of GDoubleEqual.
  static bool IsEqual(const GRect& a, const GRect& b);
  // Viewers of old place nothing beyond 32767.
  bool IsWithinCoordinateLimit() const;
  double GetWidth() const { return x1 - x0; }
  double GetHeight() const { return y1 - y0; }
  bool Contains(const GPoint& point) const { return point.x >= x0 && point.x <= x1 && point.y >= y0 && point.y <= y1; }
  bool operator==(const GRect&) const = default;
};

// Four corners, counter-clockwise from the lower left for a normalised rectangle. `valid` is false until they are set.
struct GQuad {
  bool valid = false;
  GPoint corners[4];

  static void FromRect(GQuad& out, const GRect& rect);
  GQuad& Transform(const GMatrix& matrix);
  GRect GetBounds() const;
  // For convex ones.
  bool ContainsPoint(const GPoint& point) const;
  bool ContainsRect(const GRect& rect) const;
  // Whether a part of an edge lies in the rectangle.
  bool EdgesMeetRect(const GRect& rect) const;
};

template <>
struct GValueType<GPoint> : GValueTypeCode<16> {};
template <>
struct GValueType<GRect> : GValueTypeCode<17> {};
template <>
struct GValueType<GSize> : GValueTypeCode<18> {};

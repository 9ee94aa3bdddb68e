#pragma once

#include <cmath>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContentObject.h"

// How the axes of an object lie on the page: its angle, skew, scale and mirroring.
class GOVPageMatrix {
 public:
  explicit GOVPageMatrix(const GMatrix& matrix) : matrix_(matrix) {}
  // Of an object of the current content, in the coordinates of the mode: kGOContentSpace leaves out the forms around
  // it.
  explicit GOVPageMatrix(const GOContentObject& object, GOBoundsMode mode = kGODisplaySpace);

  // The matrix of an element, a clip path, a clip text or a sub-path's owner; for texts the text matrix comes first.
  // The identity for other objects.
  static GMatrix OfObject(const GOContentObject& object);

  const GMatrix& GetMatrix() const { return matrix_; }
  // What becomes of the unit vectors, and their lengths.
  GPoint GetXAxis() const { return {matrix_.a, matrix_.b}; }
  GPoint GetYAxis() const { return {matrix_.c, matrix_.d}; }
  double GetXScale() const { return std::hypot(matrix_.a, matrix_.b); }
  double GetYScale() const { return std::hypot(matrix_.c, matrix_.d); }
  double GetRatio() const { return GetXScale() / GetYScale(); }
  // The factor for line widths: measured along (1, 1).
  double GetDiagonalScale() const;

  // Of the x axis: degrees counter-clockwise, from -180 to 180.
  double GetAngle() const;
  // The same from the nearest quarter turn, from -45 to 45.
  double GetAngleOffAxis() const { return std::remainder(GetAngle(), 90.0); }
  // Of the angle between the axes; not a number when one has no length.
  double GetSkewCosine() const;
  bool IsSkewed() const { return std::fabs(GetSkewCosine()) > kCosineOfSlightSkew; }
  double GetDeterminant() const { return matrix_.GetDeterminant(); }
  bool IsMirrored() const { return GetDeterminant() < 0; }

 private:
  static constexpr double kCosineOfSlightSkew = 0.01745;  // one degree

  GMatrix matrix_;
};

/*
 * Sorts colour spaces into families and takes colours of the calibrated ones to XYZ under D50 and
 * back. On the way to XYZ, gray and RGB values are clamped and raised to their gamma, and RGB then
 * goes through a matrix; the way back reverses these steps. The RGB constructor works out both
 * matrices once, which is enough because spaces don't change. Lab leaves its formulas to Little
 * CMS. Gammas, white points and tables that can't be used are replaced by defaults instead of
 * being refused.
 */
#include "colour/GCColorSpace.h"

#include <algorithm>
#include <cmath>

#include <lcms2.h>

namespace {

// FromXYZ divides by the gamma, so zero must not get through. NaN, infinite and negative values
// also become 1, which leaves components linear.
double UsableGamma(double gamma) { return gamma > 0 && std::isfinite(gamma) ? gamma : 1; }

double Power(double value, double exponent) { return exponent == 1 ? value : std::pow(value, exponent); }

// D50 stands in for a white point that is none.
cmsCIEXYZ WhitePoint(const GTable<double>& white) {
  if (white.GetCount() < 3) return *cmsD50_XYZ();
  // One bad component discards all three, since a white mixed from two sources would tint every
  // colour adapted from it.
  for (double value : white) {
    if (!(value > 0) || !std::isfinite(value)) return *cmsD50_XYZ();
  }
  return {white[0], white[1], white[2]};
}

void Multiply(const double (&matrix)[3][3], const double* in, double* out) {
  for (int row = 0; row < 3; ++row) {
    out[row] = matrix[row][0] * in[0] + matrix[row][1] * in[1] + matrix[row][2] * in[2];
  }
}

// False for a matrix that has no inverse.
bool Invert(const double (&m)[3][3], double (&out)[3][3]) {
  // Taking the next two indices modulo 3 builds the sign into the cofactor: row 0, column 1 gives
  // m[1][2] * m[2][0] - m[1][0] * m[2][2].
  const auto cofactor = [&m](int row, int column) {
    const int r1 = (row + 1) % 3, r2 = (row + 2) % 3, c1 = (column + 1) % 3, c2 = (column + 2) % 3;
    return m[r1][c1] * m[r2][c2] - m[r1][c2] * m[r2][c1];
  };
  const double determinant = m[0][0] * cofactor(0, 0) + m[0][1] * cofactor(0, 1) + m[0][2] * cofactor(0, 2);
  const bool invertible = std::isfinite(determinant) && std::abs(determinant) > 1e-9;
  for (int row = 0; row < 3; ++row) {
    // Row and column are swapped because the inverse is the transposed cofactors over the
    // determinant. Without an inverse the result is all zeros, so it is still defined.
    for (int column = 0; column < 3; ++column) out[row][column] = invertible ? cofactor(column, row) / determinant : 0;
  }
  return invertible;
}

}  // namespace

// Goes by kind and not by family: calibrated gray belongs to the XYZ family but has one component.
std::int32_t GCColorSpace::GetComponentCount() const {
  switch (GetKind()) {
    case kDeviceGray:
    case kCalGray:
    case kICCBasedGray:
      return 1;
    case kDeviceCMYK:
    case kICCBasedCMYK:
      return 4;
    default:
      return 3;
  }
}

// Device spaces, Lab and XYZ take their kind codes from the family codes, so the default case can
// return the kind itself.
std::int32_t GCColorSpace::ModelOfKind(std::int32_t kind) {
  switch (kind) {
    case kICCBasedGray:
      return kGCGray;
    case kICCBasedRGB:
      return kGCRGB;
    case kICCBasedCMYK:
      return kGCCMYK;
    case kICCBasedLab:
      return kGCLab;
    case kCalGray:
    case kCalRGB:
      return kGCXYZ;
    default:
      return kind;
  }
}

GCCalGray::GCCalGray(const GTable<double>& white, const GTable<double>& black, double gamma)
    : GCConcreteColorSpace(white, black), gamma_(gamma) {}

void GCCalGray::ToXYZ(const double* in, double* xyz) const {
  // With gamma 2, an input of 0.5 gives Y 0.25 and X 0.9642 * 0.25 = 0.24105. Scaling the D50
  // white keeps grays neutral whatever the white point of the space.
  const double y = Power(GCClampToUnit(in[0]), UsableGamma(gamma_));
  xyz[0] = cmsD50X * y, xyz[1] = y, xyz[2] = cmsD50Z * y;
}

void GCCalGray::FromXYZ(const double* xyz, double* out) const {
  // X and Z are ignored, so a colour becomes the gray of the same Y.
  out[0] = Power(GCClampToUnit(xyz[1]), 1 / UsableGamma(gamma_));
}

// White points may differ, as neither conversion reads them. The kind must be tested before the
// cast.
bool GCCalGray::IsSame(const GCCalibrated& other) const {
  return other.GetKind() == kCalGray && static_cast<const GCCalGray&>(other).gamma_ == gamma_;
}

GCCalRGB::GCCalRGB(const GTable<double>& white, const GTable<double>& black, const GTable<double>& gamma,
                   const GTable<double>& matrix)
    : GCConcreteColorSpace(white, black), gamma_(gamma), matrix_(matrix) {
  // The conversions index these tables without a check, so the counts must be right from here on.
  if (gamma_.GetCount() != 3) gamma_ = {1, 1, 1};
  if (matrix_.GetCount() != 9) matrix_ = {1, 0, 0, 0, 1, 0, 0, 0, 1};
  const cmsCIEXYZ from = WhitePoint(white);
  for (int column = 0; column < 3; ++column) {
    const cmsCIEXYZ value = {matrix_[3 * column], matrix_[3 * column + 1], matrix_[3 * column + 2]};
    cmsCIEXYZ adapted = value;
    // Adaptation is linear, so adapting the three columns once equals adapting each converted
    // colour. The result starts as the plain value, which stays if the adaptation fails.
    cmsAdaptToIlluminant(&adapted, &from, cmsD50_XYZ(), &value);
    toXYZ_[0][column] = adapted.X, toXYZ_[1][column] = adapted.Y, toXYZ_[2][column] = adapted.Z;
  }
  invertible_ = Invert(toXYZ_, fromXYZ_);
}

void GCCalRGB::ToXYZ(const double* in, double* xyz) const {
  double linear[3];
  // Clamping comes first because a negative base with a fractional exponent would give NaN.
  for (int i = 0; i < 3; ++i) linear[i] = Power(GCClampToUnit(in[i]), UsableGamma(gamma_[i]));
  Multiply(toXYZ_, linear, xyz);
}

void GCCalRGB::FromXYZ(const double* xyz, double* out) const {
  double linear[3];
  Multiply(fromXYZ_, xyz, linear);
  // Colours that the space can't hold are cut off component by component.
  for (int i = 0; i < 3; ++i) out[i] = Power(GCClampToUnit(linear[i]), 1 / UsableGamma(gamma_[i]));
}

// The white point counts here because it went into the matrix; the black point is used by neither
// conversion.
bool GCCalRGB::IsSame(const GCCalibrated& other) const {
  if (other.GetKind() != kCalRGB) return false;
  const GCCalRGB& rgb = static_cast<const GCCalRGB&>(other);
  return rgb.GetWhitePoint() == GetWhitePoint() && rgb.gamma_ == gamma_ && rgb.matrix_ == matrix_;
}

GCLab::GCLab() : ranges_({0, 100, -128, 127, -128, 127}) {}

GCLab::GCLab(const GTable<double>& white, const GTable<double>& black, const GTable<double>& ranges)
    : GCConcreteColorSpace(white, black), ranges_(ranges) {
  if (ranges_.GetCount() != 6) ranges_ = GCLab().ranges_;
}

// Lab is relative to the white of its space, so the same values under D50 are the adapted colour.
void GCLab::ToXYZ(const double* in, double* xyz) const {
  const cmsCIELab lab = {in[0], in[1], in[2]};
  cmsCIEXYZ value;
  cmsLab2XYZ(cmsD50_XYZ(), &value, &lab);
  xyz[0] = value.X, xyz[1] = value.Y, xyz[2] = value.Z;
}

void GCLab::FromXYZ(const double* xyz, double* out) const {
  const cmsCIEXYZ value = {xyz[0], xyz[1], xyz[2]};
  cmsCIELab lab;
  cmsXYZ2Lab(cmsD50_XYZ(), &lab, &value);
  out[0] = lab.L, out[1] = lab.a, out[2] = lab.b;
  Clip(out);
}

void GCLab::Clip(double* lab) const {
  // The minimum is applied last and so wins if a range is reversed. With -128 to 127, an a* of 140
  // becomes 127.
  for (int i = 0; i < 3; ++i) lab[i] = std::max(ranges_[2 * i], std::min(lab[i], ranges_[2 * i + 1]));
}

GTable<double> GCICCBased::GetRange() const {
  if (GetModel() == kGCLab) return {0, 100, -128, 127, -128, 127};
  GTable<double> range;
  for (std::int32_t i = GetComponentCount(); i > 0; --i) {
    range.Append(0);
    range.Append(1);
  }
  return range;
}

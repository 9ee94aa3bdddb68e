#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "colour/GCICCProfile.h"

// Into 0 to 1; 0 for what is no number.
inline double GCClampToUnit(double value) { return value > 0 ? (value < 1 ? value : 1) : 0; }

// A colour space as the converters know it. Values are those of PDF: 0 to 1, Lab as L* a* b*, XYZ with Y 1 for white.
// Spaces never change and copy themselves with Clone.
class GCColorSpace {
 public:
  enum Kind : std::int32_t {
    kDeviceGray = kGCGray,
    kDeviceRGB = kGCRGB,
    kDeviceCMYK = kGCCMYK,
    kCalGray = 6,
    kCalRGB = 7,
    kLab = kGCLab,
    kICCBasedGray = 10,
    kICCBasedRGB = 11,
    kICCBasedCMYK = 12,
    kICCBasedLab = 13,
    kXYZ = kGCXYZ,
  };

  virtual ~GCColorSpace() = default;
  virtual Kind GetKind() const = 0;
  virtual std::unique_ptr<GCColorSpace> Clone() const = 0;

  // The colour family: an ICC-based space is what its profile is, calibrated gray and RGB count as XYZ.
  std::int32_t GetModel() const { return ModelOfKind(GetKind()); }
  std::int32_t GetComponentCount() const;
  static std::int32_t ModelOfKind(std::int32_t kind);
};

template <class T, class Base, GCColorSpace::Kind kKind>
class GCConcreteColorSpace : public Base {
 public:
  using Base::Base;
  GCColorSpace::Kind GetKind() const override { return kKind; }
  std::unique_ptr<GCColorSpace> Clone() const override { return std::make_unique<T>(static_cast<const T&>(*this)); }
};

class GCDeviceGray final : public GCConcreteColorSpace<GCDeviceGray, GCColorSpace, GCColorSpace::kDeviceGray> {};
class GCDeviceRGB final : public GCConcreteColorSpace<GCDeviceRGB, GCColorSpace, GCColorSpace::kDeviceRGB> {};
class GCDeviceCMYK final : public GCConcreteColorSpace<GCDeviceCMYK, GCColorSpace, GCColorSpace::kDeviceCMYK> {};

// The spaces that say by themselves which colour a value is. XYZ values here are relative to the D50 white 0.9642 1
// 0.8249, whatever white point the space has.
class GCCalibrated : public GCColorSpace {
 public:
  GCCalibrated() = default;
  GCCalibrated(const GTable<double>& white, const GTable<double>& black) : white_(white), black_(black) {}

  const GTable<double>& GetWhitePoint() const { return white_; }
  const GTable<double>& GetBlackPoint() const { return black_; }

  virtual void ToXYZ(const double* in, double* xyz) const = 0;
  virtual void FromXYZ(const double* xyz, double* out) const = 0;
  // False for a space with parameters that no colour can be turned into.
  virtual bool CanConvertFromXYZ() const { return true; }
  virtual bool IsSame(const GCCalibrated& other) const { return GetKind() == other.GetKind(); }

 private:
  GTable<double> white_;
  GTable<double> black_;
};

class GCCalGray final : public GCConcreteColorSpace<GCCalGray, GCCalibrated, GCColorSpace::kCalGray> {
 public:
  GCCalGray(const GTable<double>& white, const GTable<double>& black, double gamma);
  double GetGamma() const { return gamma_; }
  void ToXYZ(const double* in, double* xyz) const override;
  void FromXYZ(const double* xyz, double* out) const override;
  bool IsSame(const GCCalibrated& other) const override;

 private:
  double gamma_;
};

class GCCalRGB final : public GCConcreteColorSpace<GCCalRGB, GCCalibrated, GCColorSpace::kCalRGB> {
 public:
  // The matrix holds XYZ of the first component, then of the second and of the third.
  GCCalRGB(const GTable<double>& white, const GTable<double>& black, const GTable<double>& gamma,
           const GTable<double>& matrix);
  const GTable<double>& GetGamma() const { return gamma_; }
  const GTable<double>& GetMatrix() const { return matrix_; }
  void ToXYZ(const double* in, double* xyz) const override;
  void FromXYZ(const double* xyz, double* out) const override;
  bool CanConvertFromXYZ() const override { return invertible_; }
  bool IsSame(const GCCalibrated& other) const override;

 private:
  GTable<double> gamma_;
  GTable<double> matrix_;
  double toXYZ_[3][3];  // the matrix, adapted to D50
  double fromXYZ_[3][3];
  bool invertible_;
};

class GCLab final : public GCConcreteColorSpace<GCLab, GCCalibrated, GCColorSpace::kLab> {
 public:
  GCLab();  // white D50, a* and b* from -128 to 127
  // Minimum and maximum of each component.
  GCLab(const GTable<double>& white, const GTable<double>& black, const GTable<double>& ranges);
  const GTable<double>& GetRange() const { return ranges_; }
  void ToXYZ(const double* in, double* xyz) const override;
  void FromXYZ(const double* xyz, double* out) const override;
  void Clip(double* lab) const;

 private:
  GTable<double> ranges_;
};

class GCXYZ final : public GCConcreteColorSpace<GCXYZ, GCCalibrated, GCColorSpace::kXYZ> {
 public:
  void ToXYZ(const double* in, double* xyz) const override { std::copy_n(in, 3, xyz); }
  void FromXYZ(const double* xyz, double* out) const override { std::copy_n(xyz, 3, out); }
};

class GCICCBased : public GCColorSpace {
 public:
  explicit GCICCBased(const GCICCProfileRef& profile) : profile_(profile) {}
  const GCICCProfileRef& GetProfile() const { return profile_; }
  // Minimum and maximum of each component.
  GTable<double> GetRange() const;

 private:
  GCICCProfileRef profile_;
};

class GCICCBasedGray final : public GCConcreteColorSpace<GCICCBasedGray, GCICCBased, GCColorSpace::kICCBasedGray> {
  using GCConcreteColorSpace::GCConcreteColorSpace;
};
class GCICCBasedRGB final : public GCConcreteColorSpace<GCICCBasedRGB, GCICCBased, GCColorSpace::kICCBasedRGB> {
  using GCConcreteColorSpace::GCConcreteColorSpace;
};
class GCICCBasedCMYK final : public GCConcreteColorSpace<GCICCBasedCMYK, GCICCBased, GCColorSpace::kICCBasedCMYK> {
  using GCConcreteColorSpace::GCConcreteColorSpace;
};
class GCICCBasedLab final : public GCConcreteColorSpace<GCICCBasedLab, GCICCBased, GCColorSpace::kICCBasedLab> {
  using GCConcreteColorSpace::GCConcreteColorSpace;
};

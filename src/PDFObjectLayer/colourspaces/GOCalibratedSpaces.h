#pragma once

#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"

class GADict;

// Base of the CIE-based spaces: CalGray, CalRGB, Lab and ICCBased. They tell their parameters and convert nothing.
class GOCalibratedColorSpace : public GOUniformColorSpace {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kCalibratedColorSpace;
  static constexpr GOObjectTypeSet kTypes = GOUniformColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

 protected:
  using GOUniformColorSpace::GOUniformColorSpace;
};

// Those that a dictionary with a white point defines. Nothing is kept, and no number is tested for sense.
class GOWhitePointSpace : public GOCalibratedColorSpace {
 public:
  void GetWhitePoint(double& x, double& y, double& z) const;
  void SetWhitePoint(double x, double y, double z);
  void GetBlackPoint(double& x, double& y, double& z) const;  // 0 0 0 without one
  void SetBlackPoint(double x, double y, double z);

 protected:
  using GOCalibratedColorSpace::GOCalibratedColorSpace;

  GADict GetParameters() const;
  // Leaves the numbers as they are where the entry is no array, and says so. Failures get the code.
  bool ReadEntry(const GInternedName& key, std::span<double> numbers, std::int32_t code) const;
  void WriteEntry(const GInternedName& key, std::span<const double> numbers, std::int32_t code);
};

class GOCalibratedGraySpace final : public GOSpaceOfValues<GOWhitePointSpace, GOTintValue> {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kCalibratedGraySpace;
  static constexpr GOObjectTypeSet kTypes = GOCalibratedColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOCalibratedGraySpace(const GAObject& array) : GOSpaceOfValues(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kCalGray; }

  double GetGamma() const;  // 1 without one
  void SetGamma(double gamma);
};

class GOCalibratedRGBSpace final : public GOSpaceOfValues<GOWhitePointSpace, GORGBValue> {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kCalibratedRGBSpace;
  static constexpr GOObjectTypeSet kTypes = GOCalibratedColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOCalibratedRGBSpace(const GAObject& array) : GOSpaceOfValues(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kCalRGB; }

  void GetGamma(double& red, double& green, double& blue) const;  // 1 1 1 without one
  void SetGamma(double red, double green, double blue);
  // Nine numbers in the order of the file; the identity without them.
  void GetMatrix(GTable<double>& matrix) const;
  void SetMatrix(const GTable<double>& matrix);
};

/*
 * Declares the shadings that are described by functions rather than by mesh data. The
 * function-based type stands alone, while axial and radial ones get their extension flags,
 * parameter range and end colours from a common base and add their own geometry. Both branches
 * parse their dictionary on demand into a mutable Entries, which ForgetEntries empties. Derived
 * blends reach theirs through ReadEntries and WriteCoords, so that a write can't leave stale
 * values behind.
 */
#pragma once

#include "PDFObjectLayer/shadings/GOShadingImp.h"

// A function of two coordinates gives the colours of a rectangle (ISO 32000-1, 8.7.4.5.2).
class GOShadingImpType1 final : public GOShadingImp {
 public:
  explicit GOShadingImpType1(const GAObject& shading) : GOShadingImp(shading, kGADict) {}

  GOShadingType GetShadingType() const override { return GOShadingType::kFunctionBased; }
  void ForgetEntries() override;
  bool GetShapeBounds(GRect& bounds) const override;
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const override;
  GTable<bool> GetUsedComponents(bool withBackground) const override;
  GTable<double> GetDomain() const override;

 private:
  // The parsed dictionary; the initial values stand for entries that are absent.
  struct Entries {
    GMatrix matrix;
    GRect domain{0, 0, 1, 1};
  };
  const Entries& ReadEntries() const;

  // Empty until a const method first asks, and again after ForgetEntries.
  mutable std::optional<Entries> entries_;
};

// What axial and radial shadings share: the colour changes along one parameter, from a start to an end, beyond which
// it may be extended.
class GOShadingImpBlend : public GOShadingImp {
 public:
  void ForgetEntries() override;
  void GetEndColors(GTable<double>& first, GTable<double>& second) const override;
  GTable<bool> GetUsedComponents(bool withBackground) const override;
  GTable<double> GetDomain() const override;
  // Read through the cache, so the first call may parse the whole dictionary and throw if Coords
  // can't be read.
  bool ExtendsStart() const { return ReadEntries().extendStart; }
  bool ExtendsEnd() const { return ReadEntries().extendEnd; }

 protected:
  struct Entries {
    // x0 y0 x1 y1 for axial shadings, x0 y0 r0 x1 y1 r1 for radial ones.
    double coords[6] = {};
    // The parameter at the start and at the end; t0 may be greater than t1.
    double t0 = 0, t1 = 1;
    bool extendStart = false, extendEnd = false;
  };

  // `typeMask` says which kinds of object the shading may be. `coordCount` must not exceed 6, the
  // size of Entries::coords, since ReadEntries fills that many places without a check.
  GOShadingImpBlend(const GAObject& shading, std::uint32_t typeMask, std::int32_t coordCount)
      : GOShadingImp(shading, typeMask), coordCount_(coordCount) {}
  const Entries& ReadEntries() const;
  void WriteCoords(const GTable<double>& coords);
  bool AcceptsDomain(const GTable<double>& domain, const GTable<double>& old) const override;
  // `s` is 0 at the start and 1 at the end.
  bool IsPaintedAt(double s, bool forceExtend) const;
  bool GetColorAtFraction(double s, GTable<double>& color) const;

 private:
  std::int32_t coordCount_;
  mutable std::optional<Entries> entries_;
};

// Along the axis between two points (8.7.4.5.3).
class GOShadingImpType2 final : public GOShadingImpBlend {
 public:
  explicit GOShadingImpType2(const GAObject& shading) : GOShadingImpBlend(shading, kGADict, 4) {}

  GOShadingType GetShadingType() const override { return GOShadingType::kAxial; }
  bool GetShapeBounds(GRect& bounds) const override;
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const override;
  void GetCoords(GPoint& start, GPoint& end) const;
  // Replaces all four numbers at once; the cached entries are read anew afterwards.
  void SetCoords(const GPoint& start, const GPoint& end);
};

// From one circle to another (8.7.4.5.4).
class GOShadingImpType3 final : public GOShadingImpBlend {
 public:
  // Unlike an axial shading, this one may also be a stream.
  explicit GOShadingImpType3(const GAObject& shading) : GOShadingImpBlend(shading, kGADict | kGAStream, 6) {}

  GOShadingType GetShadingType() const override { return GOShadingType::kRadial; }
  bool GetShapeBounds(GRect& bounds) const override;
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const override;
  void GetCoords(GPoint& start, double& startRadius, GPoint& end, double& endRadius) const;
  void SetCoords(const GPoint& start, double startRadius, const GPoint& end, double endRadius);
};

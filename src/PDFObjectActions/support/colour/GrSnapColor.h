#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"

class GODocument;
class GOSeparationSpace;

// One colour of a set of allowed ones: a process colour, or a named spot colour with that CMYK as its alternate. The
// static functions tell whether a colour is allowed, and find the nearest one that is.
class GrSnapColor {
 public:
  using Set = GTable<GrSnapColor>;
  using CMYK = std::array<double, 4>;
  using Lab = std::array<double, 3>;
  static constexpr std::int32_t kBlackIndex = -1;  // stands beside the set where black is allowed

  GrSnapColor() = default;
  explicit GrSnapColor(const CMYK& cmyk) : cmyk_(cmyk) {}

  const CMYK& GetCMYK() const { return cmyk_; }
  bool IsSpot() const { return spot_; }
  const GBuffer& GetName() const { return name_; }
  // White ink, varnish and cut lines are there by name alone: files may say that they look like anything, and artwork
  // goes to them only where the set has no other colour.
  bool HasNoLook() const { return spot_ && cmyk_ == CMYK{}; }
  // Files write the same letters in several encodings.
  bool IsSpotNamed(const GBuffer& name) const;
  // Makes it a spot colour.
  void SetName(const GBuffer& name);
  // Made once for each document in turn, and kept; null for a process colour. The name may be the same in the encoding
  // of a file, or the colour would be on a plate of its own.
  GOColorSpaceRef GetSeparationSpace(GODocument& document) const { return GetSeparationSpace(document, name_); }
  GOColorSpaceRef GetSeparationSpace(GODocument& document, const GBuffer& name) const;

  bool operator==(const GrSnapColor& other) const {
    return cmyk_ == other.cmyk_ && spot_ == other.spot_ && name_ == other.name_;
  }

  // `tint` is 1 when the answer is no. Of a colour its base colour counts, which must be CMYK.
  static bool IsTintOf(const CMYK& color, const CMYK& reference, double& tint);
  static bool IsTintOfColor(const GOColor& color, const CMYK& reference, double& tint);
  static bool IsTintOfProcessColor(const CMYK& color, bool allowBlack, const Set& set);
  // By its name and its DeviceCMYK alternate, unless the set gives none or the alternate is Lab.
  static bool MatchesSpotColor(const GOSeparationSpace& space, const Set& set);

  static GOColor MakeCMYKColor(const CMYK& cmyk);
  // In the comparison space, a Lab space; 0 0 0 for what can't be converted.
  static Lab GetComparisonComponents(const GOColor& color, GOColorUse use, bool isFill, const GOColorSpaceRef& space);
  // That tint of an entry; black becomes DeviceGray.
  static GOColor MakeSnappedColor(std::int32_t index, double tint, const Set& set, GODocument& document);
  // The allowed colour and tint that come nearest; the colour itself when nothing is allowed.
  static GOColor SnapColor(const GOColor& color, GOColorUse use, bool isFill, bool allowBlack, const Set& set,
                           const GOColorSpaceRef& comparisonSpace, GODocument& document);

 private:
  CMYK cmyk_ = {};
  bool spot_ = false;
  GBuffer name_;
  mutable std::vector<GOColorSpaceRef> separations_;  // one for each encoding of the name
};

template <>
struct GValueType<GTable<GrSnapColor>> : GValueTypeCode<1025> {};

#pragma once

#include <array>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GODocument;

// One rule of GOVChangeColorRemap: which colours it matches, and what becomes of them. Tables hold rules by value.
class GOVColorRemapData {
 public:
  enum MatchKind : std::int32_t {
    kMatchFamily = 1000,
    kMatchColor = 1001,
    kMatchRange = 1002,
    kMatchSpecialRange = 1003,
    kMatchAll = 1004,
    kMatchPlate = 1008,
  };
  enum TargetKind : std::int32_t { kLeave = 2000, kReplace = 2001, kConvert = 2002, kMovePlate = 2003 };
  enum SpecialRange : std::int32_t { kGrayRange = 3000, kBlackRange = 3001 };
  enum Family : std::int32_t {
    kNoFamily = 0,
    kDeviceGray = 1,
    kDeviceRGB = 2,
    kDeviceCMYK = 3,
    kCalGray = 4,
    kCalRGB = 5,
    kLab = 6,
    kICCBased = 7,
    kSpot = 8,  // as a source DeviceN too; as a target the space of the target colour
    kDeviceN = 9,
    kIndexed = 10,
    kPattern = 11,
  };
  enum Plate : std::int32_t {
    kCyan = 0,
    kMagenta = 1,
    kYellow = 2,
    kBlack = 3,
    kSpotPlate = 4,      // the Separation space of the rule's source or target colour
    kProcessPlates = 5,  // only as a target
  };
  enum OverprintAction : std::int32_t { kOverprintOff = 0, kOverprintStays = 1, kOverprintOn = 2 };
  // Minimum and maximum of each component, in percent.
  using Ranges = std::array<double, 8>;

  static Family FamilyOf(GOColorSpaceResource::ColorSpaceType type);
  static GOColorSpaceResource::ColorSpaceType TypeOf(Family family);  // the shading pattern for kPattern

  MatchKind GetMatchKind() const { return matchKind_; }
  void SetMatchKind(MatchKind kind) { matchKind_ = kind; }

  // kMatchFamily. The three switches concern spot spaces that have no real spot colorant.
  Family GetSourceColorSpaceKind() const { return sourceFamily_; }
  void SetSourceColorSpaceKind(Family family) { sourceFamily_ = family; }
  bool GetIncludeNone() const { return includeNone_; }
  void SetIncludeNone(bool include) { includeNone_ = include; }
  bool GetIncludeAll() const { return includeAll_; }
  void SetIncludeAll(bool include) { includeAll_ = include; }
  bool GetIncludeProcess() const { return includeProcess_; }
  void SetIncludeProcess(bool include) { includeProcess_ = include; }

  // kMatchColor, and kMatchPlate with kSpotPlate.
  const GOColor& GetSourceColor() const { return sourceColor_; }
  void SetSourceColor(const GOColor& color) { sourceColor_ = color; }
  bool HasSourceColor() const { return sourceColor_.HasColorSpace(); }
  GOColorSpaceRef GetSourceSeparationSpace() const;  // null for other spaces

  // kMatchRange.
  Family GetRangeKind() const { return rangeFamily_; }
  const Ranges& GetRanges() const { return ranges_; }
  void SetRanges(Family family, const Ranges& ranges) { rangeFamily_ = family, ranges_ = ranges; }

  // kMatchSpecialRange. With ICC such colours are tested as the RGB or CMYK of their profile.
  SpecialRange GetSpecialRange() const { return specialRange_; }
  void SetSpecialRange(SpecialRange range) { specialRange_ = range; }
  bool GetUseICC() const { return useICC_; }
  void SetUseICC(bool use) { useICC_ = use; }

  // kMatchPlate and kMovePlate.
  Plate GetSourcePlate() const { return sourcePlate_; }
  void SetSourcePlate(Plate plate) { sourcePlate_ = plate; }
  GBuffer GetSourceColorant() const;  // of that plate; empty when it names none
  Plate GetTargetPlate() const { return targetPlate_; }
  void SetTargetPlate(Plate plate) { targetPlate_ = plate; }

  TargetKind GetTargetKind() const { return targetKind_; }
  void SetTargetKind(TargetKind kind) { targetKind_ = kind; }
  // The space of kConvert.
  Family GetModeCode() const { return targetFamily_; }
  void SetModeCode(Family family) { targetFamily_ = family; }
  const GOColor& GetTargetColor() const { return targetColor_; }
  void SetTargetColor(const GOColor& color) { targetColor_ = color; }
  bool HasTargetColor() const { return targetColor_.HasColorSpace(); }
  GOColorSpaceRef GetTargetSeparationSpace() const;
  OverprintAction GetOverprintAction() const { return overprintAction_; }
  void SetOverprintAction(OverprintAction action) { overprintAction_ = action; }

  // Puts both colours into the document, in spaces that it has where there are equal ones.
  void ImportColors(GODocument& document);

 private:
  MatchKind matchKind_ = kMatchFamily;
  Plate sourcePlate_ = kCyan;
  GOColor sourceColor_;
  Family rangeFamily_ = kDeviceCMYK;
  Ranges ranges_ = {0, 100, 0, 100, 0, 100, 0, 100};
  SpecialRange specialRange_ = kBlackRange;
  Family sourceFamily_ = kDeviceRGB;
  bool includeNone_ = true, includeAll_ = true, includeProcess_ = true;
  TargetKind targetKind_ = kLeave;
  Plate targetPlate_ = kMagenta;
  GOColor targetColor_;
  Family targetFamily_ = kDeviceCMYK;
  OverprintAction overprintAction_ = kOverprintStays;
  bool useICC_ = true;
};

template <>
struct GValueType<GTable<GOVColorRemapData>> : GValueTypeCode<1024> {};

/*
 * Declares a check with a single setting, the suffix that names should have. That setting chooses
 * the finding text, the constant in it and the version that is written, while CheckElement applies
 * it to the colour spaces of an element.
 */
#pragma once

#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports spot colours whose names have another suffix than this one, or with kGOVNoSuffix any.
class GOVCheckSpotSuffix final : public GOVClass<GOVCheckSpotSuffix, GOVDefaultCheck> {
 public:
  explicit GOVCheckSpotSuffix(GOVSpotSuffix suffix = kGOVSuffixCV);
  void CheckElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override { f.Choice("Suffix", 1, suffix_, kGOVSuffixCV, kGOVSuffixPC); }
  void FieldsChanged() override { SetFinding(suffix_ == kGOVNoSuffix ? kHasSuffix : kOtherSuffix); }
  // Only kGOVNoSuffix needs version 3; other suffixes are written as version 2, although the class
  // itself is at version 3.
  std::int32_t WriteVersion(std::int32_t) const override { return suffix_ == kGOVNoSuffix ? 3 : 2; }
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492540, "Check spot color suffix"};
  static inline const GText kHasSuffix{4310615, "Spot color %[]SpotColorName% ends on a suffix"};
  static inline const GText kOtherSuffix{4308451,
                                         "Spot color %[]SpotColorName% does not end on %ReferenceSpotColorSuffix%"};
  static inline const GText kReadout{308451, "Spot color %1 does not end on %2"};

  GOVSpotSuffix suffix_;
};

/*
 * Declares a check that owns a set of allowed colour space kinds and leaves the search to a
 * selector. The set drives both the selector, which FieldsChanged builds, and the words of the
 * finding, which CreateMessages chooses.
 */
#pragma once

#include "PDFObjectActions/support/GOColorSpaceKinds.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports spot colours whose alternate space is of none of the allowed kinds.
class GOVCheckSpotAltSpace final : public GOVClass<GOVCheckSpotAltSpace, GOVFindSelected<GOVAt::kElement>>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckSpotAltSpace(const GOColorSpaceKinds& allowed = {kGOKindDeviceCMYK, kGOKindDeviceGray});

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492530, "Check spot color by alternate color space"};
  static inline const GText kNotThis{4308452, "Alternative color space is not %RequiredColorSpace%"};
  static inline const GText kNoneOfThese{
      4310890, "Alternative color space is not %RequiredColorSpace% or %LastRequiredColorSpace%"};
  static inline const GText kReadout{308452, "Alternate color space is not %1"};
  static inline const GText kReadoutKinds{492532, "CMYK or gray"};

  // Kinds that pass; the selector is built from the others, so a change takes effect only through
  // FieldsChanged.
  GOColorSpaceKinds allowed_;
};

/*
 * Joins a selector of transparency with a base that reports what is selected, here elements and
 * annotations, so that the class itself adds just its texts and the reading of old entries.
 */
#pragma once

#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports elements and annotations that use transparency.
class GOVCheckTransparency final
    : public GOVClass<
          GOVCheckTransparency,
          GOVForwardToSelector<GOVSelectTransparency, GOVFindSelected<GOVAt::kElement | GOVAt::kAnnotation>>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // The options default to false, so that the check can also be made without arguments.
  explicit GOVCheckTransparency(bool fillOverprints = false, bool strokeOverprints = false, bool hasSpotColor = false);

 private:
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492380, "Check for transparent objects"};
  static inline const GText kDescription{492381, "Check for transparent objects"};
  static inline const GText kFinding{4308300, "Transparent objects have been found"};
  // Serves old entries alone; new findings use kFinding.
  static inline const GText kReadout{308300, "Objects with transparency settings have been found"};
};

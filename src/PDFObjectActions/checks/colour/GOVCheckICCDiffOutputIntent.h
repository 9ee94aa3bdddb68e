#pragma once

#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports colours and blending spaces that are tagged with the very profile of the PDF/X output intent.
class GOVCheckICCDiffOutputIntent final
    : public GOVClass<GOVCheckICCDiffOutputIntent, GOVFindSelected<GOVAt::kPage | GOVAt::kContent | GOVAt::kElement>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckICCDiffOutputIntent(bool fill = true, bool stroke = true);

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;

  static inline const GText kName{433280, "Check if ICC profile differs from ICC profile in PDF/X Output Intent"};
  static inline const GText kFinding{4310365, "ICC profile is identical to ICC profile of PDF/X Output Intent"};

  bool fill_, stroke_;
};

/*
 * Declares a check that leaves the search to a GOVSelectOPM and supplies the settings and texts.
 * The fields are the source of truth: the selector is built from them and replaced when they
 * change, and the required mode also picks the word in the message.
 */
#pragma once

#include "PDFObjectActions/selectors/overprint/GOVSelectOPM.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports what overprints in another mode than the required one.
class GOVCheckOverprintMode final : public GOVClass<GOVCheckOverprintMode, GOVFindSelected<GOVAt::kElement>>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckOverprintMode(bool fill = true, bool stroke = true,
                                 GOVOverprintMode required = kGOVStandardOverprint);

 private:
  void Fields(GOVFields& f) override;
  // The selector gets its settings at construction, so a new one is needed for changed fields to
  // take effect.
  void FieldsChanged() override { SetSelector(std::make_unique<GOVSelectOPM>(fill_, stroke_, required_, true)); }
  void CreateMessages() override { Constant("OPMState", kModes[required_]); }

  static inline const GText kName{433245, "Check overprint mode"};
  static inline const GText kDescription{433246,
                                         "Check if standard overprint mode (OPM 0) is used when overprint is set"};
  static inline const GText kFinding{4310345, "Overprint mode is not %OPMState%"};
  // Indexed with required_, so the standard mode must come first.
  static inline const GText kModes[] = {{4310346, "Standard overprint mode"}, {4310347, "Illustrator overprint mode"}};

  bool fill_, stroke_;
  GOVOverprintMode required_;
};

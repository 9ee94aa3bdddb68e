#pragma once

#include "PDFObjectActions/support/standards/GOVOutputIntentSettings.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document whose output intent does not meet a standard or is not the required one, and all that it holds.
class GOVSelectPDFXOutputIntent final : public GOVClass<GOVSelectPDFXOutputIntent, GOVDocumentAnswer> {
 public:
  // `profile` is an ICCBased space, or empty.
  explicit GOVSelectPDFXOutputIntent(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001,
                                     bool checkCondition = false, bool checkProfile = false,
                                     const GOPDFXSupport::OutputCondition& condition = {{}, {}, {}},
                                     const GOColorSpaceRef& profile = {});
  // As GOPDFXSupport::CheckOutputIntent, and with what PDF/A-2 asks of transparent pages.
  static GOPDFXSupport::OutputIntentStatus Check(GODocument& document, const GOVOutputIntentSettings& settings,
                                                 GString* profileName = nullptr);
  bool Judge(GODocument& document) override { return Check(document, settings_) != GOPDFXSupport::kIntentConforms; }
  bool CheckSettings(GString& message) const override {
    return GOVCheckOutputIntentRequirement(settings_.standard, settings_.requirement, message);
  }

 private:
  void Fields(GOVFields& f) override;
  std::int32_t WriteVersion(std::int32_t needed) const override;

  static inline const GText kName{492646, "Select non-compliant Output Intent"};

  GOVOutputIntentSettings settings_;
};

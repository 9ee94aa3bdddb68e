#pragma once

#include "PDFObjectActions/support/standards/GOVOutputIntentSettings.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the first thing in which a document's output intent does not meet a standard or is not the required one.
class GOVCheckPDFXOutputIntent final : public GOVClass<GOVCheckPDFXOutputIntent, GOVDefaultCheck>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // `profile` is an ICCBased space, or empty.
  explicit GOVCheckPDFXOutputIntent(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX32002,
                                    bool checkCondition = false, bool checkProfile = false,
                                    const GOPDFXSupport::OutputCondition& condition = {{}, {}, {}},
                                    const GOColorSpaceRef& profile = {});
  bool CheckSettings(GString& message) const override {
    return GOVCheckOutputIntentRequirement(settings_.standard, settings_.requirement, message);
  }
  std::int32_t GetReportDataVersion() const override { return 2; }
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;
  std::int32_t WriteVersion(std::int32_t needed) const override {
    return settings_.NeedsVersionWithProfile() ? 5 : needed;
  }
  void InterpretEntry(GOVOldEntry& entry) override;
  // Its messages tell all. The number and the shown name of a condition change when settings are saved anew.
  GString GetSought() const override { return {}; }
  // `identifier` and `profileName` are those of the document's intent.
  GText ChooseMessage(GOPDFXSupport::OutputIntentStatus status, const GString& identifier,
                      const GString& profileName) const;

  GOVOutputIntentSettings settings_;
};

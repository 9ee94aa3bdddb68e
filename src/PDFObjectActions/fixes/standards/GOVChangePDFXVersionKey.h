/*
 * Holds the wanted standard as the one setting and supplies the two halves of a version key fix:
 * WriteKey to make the claim, RemoveKey to withdraw it, each with its own message.
 */
#pragma once

#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"

// Makes a document say that it meets a flavour of PDF/X.
class GOVChangePDFXVersionKey final : public GOVClass<GOVChangePDFXVersionKey, GOVVersionKeyFix> {
 public:
  explicit GOVChangePDFXVersionKey(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001);
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override {
    f.Choice("Version", 1, standard_, GOPDFXSupport::kPDFX1a2001, GOPDFXSupport::kPDFX4p);
    // Goes by the order of the enum values: kPDFX4 and those after it give true.
    f.Since(2, standard_ >= GOPDFXSupport::kPDFX4);
  }
  void CreateMessages() override;
  bool WriteKey(GODocument& document) override;
  bool RemoveKey(GODocument& document) override { return GOVRemovePDFXKey(document); }

  static inline const GText kName{492600, "Change PDF/X version key"};
  static inline const GText kFinding{4308467, "Changed PDF/X version key to %RequiredPDFXVersionKey%"};
  static inline const GText kWithdrawn{
      4310321, "File is not %RequiredPDFXVersionKey% compliant, therefore PDF/X version key was removed"};
  static inline const GText kReadout{308467, "Changed PDF/X version key to %1"};
  // InterpretRecord finds the version text in old entries by this tag, so the number has to match
  // theirs.
  static constexpr std::int32_t kOldVersionTag = 17;

  GOPDFXSupport::StandardCode standard_;
};

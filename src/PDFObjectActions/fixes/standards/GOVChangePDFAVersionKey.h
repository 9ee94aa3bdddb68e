/*
 * Keeps one PDF/A level and uses it for the stored setting, the messages and the key that WriteKey
 * puts into the document.
 */
#pragma once

#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"

// Makes a document say that it meets a level of PDF/A.
class GOVChangePDFAVersionKey final : public GOVClass<GOVChangePDFAVersionKey, GOVVersionKeyFix> {
 public:
  explicit GOVChangePDFAVersionKey(GOPDFXSupport::PDFALevel level = GOPDFXSupport::kPDFA1b);

 private:
  // Bounds the setting by kPDFA1a and kPDFA2u. A level added outside of them needs a new bound
  // here.
  void Fields(GOVFields& f) override { f.Choice("Version", 1, level_, GOPDFXSupport::kPDFA1a, GOPDFXSupport::kPDFA2u); }
  void CreateMessages() override;
  bool WriteKey(GODocument& document) override;
  // Takes away the whole key, whatever level it states, and not just one equal to level_.
  bool RemoveKey(GODocument& document) override { return GOVRemovePDFAKey(document); }

  static inline const GText kName{473680, "Change PDF/A version key"};
  static inline const GText kFinding{4310780, "Changed PDF/A version key to %RequiredPDFAVersionKey%"};
  static inline const GText kWithdrawn{
      4310782, "File is not %RequiredPDFAVersionKey% compliant, therefore PDF/A version key was removed"};

  GOPDFXSupport::PDFALevel level_;
};

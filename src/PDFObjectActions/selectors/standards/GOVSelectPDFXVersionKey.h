#pragma once

#include "PDFObjectToolsLayer/standards/GOVersionKeys.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document that does not say that it meets the standard, and all that it holds.
class GOVSelectPDFXVersionKey final : public GOVClass<GOVSelectPDFXVersionKey, GOVDocumentAnswer> {
 public:
  explicit GOVSelectPDFXVersionKey(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001);
  GOPDFXSupport::StandardCode GetVersion() const { return standard_; }
  bool Judge(GODocument& document) override { return !HasValidVersionKeys(document, standard_); }

 private:
  void Fields(GOVFields& f) override {
    f("Version", 1, standard_);
    f.Since(2, standard_ >= GOPDFXSupport::kPDFX4);
  }

  GOPDFXSupport::StandardCode standard_;
};

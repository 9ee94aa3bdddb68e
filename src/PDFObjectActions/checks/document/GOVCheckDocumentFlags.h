#pragma once

#include "PDFObjectActions/selectors/document/GOVSelectDocumentFlags.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports a document by how its file was found: one that was repaired, or one without Fast Web View.
class GOVCheckDocumentFlags final : public GOVClass<GOVCheckDocumentFlags, GOVFindSelected<GOVAt::kDocument>>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  using Kind = GOVSelectDocumentFlags::Kind;

  // Without `state` the other documents are reported.
  explicit GOVCheckDocumentFlags(Kind kind, bool state = true);

 private:
  void Fields(GOVFields& f) override { f("State", 1, state_); }
  void FieldsChanged() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  Kind kind_;
  bool state_;
};

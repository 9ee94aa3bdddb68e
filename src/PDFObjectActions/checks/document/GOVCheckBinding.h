/*
 * Declares a check whose work is done by a selector on the document, so that it only has to supply
 * the setting, the texts and the reading of old entries. The constructor and Fields set binding_,
 * and FieldsChanged turns it into the selector.
 */
#pragma once

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports a document whose pages are bound on the given side.
class GOVCheckBinding final : public GOVClass<GOVCheckBinding, GOVFindSelected<GOVAt::kDocument>> {
 public:
  explicit GOVCheckBinding(GODocument::Binding binding = GODocument::kLeftBinding);
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override {
    // Stored as a choice between the two sides, which are also the only ones that InterpretEntry
    // puts into words.
    f.Choice("Binding", 1, binding_, GODocument::kLeftBinding, GODocument::kRightBinding);
  }
  void FieldsChanged() override;
  // Names the reported side, which is the selected one and not its opposite.
  void CreateMessages() override { Constant("DocumentBinding", binding_ == GODocument::kLeftBinding ? kLeft : kRight); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{405100, "Check binding"};
  static inline const GText kDescription{405101, "Check if binding is not %1"};
  static inline const GText kFinding{4309408, "Document binding is %DocumentBinding%"};
  static inline const GText kLeft{4300530, "left"};
  static inline const GText kRight{4300531, "right"};
  static inline const GText kReadout{405103, "Document binding is %1"};
  static constexpr std::int32_t kOldBindingTag = 16;

  GODocument::Binding binding_;
};

/*
 * Answers once for a whole document, by comparing its binding with the one that is set. The same
 * setting supplies the word for the description.
 */
#pragma once

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document that is bound on the given side, and all that it holds.
class GOVSelectByBinding final : public GOVClass<GOVSelectByBinding, GOVDocumentAnswer> {
 public:
  explicit GOVSelectByBinding(GODocument::Binding binding = GODocument::kLeftBinding);
  bool Judge(GODocument& document) override { return document.GetBinding() == binding_; }
  GString GetDescription() const override { return kDescription.Format(WordFor(binding_)); }
  static const GText& WordFor(GODocument::Binding binding) {
    // Whatever is not right binding is worded as left, so there is a text for any value.
    return binding == GODocument::kRightBinding ? kRight : kLeft;
  }

 private:
  void Fields(GOVFields& f) override {
    f.Choice("Binding", 1, binding_, GODocument::kLeftBinding, GODocument::kRightBinding);
  }

  static inline const GText kName{405090, "Select by binding"};
  static inline const GText kDescription{405095, "Select if binding is %1"};
  static inline const GText kLeft{405092, "left"};
  static inline const GText kRight{405093, "right"};

  GODocument::Binding binding_;
};

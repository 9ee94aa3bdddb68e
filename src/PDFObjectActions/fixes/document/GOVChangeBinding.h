/*
 * Describes a fix with a single setting, the side on which a document is bound. Fields can replace
 * the side given to the constructor, and ChangeDocument, GetDescription and CreateMessages all go
 * by the current value.
 */
#pragma once

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Binds the pages on the given side.
class GOVChangeBinding final : public GOVClass<GOVChangeBinding, GOVDefaultChange> {
 public:
  explicit GOVChangeBinding(GODocument::Binding binding = GODocument::kLeftBinding);
  GString GetDescription() const override;
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  // The name has to match the %Binding% placeholder in kFinding.
  void CreateMessages() override { Constant("Binding", binding_ == GODocument::kLeftBinding ? kLeft : kRight); }

  static inline const GText kName{472150, "Change binding"};
  static inline const GText kDescription{472151, "Set binding to %1"};
  static inline const GText kLeftLabel{472155, "left"};
  static inline const GText kRightLabel{472156, "right"};
  static inline const GText kFinding{4308150, "Changed document binding to %Binding%"};
  static inline const GText kLeft{4309409, "left"};
  static inline const GText kRight{4309410, "right"};
  // Filled by Format with kLeftLabel or kRightLabel, unlike kFinding, which takes its word from
  // the constant.
  static inline const GText kReadout{308150, "Changed document binding to %1"};
  static constexpr std::int32_t kOldBindingTag = 17;

  GODocument::Binding binding_;
};

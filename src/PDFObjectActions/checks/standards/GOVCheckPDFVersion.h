#pragma once

#include "PDFObjectActions/selectors/standards/GOVSelectByPDFVersion.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document whose PDF version does not stand in the required relation to a given one.
class GOVCheckPDFVersion final : public GOVClass<GOVCheckPDFVersion, GOVDefaultCheck>,
                                 public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  using Version = GOVSelectByPDFVersion::Version;

  explicit GOVCheckPDFVersion(Version version = GOVSelectByPDFVersion::kPDF13,
                              GComparatorBase::Operator required = GComparatorBase::LessOrEqual);
  GString GetDescription() const override;
  void CheckDocument(GODocument& document) override {
    if (GOVSelectByPDFVersion::Compare(document, GetOffence(), version_)) Finding();
  }

 private:
  void Fields(GOVFields& f) override {
    f("Version", 1, version_);
    f("Operator", 2, required_);
  }
  std::int32_t WriteVersion(std::int32_t) const override { return 2 + GOVSelectByPDFVersion::GetSettingsAge(version_); }
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  GComparatorBase::Operator GetOffence() const {
    return GComparatorBase::NegateOperator(static_cast<GComparatorBase::Operator>(required_));
  }

  Version version_;
  std::int32_t required_;  // a GComparatorBase::Operator, but a plain number as a parameter
};

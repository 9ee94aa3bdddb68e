#pragma once

#include "PDFObjectActions/selectors/pages/GOVSelectByPageBoxProps.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the pages that lack a box, have two that differ, have one beyond the media box, or have a certain bleed.
class GOVCheckPageBoxProps final : public GOVClass<GOVCheckPageBoxProps, GOVFindSelected<GOVAt::kPage>> {
 public:
  enum Option : std::int32_t { kNotDefined = 314, kDifferent, kTooLarge, kBleed };

  // The other arguments are those of GOVSelectByPageBoxProps.
  GOVCheckPageBoxProps(Option option, std::int32_t box, std::int32_t secondBox = GOPage::kMediaBox, double points = 0,
                       std::int32_t compare = GComparatorBase::Equal);

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  std::int32_t VariantID() const override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  Option option_;
  std::int32_t box_, secondBox_;
  double points_;
  std::int32_t compare_;
};

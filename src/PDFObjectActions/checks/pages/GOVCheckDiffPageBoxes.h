#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the pages whose first box is not larger than the second by just this much, as displayed.
class GOVCheckDiffPageBoxes final : public GOVClass<GOVCheckDiffPageBoxes, GOVFindSelected<GOVAt::kPage>> {
 public:
  GOVCheckDiffPageBoxes(GOPage::PageBoxType first, GOPage::PageBoxType second, const GSize& difference = {});

 private:
  static constexpr std::int32_t kAnyBoxesID = 1203, kBleedID = 1204;

  void Fields(GOVFields& f) override {
    f("Difference", 1, difference_);
    f("PageBoxType1", 2, first_);
    f("PageBoxType2", 3, second_);
  }
  void FieldsChanged() override;
  std::int32_t VariantID() const override {
    return first_ == GOPage::kBleedBox && second_ == GOPage::kTrimBox ? kBleedID : kAnyBoxesID;
  }
  void CreateMessages() override;
  bool InterpretRecord(GrReportDataV1& data) override;

  std::int32_t first_, second_;
  GSize difference_;
};

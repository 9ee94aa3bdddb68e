#pragma once

#include "PDFObjectActions/selectors/pages/GOVSelectByPageBox.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the pages whose box, as displayed, has not the required size or is not the required rectangle. It has an ID
// for each box and each of the two.
class GOVCheckPageBox final : public GOVClass<GOVCheckPageBox, GOVDefaultCheck> {
 public:
  using Relation = GOVSelectByPageBox::Relation;

  // The size is that of the rectangle.
  GOVCheckPageBox(GOPage::PageBoxType box, const GRect& rect, bool checkSize,
                  double precision = GOVSelectByPageBox::kUsualPrecision);
  void SetRelations(Relation width, Relation height);

  bool CheckSettings(GString& message) const override;
  void CheckBeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  std::int32_t VariantID() const override;
  void CreateMessages() override;
  bool InterpretRecord(GrReportDataV1& data) override;
  bool IsRectInverted() const { return rect_.y0 > rect_.y1 || rect_.x0 > rect_.x1; }

  GOPage::PageBoxType box_;
  GRect rect_;
  GSize size_;
  bool checkSize_;
  double precision_;
  Relation width_ = GOVSelectByPageBox::kEqual, height_ = GOVSelectByPageBox::kEqual;
};

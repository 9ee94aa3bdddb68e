#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Shifts the coordinates of a page so that a box starts at a point; the page looks the same.
class GOVChangeMoveBoxToOrigin final : public GOVClass<GOVChangeMoveBoxToOrigin, GOVDefaultChange> {
 public:
  GOVChangeMoveBoxToOrigin();

  Result ChangeBeginPage(GOPage& page) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override {
    f("Box", 0, box_);
    f("NewOrigin", origin_);
    f(1, origin_.x);
    f(2, origin_.y);
  }
  void CreateMessages() override;

  GOPage::PageBoxType box_ = GOPage::kMediaBox;
  GPoint origin_;
};

#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the pages whose box has another size than that of the first page, however they are turned.
class GOVCheckPagesSameSize final : public GOVClass<GOVCheckPagesSameSize, GOVFindSelected<GOVAt::kPage>> {
 public:
  explicit GOVCheckPagesSameSize(GOPage::PageBoxType box = GOPage::kMediaBox);

 private:
  void Fields(GOVFields& f) override {
    if (f.IsReading()) box_ = GOPage::kMediaBox;
    f("BoxType", 1, box_);
  }
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override { entry.Put(kReadout.ToString()); }

  static inline const GText kName{400180, "Check pages have same size"};
  static inline const GText kFinding{4311000, "Not all pages in the document have the same size (based on %BoxType%)"};
  static inline const GText kReadout{301024, "Not all pages in the document have the same size"};

  GOPage::PageBoxType box_;
};

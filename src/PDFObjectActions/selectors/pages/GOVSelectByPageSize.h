#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects pages, with all on them, whose box has a size or has not, however it is turned. The size is that of the first
// page, unless the settings give one.
class GOVSelectByPageSize final : public GOVClass<GOVSelectByPageSize, GOVPageAnswer> {
 public:
  enum SelectType : std::int32_t { kDifferent, kSame };

  explicit GOVSelectByPageSize(SelectType type = kSame, GOPage::PageBoxType box = GOPage::kMediaBox);

  // Of upright sizes.
  static bool AreSame(const GSize& a, const GSize& b);
  bool Judge(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override {
    f("FirstPageAsReference", 1, firstPageAsReference_);
    f("SelectType", 2, type_);
    f("Size", 3, size_);
    f("BoxType", 4, box_);
  }

  bool firstPageAsReference_ = true;
  SelectType type_;
  GSize size_;
  GOPage::PageBoxType box_;
  GOVWork<std::optional<GSize>> firstSize_;
};

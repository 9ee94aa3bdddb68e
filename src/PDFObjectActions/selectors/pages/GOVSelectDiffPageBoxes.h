#pragma once

#include <cstdint>

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the pages, with all on them, whose first box is not larger than the second by just this much, as displayed.
class GOVSelectDiffPageBoxes final : public GOVClass<GOVSelectDiffPageBoxes, GOVPageAnswer> {
 public:
  explicit GOVSelectDiffPageBoxes(GOPage::PageBoxType first = GOPage::kMediaBox,
                                  GOPage::PageBoxType second = GOPage::kMediaBox, const GSize& difference = {});

  bool Judge(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override {
    f("Difference", 1, difference_);
    f("PageBoxType1", 2, first_);
    f("PageBoxType2", 3, second_);
  }

  GSize difference_;
  std::int32_t first_, second_;
};

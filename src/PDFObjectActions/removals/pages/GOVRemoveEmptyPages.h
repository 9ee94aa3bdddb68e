#pragma once

#include "PDFObjectActions/removals/pages/GOVDefaultRemovePages.h"
#include "PDFObjectLayer/page/GOPage.h"

// Removes the selected pages on which nothing is drawn, or nothing inside a box. Their attached files stay, with the
// page before each.
class GOVRemoveEmptyPages final : public GOVClass<GOVRemoveEmptyPages, GOVDefaultRemovePages> {
 public:
  explicit GOVRemoveEmptyPages(bool ignoreObjectsOutsideBox = false, GOPage::PageBoxType box = GOPage::kMediaBox);

  void ExpandInto(GOVisitorList& list) const override;
  Result RemovePage(GOPage& page) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override {
    f("IgnoreObjectsOutsidePageBox", 1, ignoreOutside_, 2, false);
    f("PageBox", 2, box_, 2, GOPage::kMediaBox);
  }

  static inline const GText kName{410043, "Remove empty page"};
  static inline const GText kFinding{4301022, "Removed empty pages"};
  static inline const GText kReadout{301022, "Removed empty pages"};

  bool ignoreOutside_;
  std::int32_t box_;
};

/*
 * Declares a check with two settings, whether to ignore what lies outside a box and which box,
 * which its selector is built from.
 */
#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the pages on which nothing is drawn, or nothing inside a box.
class GOVCheckEmptyPages final : public GOVClass<GOVCheckEmptyPages, GOVDefaultCheck> {
 public:
  explicit GOVCheckEmptyPages(bool ignoreObjectsOutsideBox = false, GOPage::PageBoxType box = GOPage::kMediaBox);

  void CheckBeginPage(GOPage& page) override;

 private:
  // Where the entries of old reports keep the page and its rectangle.
  static constexpr std::int32_t kOldPageTag = 16, kOldRectTag = 17;

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  // Both texts are announced, as the choice between them is made page by page.
  void CreateMessages() override {
    Message(kEmptyInBox);
    Message(kEmpty);
  }
  bool InterpretRecord(GrReportDataV1& data) override;

  static inline const GText kName{410497, "Check for empty pages"};
  static inline const GText kEmptyInBox{4301185, "Page is empty inside %PageBox%"};
  static inline const GText kEmpty{4301021, "Page is empty"};
  static inline const GText kReadout{301021, "Page %1 is empty"};

  bool ignoreOutside_;
  GOPage::PageBoxType box_;
};

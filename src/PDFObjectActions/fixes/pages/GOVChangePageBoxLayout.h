#pragma once

#include "PDFObjectActions/support/pages/GOVPageBoxLayout.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Rewrites the boxes of the pages that break the rules of a purpose.
class GOVChangePageBoxLayout final : public GOVClass<GOVChangePageBoxLayout, GOVDefaultChange> {
 public:
  using BoxOrder = GTable<GOPage::PageBoxType>;
  // For PDF/X: whether a page without trim and art box gets one, and how far outside its crop box as displayed, or its
  // media box when it has no other.
  struct MissingTrimBox {
    bool set;
    double left, right, top, bottom;
  };

  // The first box of the order that a page has is the page itself. The usual one is art, trim, crop, bleed, media.
  explicit GOVChangePageBoxLayout(const GOVPageBoxLayout& layout = {}, const MissingTrimBox& trim = {},
                                  const BoxOrder* order = nullptr);

  Result ChangeBeginPage(GOPage& page) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  std::int32_t WriteVersion(std::int32_t) const override { return layout_.GetSettingsVersion(); }
  void CreateMessages() override { Constant("BoxLayoutType", layout_.GetWords()); }
  GRect GetReference(const GOPage& page) const;
  void KeepCropped(GOPage& page) const;

  GOVPageBoxLayout layout_;
  MissingTrimBox trim_;
  BoxOrder order_;
};

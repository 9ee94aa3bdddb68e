#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Brings the rotation of all pages into a normal form. It stands for selectors and other fixes, which do the work.
class GOVChangeNormalizePageRotateKey final : public GOVClass<GOVChangeNormalizePageRotateKey, GOVDefaultChange> {
 public:
  // kByOrientation: every page is stored upright, and landscape ones are displayed turned.
  enum Method : std::int32_t { kApply, kByOrientation, kReset };

  explicit GOVChangeNormalizePageRotateKey(Method method = kApply, GOPage::PageBoxType box = GOPage::kTrimBox);

  void ExpandInto(GOVisitorList& list) const override;

 private:
  void Fields(GOVFields& f) override {
    f("NormalizeMethod", 1, method_);
    f("ReferenceBox", 2, box_, 2, GOPage::kMediaBox);
  }

  static inline const GText kName{473393, "Normalize Page Rotate Key"};

  Method method_;
  GOPage::PageBoxType box_;
};

#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"

// Says, for the visitors behind it, which box stands in for one that a page lacks.
class GOVChangePageBoxDefaults final : public GOVClass<GOVChangePageBoxDefaults, GOVSettings> {
 public:
  explicit GOVChangePageBoxDefaults(const GOPage::BoxFallbacks& fallbacks = {});

  void BeforePage() override;
  void BeginPage(GOPage& page) override { page.SetBoxFallbacks(fallbacks_); }
  void AfterPage() override { BeforePage(); }

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{473940, "Override page box defaults"};

  GOPage::BoxFallbacks fallbacks_;
};

#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the pages that are one separation of a composite page, with all on them.
class GOVSelectSeparatedPage final : public GOVClass<GOVSelectSeparatedPage, GOVPageAnswer> {
 public:
  GOVSelectSeparatedPage() : GOVClass({.certify = GOVCertify::kPageProperties, .barrier = GOVBarrier::kShares}) {}

  bool Judge(GOPage& page) override { return page.GetGAObject().Contains("SeparationInfo"_name); }
};

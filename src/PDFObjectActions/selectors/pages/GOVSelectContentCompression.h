#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects a page, but nothing on it, when one of its content streams is not compressed with Flate.
class GOVSelectContentCompression final : public GOVClass<GOVSelectContentCompression, GOVDefaultSelect> {
 public:
  GOVSelectContentCompression()
      : GOVClass({.id = 4215, .certify = GOVCertify::kDocumentEncoding, .barrier = GOVBarrier::kShares}) {}

  bool SelectBeginPage(GOPage& page) override;
};

#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects, at its end, a document with a stream that is not compressed as well as it could be.
class GOVSelectModernCompression final : public GOVClass<GOVSelectModernCompression, GOVDefaultSelect> {
 public:
  explicit GOVSelectModernCompression(bool uncompressedAllowed)
      : GOVClass({.id = 4214, .certify = GOVCertify::kDocumentEncoding, .barrier = GOVBarrier::kShares}),
        uncompressedAllowed_(uncompressedAllowed) {}
  bool SelectEndVisitDocument(GODocument& document) override;

 private:
  bool uncompressedAllowed_;
};

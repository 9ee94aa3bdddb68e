#pragma once

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document, and all that it holds, whose file has something in front of its header.
class GOVSelectHeaderGarbage final : public GOVClass<GOVSelectHeaderGarbage, GOVDocumentAnswer> {
 public:
  GOVSelectHeaderGarbage()
      : GOVClass({.id = 4515, .name = kName, .certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}) {}
  bool Judge(GODocument& document) override;

 private:
  static inline const GText kName{492976, "Select if unreadable data is found in front of the PDF header signature"};
};

// Selects a document, and all that it holds, whose header does not show transfer programs that the file is binary.
class GOVSelectHighASCIIBytesInHeader final : public GOVClass<GOVSelectHighASCIIBytesInHeader, GOVDocumentAnswer> {
 public:
  GOVSelectHighASCIIBytesInHeader()
      : GOVClass({.id = 4609, .name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}) {}
  bool Judge(GODocument& document) override;

 private:
  static inline const GText kName{492978, "Select if document does not have enough high-ASCII bytes in the PDF header"};
};

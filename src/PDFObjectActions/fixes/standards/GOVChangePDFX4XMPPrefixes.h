#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Writes a document's XMP metadata anew, with the prefixes that PDF/X-4 prescribes.
class GOVChangePDFX4XMPPrefixes final : public GOVClass<GOVChangePDFX4XMPPrefixes, GOVDefaultChange> {
 public:
  GOVChangePDFX4XMPPrefixes();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{433325, "Set correct document XMP name spaces"};
  static inline const GText kFinding{4310390, "Fixed prefixes in document XMP metadata"};
};

#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives a document a new identity in its XMP metadata.
class GOVChangeXMPFileIdentifiers final : public GOVClass<GOVChangeXMPFileIdentifiers, GOVDefaultChange> {
 public:
  GOVChangeXMPFileIdentifiers();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{433305, "Set XMP file identifiers"};
  static inline const GText kFinding{4310375, "XMP file identifiers set"};
};

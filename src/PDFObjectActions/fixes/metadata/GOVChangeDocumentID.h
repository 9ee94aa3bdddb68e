#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Has the next save complete a document's file identifier.
class GOVChangeDocumentID final : public GOVClass<GOVChangeDocumentID, GOVDefaultChange> {
 public:
  GOVChangeDocumentID();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{433185, "Add unique document IDs"};
  static inline const GText kFinding{4309945, "Added unique document IDs"};
};

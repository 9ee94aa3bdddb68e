#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Stores the XMP metadata of the document and its objects without compression, as the first part of PDF/A demands it.
// Only the sets of the standards have it.
class GOVChangeMetadataFilters final : public GOVClass<GOVChangeMetadataFilters, GOVDefaultChange> {
 public:
  GOVChangeMetadataFilters();
  Result ChangeEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{473681, "Store metadata without compression"};
  static inline const GText kFinding{4380431, "Removed the compression of metadata"};
};

#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Brings a document's Info dictionary and XMP metadata into step; the newer side holds.
class GOVChangeMetadataConsistent final : public GOVClass<GOVChangeMetadataConsistent, GOVDefaultChange> {
 public:
  explicit GOVChangeMetadataConsistent(bool allowMultipleAuthors = true);
  Result ChangeDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("AllowMultipleAuthors", 1, allowMultipleAuthors_, 2, true); }

  static inline const GText kName{494450, "Make document metadata consistent"};
  static inline const GText kFinding{4310165, "Made standard metadata consistent"};

  bool allowMultipleAuthors_;
};

#pragma once

#include "PDFObjectActions/support/GOVDocumentAlone.h"
#include "PDFObjectActions/support/metadata/GOVMetadataConsistency.h"

// Selects a document whose Info dictionary and XMP metadata disagree.
class GOVSelectMetadataConsistent final : public GOVClass<GOVSelectMetadataConsistent, GOVDocumentAlone> {
 public:
  explicit GOVSelectMetadataConsistent(const GOVMetadataConsistency& rules = {});
  bool Judge(GODocument& document) override {
    return !rules_.FindDifferences(document).empty() || rules_.Differs(document, "Copyright"_name);
  }

 private:
  void Fields(GOVFields& f) override { rules_.Fields(f); }

  static inline const GText kName{494445, "Select if document metadata is inconsistent"};

  GOVMetadataConsistency rules_;
};

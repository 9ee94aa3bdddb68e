/*
 * Declares a document check that holds a set of consistency rules and the texts for what they
 * find. The rules are both the check's settings and its comparing part: they are copied in at
 * construction, list their own fields and are asked once for each document.
 */
#pragma once

#include "PDFObjectActions/support/metadata/GOVMetadataConsistency.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports each entry in which a document's Info dictionary and XMP metadata disagree.
class GOVCheckMetadataConsistent final : public GOVClass<GOVCheckMetadataConsistent, GOVDefaultCheck>,
                                         public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckMetadataConsistent(const GOVMetadataConsistency& rules = {});
  void CheckDocument(GODocument& document) override;

 private:
  // The check has no fields besides those of the rules.
  void Fields(GOVFields& f) override { rules_.Fields(f); }

  static inline const GText kName{494440, "Check if document metadata is consistent"};
  static inline const GText kMissingFromInfo{4310162, "%[]InfoType% is missing from info dictionary"};
  static inline const GText kWrongType{4310163, "%[]InfoType% in document XMP metadata has invalid type"};
  static inline const GText kSeveralAuthors{4310156,
                                            "Multiple creators %Creators% do not match single Author %Author%"};

  GOVMetadataConsistency rules_;
};

/*
 * Declares a check that runs on the document, its pages and its annotations, with one switch that
 * decides whether A entries of fields and widgets count beside AA entries.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports where a document has actions that events start, and, if wanted, fields that have any action.
class GOVCheckAdditionalActions final : public GOVClass<GOVCheckAdditionalActions, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // With the default, a button whose only entry is A passes, while one with AA is reported.
  explicit GOVCheckAdditionalActions(bool withFieldActions = false);
  void CheckDocument(GODocument& document) override;
  void CheckBeginPage(GOPage& page) override;
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override { f("WithFieldActions", 1, withFieldActions_, 2, false); }

  static inline const GText kName{433380, "Check for additional actions"};
  static inline const GText kFinding{4310485, "Additional actions entry found in %[]AALocation%"};
  static inline const GText kCatalog{4310486, "document catalog"};
  static inline const GText kAnnotation{4310487, "annotation"};
  static inline const GText kPage{4310488, "page"};
  static inline const GText kForm{4310489, "interactive form"};

  bool withFieldActions_;
};

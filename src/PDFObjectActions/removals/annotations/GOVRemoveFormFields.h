#pragma once

#include <unordered_set>

#include "PDFObjectActions/support/annotations/GOVAnnotationStructure.h"
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Takes the selected form fields from their pages and out of the form, which goes with the last of them.
class GOVRemoveFormFields final : public GOVClass<GOVRemoveFormFields, GOVDefaultRemoveBase> {
 public:
  // `alsoUnshown`: a form goes, too, that had no field on any page, such as one with an invisible signature.
  explicit GOVRemoveFormFields(bool alsoUnshown = true);
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { structure_.Reset(); }
  void BeforePage() override { taken_.Reset(); }
  Result RemoveAnnotation(GOAnnotation& annotation) override;
  void EndPage(GOPage& page) override;
  void EndVisitDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static inline const GText kName{492475, "Remove form fields"};
  static inline const GText kFinding{4308459, "Removed form fields"};
  static inline const GText kReadout{308459, "Removed form fields"};

  bool alsoUnshown_;
  GOVWork<bool> tookFields_;
  GOVWork<GOVAnnotationStructure> structure_;
  GOVWork<std::unordered_set<GAObject>> taken_;  // the fields of the page, which leave it together
};

#pragma once

#include <unordered_set>

#include "PDFObjectActions/support/annotations/GOVAnnotationStructure.h"
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Takes the selected form fields from their pages and out of the form, which goes with the last of them. Without a form
// a widget is no field, and stays.
class GOVRemoveFormFields final : public GOVClass<GOVRemoveFormFields, GOVDefaultRemoveBase> {
 public:
  GOVRemoveFormFields();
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

  GOVWork<GOVAnnotationStructure> structure_;
  GOVWork<std::unordered_set<GAObject>> taken_;  // the fields of the page, which leave it together
};

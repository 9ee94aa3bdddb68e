#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports annotations that are to be printed, but have no appearance that a conversion could put on the page. Only the
// fixes of the standards have it, in front of what takes annotations off the page.
class GOVCheckNotPrinted final : public GOVClass<GOVCheckNotPrinted, GOVDefaultCheck> {
 public:
  GOVCheckNotPrinted();
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  static inline const GText kName{473696, "Check for annotations that will not be printed"};
  static inline const GText kFinding{4310801,
                                     "Annotation of type %AnnotationType% has no appearance and will not be printed"};
};

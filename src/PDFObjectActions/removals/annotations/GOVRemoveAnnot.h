#pragma once

#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Takes the selected annotations from their pages, each with the window that shows its text.
class GOVRemoveAnnot final : public GOVClass<GOVRemoveAnnot, GOVDefaultRemoveBase> {
 public:
  GOVRemoveAnnot();

  Result RemoveAnnotation(GOAnnotation& annotation) override;

  // The removal alone. False for one that is on no page.
  static bool RemoveFromPage(GOAnnotation& annotation);

 private:
  static inline const GText kName{441030, "Remove annotation"};
  static inline const GText kFinding{4308122, "Removed annotation"};
  static inline const GText kReadout{308122, "Removed annotation"};
};

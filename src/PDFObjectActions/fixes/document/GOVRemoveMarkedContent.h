#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes objects out of the marked content in which they stand, and deletes marked points.
class GOVRemoveMarkedContent final : public GOVClass<GOVRemoveMarkedContent, GOVDefaultChange> {
 public:
  GOVRemoveMarkedContent();
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeContentElement(GOContentObject& object) override;
  Result ChangeClippingGroup(GOClippingGroup&) override { return kUnchanged; }
  Result ChangeMark(GOMark& mark) override;

 private:
  static inline const GText kName{492470, "Remove marked content"};
  static inline const GText kFinding{4308457, "Removed marked content"};
  static inline const GText kReadout{308457, "Removed marked content"};
};

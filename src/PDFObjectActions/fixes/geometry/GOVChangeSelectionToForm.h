#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Puts the selected objects of each page into one new form, an isolated group in front of everything else. They keep
// their order and their place; what lies in other forms stays there.
class GOVChangeSelectionToForm final : public GOVClass<GOVChangeSelectionToForm, GOVDefaultChange> {
 public:
  GOVChangeSelectionToForm();
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeBeginPage(GOPage& page) override;

 private:
  static inline const GText kName{410640, "Put selection in form"};
  static inline const GText kFinding{4309546, "Added selection to form"};
  static inline const GText kReadout{309316, "Added selection to form"};
};

#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Says that there is no colour management. It tests nothing: a profile item puts it into the run when that is so.
class GOVCheckICMPresent final : public GOVClass<GOVCheckICMPresent, GOVDefaultCheck> {
 public:
  GOVCheckICMPresent();
  // Whether the document is selected or not.
  void VisitDocument(GODocument&) override { Failure(kNotPresent); }

 private:
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492580, "Check for color management presence"};
  static inline const GText kNotPresent{4308465, "Color management is not present"};
  static inline const GText kReadout{308465, "Color management is not present"};
};

#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Brings the data of streams into the document that lie in other files of its folder.
class GOVChangeRemoveExternalStreams final : public GOVClass<GOVChangeRemoveExternalStreams, GOVDefaultChange> {
 public:
  GOVChangeRemoveExternalStreams();
  Result ChangeEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{433140, "Remove file specification from streams"};
  static inline const GText kFinding{4309990, "Embedded data of %Occurences% external streams"};
};

#pragma once

#include "VisitorFrameworkLayer/kinds/GOVRemove.h"

// Takes all objects out of their object streams, for readers before PDF 1.5.
class GOVRemoveComprObjStreams final : public GOVClass<GOVRemoveComprObjStreams, GOVDefaultRemoveBase> {
 public:
  GOVRemoveComprObjStreams();
  // Whether the document is selected or not.
  void VisitDocument(GODocument& document) override;
  // Whether there were any in one.
  static bool TakeAllOut(GODocument& document);

 private:
  static inline const GText kName{492990, "Remove object compression"};
  static inline const GText kFinding{4309110, "Removed object compression"};
  static inline const GText kReadout{309110, "Removed object compression"};
};

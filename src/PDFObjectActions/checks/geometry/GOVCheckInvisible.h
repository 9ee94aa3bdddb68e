#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports paths and texts that are neither filled nor stroked.
class GOVCheckInvisible final : public GOVClass<GOVCheckInvisible, GOVFindSelected<GOVAt::kPath | GOVAt::kText>> {
 public:
  GOVCheckInvisible();

 private:
  static inline const GText kName{405213, "Check for invisible objects without fill and stroke"};
  static inline const GText kFinding{4308433, "Document contains invisible objects"};
  static inline const GText kReadout{308433, "Document contains invisible objects"};
};

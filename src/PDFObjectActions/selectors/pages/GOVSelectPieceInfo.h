#pragma once

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects the pages on which a program has left data of its own, with all on them.
class GOVSelectPieceInfo final : public GOVClass<GOVSelectPieceInfo, GOVPageAnswer> {
 public:
  GOVSelectPieceInfo()
      : GOVClass({.id = 2083, .name = kName, .certify = GOVCertify::kPieceInfo, .barrier = GOVBarrier::kShares}) {}

  bool Judge(GOPage& page) override;

 private:
  static inline const GText kName{410586, "Select pages with PieceInfo"};
};

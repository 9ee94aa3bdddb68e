#pragma once

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Has viewers show the pixels of images, and of their masks, as they are. Only the sets of the standards have it.
class GOVChangeImageInterpolation final : public GOVClass<GOVChangeImageInterpolation, GOVDefaultChange> {
 public:
  GOVChangeImageInterpolation();
  Result ChangeImageInterface(GOImageInterface& image) override;
  void EndRun() override { images_.Reset(), masks_.Reset(); }

 private:
  bool TurnOffInMask(GOImage& image);

  static inline const GText kName{473693, "Turn off image interpolation"};
  static inline const GText kFinding{4310797, "Turned off image interpolation"};

  GOVWork<GOVImageMemo> images_, masks_;
};

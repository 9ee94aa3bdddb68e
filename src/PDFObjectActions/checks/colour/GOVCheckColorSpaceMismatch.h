#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports colours of another family than the blending space of the innermost group that has one.
class GOVCheckColorSpaceMismatch final : public GOVClass<GOVCheckColorSpaceMismatch, GOVDefaultCheck> {
 public:
  GOVCheckColorSpaceMismatch();
  void CheckElement(GOElement& element) override;

 private:
  static inline const GText kName{473840, "Check if the color spaces used match the blend colorspaces"};
  static inline const GText kFinding{
      473841, "There is a mismatch between the color space (%ColorSpace%) and the blend colorspace (%BlendSpace%)."};
};

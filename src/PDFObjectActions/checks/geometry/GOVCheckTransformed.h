/*
 * Declares three checks over elements and clips that get their results from a selector. Only the
 * rotation check has settings, so it alone overrides Fields and FieldsChanged; the other two are
 * complete once constructed.
 */
#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// The checks for elements and clips that are not plainly placed; GOVSelectTransformed.h says what each finds.
using GOVCheckTransformed = GOVFindSelected<GOVAt::kElement | GOVAt::kClip>;

class GOVCheckRotated final : public GOVClass<GOVCheckRotated, GOVCheckTransformed> {
 public:
  explicit GOVCheckRotated(std::int32_t angle = 0, bool allowRotation = false);

 private:
  void Fields(GOVFields& f) override {
    f("Angle", 0, angle_, 2);
    f("AllowRotation", 1, allowRotation_, 2);
  }
  // Must replace the selector, since that is what applies the two settings.
  void FieldsChanged() override;

  static inline const GText kName{410515, "Check for rotated objects"};
  static inline const GText kFinding{4301167, "Object is rotated"};
  // The readouts of the three checks speak of an image where the findings speak of an object, so
  // the two wordings are kept apart.
  static inline const GText kReadout{301118, "Image is rotated"};

  std::int32_t angle_;
  bool allowRotation_;
};

class GOVCheckSkewed final : public GOVClass<GOVCheckSkewed, GOVCheckTransformed> {
 public:
  GOVCheckSkewed();

 private:
  static inline const GText kName{410520, "Check for sheared objects"};
  static inline const GText kFinding{4301168, "Object is sheared"};
  static inline const GText kReadout{301119, "Image is sheared"};
};

class GOVCheckFlipped final : public GOVClass<GOVCheckFlipped, GOVCheckTransformed> {
 public:
  GOVCheckFlipped();

 private:
  static inline const GText kName{410430, "Check for flipped objects"};
  static inline const GText kFinding{4301169, "Object is flipped"};
  static inline const GText kReadout{301120, "Image is flipped"};
};

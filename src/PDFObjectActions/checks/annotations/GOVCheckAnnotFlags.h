/*
 * Declares a check on annotation flag bits that works both ways: one bool decides whether set
 * flags or missing ones are wrong.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports annotations that have one of the flags, or that lack a required one.
class GOVCheckAnnotFlags final : public GOVClass<GOVCheckAnnotFlags, GOVDefaultCheck>,
                                 public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // These are the bits of an annotation's F entry in PDF. CheckAnnotation compares them unshifted
  // with GetFlags, so the values must not change.
  enum Flag : std::uint32_t {
    kInvisible = 1 << 0,
    kHidden = 1 << 1,
    kPrint = 1 << 2,
    kNoZoom = 1 << 3,
    kNoRotate = 1 << 4,
    kNoView = 1 << 5,
    kReadOnly = 1 << 6,
    kLocked = 1 << 7,
    kToggleNoView = 1 << 8,
  };

  explicit GOVCheckAnnotFlags(std::uint32_t flags = kInvisible, bool required = false);
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;

  static inline const GText kName{433370, "Check annotation flags settings"};
  static inline const GText kFinding{4310460, "Annotation flag %AnnotationFlags% is not %OnOff%"};
  static inline const GText kOn{4310461, "On"};
  static inline const GText kOff{4310462, "Off"};

  // A mask of Flag values. Other bits reach the selector too, but have no word in a finding.
  std::uint32_t flags_;
  bool required_;
};

/*
 * Declares a check that is set up by a mask of annotation kinds. GOVSelectAnnotation has a part in
 * each step of the mask: it completes it after reading, finds the version to write for it, and
 * picks the annotations by it.
 */
#pragma once

#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports the annotations of some kinds.
class GOVCheckAnnotationType final : public GOVClass<GOVCheckAnnotationType, GOVDefaultCheck>,
                                     public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // Bits 0 to 27 and bit 30; bits 28, 29 and 31 are not set.
  static constexpr std::uint32_t kAllKinds = 0x4FFFFFFF;

  // Bits of GOAnnotation::Kind.
  explicit GOVCheckAnnotationType(std::uint32_t kinds = kAllKinds);
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  void Fields(GOVFields& f) override {
    f("Type", 1, kinds_);
    // Only after reading, since what a stored mask needs depends on the version it was stored
    // with.
    if (f.IsReading()) kinds_ = GOVSelectAnnotation::Complete(kinds_, f.GetVersion());
  }
  // The version follows from the kinds in the mask, whatever version is passed in.
  std::int32_t WriteVersion(std::int32_t) const override { return GOVSelectAnnotation::GetVersionFor(kinds_); }
  void FieldsChanged() override { SetSelector(std::make_unique<GOVSelectAnnotation>(kinds_)); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{400185, "Check annotations' type"};
  static inline const GText kFinding{4301124, "Document contains %AnnotationName% annotation(s)"};
  static inline const GText kCustom{4303018, "Custom"};
  static inline const GText kReadout{301124, "Document contains %1 annotation(s)"};
  static constexpr std::int32_t kOldSubtypeTag = 20;

  std::uint32_t kinds_;
};

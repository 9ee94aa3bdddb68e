/*
 * Declares a check that works either way round, for printed annotations or for the rest. It has no
 * CheckAnnotation of its own: the choice is left to the selector and the reporting to the base.
 */
#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the annotations that are printed, or the others.
class GOVCheckAnnotPrintSetting final
    : public GOVClass<GOVCheckAnnotPrintSetting, GOVFindSelected<GOVAt::kAnnotation>> {
 public:
  explicit GOVCheckAnnotPrintSetting(bool printed = true);

 private:
  void Fields(GOVFields& f) override { f("PrintSet", 1, printed_); }
  void FieldsChanged() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492680, "Check annotations' print setting"};
  static inline const GText kPrinted{4308488, "Annotation is set to print"};
  static inline const GText kNotPrinted{4308489, "Annotation is set to non-printing"};
  // Old entries have text ids of their own, 4000000 below the present ones: 308488 against
  // 4308488.
  static inline const GText kOldPrinted{308488, "Annotation is set to print"};
  static inline const GText kOldNotPrinted{308489, "Annotation is set to non-printing"};
  static constexpr std::int32_t kOldPrintedTag = 17;

  bool printed_;
};

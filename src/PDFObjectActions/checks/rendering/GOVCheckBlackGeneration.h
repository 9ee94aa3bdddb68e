/*
 * Declares the black generation check with a table of three variants. GOVPurposeVariants is given
 * the table and the purpose, so the class itself has just the selector to set.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVPurposeVariants.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports elements that have a black-generation function of their own.
class GOVCheckBlackGeneration final
    : public GOVClass<GOVCheckBlackGeneration, GOVPurposeVariants<GOVFindSelected<GOVAt::kElement>>> {
 public:
  explicit GOVCheckBlackGeneration(GOVPurpose purpose);

 private:
  void FieldsChanged() override;

  static inline const GText kName{400190, "Check for custom black generation"};
  // Each row holds an id, a finding and an old readout. The last two rows share one finding, as
  // %ObjectType% tells them apart, but need separate readouts because there the object type is
  // part of the wording.
  static inline const GOVPurposeVariant kVariants[] = {
      {1174,
       {4301136, "Custom black generation function is used"},
       {301136, "Custom black generation function is used"}},
      {1175,
       {4301106, "Custom black generation function is used for %ObjectType%"},
       {301106, "Custom black generation function is used for text or line art"}},
      {1176,
       {4301106, "Custom black generation function is used for %ObjectType%"},
       {301107, "Custom black generation function is used for image"}}};
};

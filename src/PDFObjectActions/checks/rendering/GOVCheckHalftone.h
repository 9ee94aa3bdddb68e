/*
 * Declares the halftone check, which combines purpose variants with a search for selected
 * elements. The purpose is a required argument because it decides which variant applies.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVPurposeVariants.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports elements that have a halftone of their own.
class GOVCheckHalftone final : public GOVClass<GOVCheckHalftone, GOVPurposeVariants<GOVFindSelected<GOVAt::kElement>>> {
 public:
  explicit GOVCheckHalftone(GOVPurpose purpose);

 private:
  void FieldsChanged() override;

  static inline const GText kName{410460, "Check for custom halftone"};
  // Rows 1172 and 1173 share finding 4301102 and differ in the readout, where the object type is
  // written out.
  static inline const GOVPurposeVariant kVariants[] = {
      {1171, {4301134, "Custom halftone is used"}, {301134, "Custom halftone is used"}},
      {1172,
       {4301102, "Custom halftone is used for %ObjectType%"},
       {301102, "Custom halftone is used for text or line art"}},
      {1173, {4301102, "Custom halftone is used for %ObjectType%"}, {301103, "Custom halftone is used for image"}}};
};

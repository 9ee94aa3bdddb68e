/*
 * Declares the halftone counterpart of the other state entry removals, with one variant for each
 * purpose.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVRemoveStateEntry.h"

// Leaves the halftone of elements to the device.
class GOVChangeRemoveHT final : public GOVClass<GOVChangeRemoveHT, GOVRemoveStateEntry> {
 public:
  explicit GOVChangeRemoveHT(GOVPurpose purpose);
  Result ChangeElement(GOElement& element) override;

 private:
  static inline const GText kName{410045, "Remove halftone"};
  // The rows stand in the order in which the purposes are registered: all, text or line art,
  // images.
  static inline const GOVPurposeVariant kVariants[] = {
      {1025, {4301135, "Removed custom halftone"}, {301135, "Removed custom halftone"}},
      {1026,
       {4301104, "Removed custom halftone for %ObjectType%"},
       {301104, "Removed custom halftone for text or line art"}},
      {1027, {4301104, "Removed custom halftone for %ObjectType%"}, {301105, "Removed custom halftone for image"}}};
};

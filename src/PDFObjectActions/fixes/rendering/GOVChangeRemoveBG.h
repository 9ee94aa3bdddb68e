/*
 * Declares a change that comes in three variants, for all elements, for text or line art and for
 * images, told apart by the purpose given to the constructor.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVRemoveStateEntry.h"

// Leaves the black generation of elements to the device.
class GOVChangeRemoveBG final : public GOVClass<GOVChangeRemoveBG, GOVRemoveStateEntry> {
 public:
  explicit GOVChangeRemoveBG(GOVPurpose purpose);
  Result ChangeElement(GOElement& element) override;

 private:
  static inline const GText kName{410035, "Remove black generation"};
  // The last two rows share finding 4301108, where %ObjectType% tells them apart; their other
  // texts name the objects outright.
  static inline const GOVPurposeVariant kVariants[] = {
      {1028,
       {4301137, "Removed custom black generation function"},
       {301137, "Removed custom black generation function"}},
      {1029,
       {4301108, "Removed custom black generation function for %ObjectType%"},
       {301108, "Removed custom black generation function for text or line art"}},
      {1030,
       {4301108, "Removed custom black generation function for %ObjectType%"},
       {301109, "Removed custom black generation function for image"}}};
};

/*
 * Declares the change for undercolor removal functions, whose purpose, fixed at construction,
 * decides which elements it touches and which ids and texts it reports with.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVRemoveStateEntry.h"

// Leaves the undercolour removal of elements to the device.
class GOVChangeRemoveUCR final : public GOVClass<GOVChangeRemoveUCR, GOVRemoveStateEntry> {
 public:
  explicit GOVChangeRemoveUCR(GOVPurpose purpose);
  Result ChangeElement(GOElement& element) override;

 private:
  static inline const GText kName{410055, "Remove undercolor removal"};
  // Text or line art and images share finding 4301112 and differ there by %ObjectType%, but each
  // has its own id and its own last text.
  static inline const GOVPurposeVariant kVariants[] = {
      {1031,
       {4301139, "Removed custom undercolor removal function"},
       {301139, "Removed custom undercolor removal function"}},
      {1032,
       {4301112, "Removed custom undercolor removal function for %ObjectType%"},
       {301112, "Removed custom undercolor removal function for text or line art"}},
      {1033,
       {4301112, "Removed custom undercolor removal function for %ObjectType%"},
       {301113, "Removed custom undercolor removal function for image"}}};
};

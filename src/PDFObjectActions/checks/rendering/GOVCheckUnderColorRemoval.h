/*
 * Supplies the texts of the undercolour-removal check, while a selector chooses the elements and
 * the GOVFindSelected base files the findings.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVPurposeVariants.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports elements that have an undercolour-removal function of their own.
class GOVCheckUnderColorRemoval final
    : public GOVClass<GOVCheckUnderColorRemoval, GOVPurposeVariants<GOVFindSelected<GOVAt::kElement>>> {
 public:
  explicit GOVCheckUnderColorRemoval(GOVPurpose purpose);

 private:
  void FieldsChanged() override;

  static inline const GText kName{410465, "Check for custom undercolor removal"};
  // The variants share kName, so a row holds just its id and two report texts. Text 4301110 serves
  // two rows, as its placeholder takes the object type.
  static inline const GOVPurposeVariant kVariants[] = {
      {1177,
       {4301138, "Custom undercolor removal function used"},
       {301138, "Custom undercolor removal function is used"}},
      {1178,
       {4301110, "Custom undercolor removal function is used for %ObjectType%"},
       {301110, "Custom undercolor removal function is used for text or line art"}},
      {1179,
       {4301110, "Custom undercolor removal function is used for %ObjectType%"},
       {301111, "Custom undercolor removal function is used for image"}}};
};

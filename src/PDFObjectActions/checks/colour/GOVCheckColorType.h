#pragma once

#include "PDFObjectActions/selectors/colour/GOVSelectColorType.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports the objects of one class that are painted in one type of colour; its ID follows from the two.
class GOVCheckColorType final : public GOVClass<GOVCheckColorType, GOVForwardToSelector<GOVSelectColorType>>,
                                public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  using ElementType = GOVSelectColorType::ElementType;
  using ColorType = GOVSelectColorType::ColorType;

  // `carried` is only stored.
  GOVCheckColorType(ElementType elements, ColorType type, bool carried = false, bool ignoreDeviceNProcessColors = true);
  void SetSpecialColorRangeIncludesICC(bool includes);

  GString GetDescription() const override;
  void CheckTransparencyGroup(GOTransparencyGroup& group) override;
  void CheckBeginForm(GOForm& form) override;
  void CheckElement(GOElement& element) override;

 private:
  std::int32_t VariantID() const override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  ElementType GetElementType() const { return GetOwnSelector().GetElementType(); }
  ColorType GetColorType() const { return GetOwnSelector().GetColorType(); }
  // `forEachSpace(use)` hands the spaces of the current object to `use`.
  void Report(const auto& forEachSpace);
};

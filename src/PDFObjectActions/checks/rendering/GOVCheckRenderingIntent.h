/*
 * Declares the check for rendering intents, whose three settings decide both which elements its
 * selector picks and which text is reported. With the defaults it reports images whose intent is
 * not absolute colorimetric.
 */
#pragma once

#include "PDFObjectActions/selectors/rendering/GOVSelectByRenderingIntent.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports elements whose rendering intent does not meet a requirement.
class GOVCheckRenderingIntent final : public GOVClass<GOVCheckRenderingIntent, GOVDefaultCheck>,
                                      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  using Selector = GOVSelectByRenderingIntent;

  // `elements`: GOVElementBits.
  explicit GOVCheckRenderingIntent(std::int32_t elements = GOVElementBits::kImages,
                                   const GBuffer& intent = GOIntentName::kAbsoluteColorimetric.GetText(),
                                   Selector::Condition requirement = Selector::kIs);
  void CheckElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  std::int32_t elements_;
  GBuffer intent_;
  // What an element should satisfy, not what gets reported: the selector is built with the
  // opposite condition.
  Selector::Condition requirement_;
};

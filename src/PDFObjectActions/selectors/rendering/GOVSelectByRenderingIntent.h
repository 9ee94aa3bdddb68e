/*
 * Declares a selector whose three settings are an intent, the kinds of element to look at and a
 * condition. The conditions come in pairs of a test and its negation, which Opposite relies on.
 */
#pragma once

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements by their rendering intent.
class GOVSelectByRenderingIntent final : public GOVClass<GOVSelectByRenderingIntent, GOVDefaultSelect> {
 public:
  // An element without an intent counts as valid.
  enum Condition : std::int32_t { kIs = 6969, kIsNot, kIsSet, kIsNotSet, kIsValid, kIsNotValid };
  static constexpr Condition Opposite(Condition condition) {
    // Flips the lowest bit of the offset from kIs: kIsValid has offset 4, which becomes 5,
    // kIsNotValid. A new condition must therefore be added together with its negation, at the end.
    return static_cast<Condition>(kIs + ((condition - kIs) ^ 1));
  }

  // `elements`: GOVElementBits.
  explicit GOVSelectByRenderingIntent(const GBuffer& intent = GOIntentName::kAbsoluteColorimetric.GetText(),
                                      std::int32_t elements = GOVElementBits::kImages, Condition condition = kIs);
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{405270, "Select by rendering intent"};

  // Used only by kIs and kIsNot.
  GBuffer intent_;
  std::int32_t elements_;
  Condition condition_;
};

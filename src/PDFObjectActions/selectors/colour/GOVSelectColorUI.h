#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVPickedColors.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects paths, texts and image masks that are painted in just the colours that the user picked.
class GOVSelectColorUI final : public GOVClass<GOVSelectColorUI, GOVDefaultSelect> {
 public:
  using State = GOVPickedColors::State;

  // Unless `exact`, a Separation colour stands for all its tints.
  explicit GOVSelectColorUI(State state = GOVPickedColors::kFill, const GOColor& fill = {}, const GOColor& stroke = {},
                            bool exact = true);

  bool SelectElement(GOElement& element) override;
  GString GetDescription() const override;
  bool CheckSettings(GString&) const override { return colors_.IsComplete(); }

 private:
  void Fields(GOVFields& f) override;
  bool Matches(const GOColor& color, GOVSide side) const;

  static inline const GText kName{410260, "Select color"};
  // By State.
  static inline const GText kDescriptions[] = {{410264, "Select nothing"},
                                               {410261, "Select fill color"},
                                               {410262, "Select stroke color"},
                                               {410263, "Select fill and stroke color"}};

  GOVPickedColors colors_;
  bool exact_;
};

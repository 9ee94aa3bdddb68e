/*
 * Declares a fix that holds its colours twice: as settings, which are stored and checked, and as
 * copies made for one run. The handlers paint with the copies, while the settings still decide
 * which sides are changed.
 */
#pragma once

#include "PDFObjectActions/support/colour/GOVPickedColors.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Paints paths, texts and image masks in the colours that the user picked. A shading takes a fill that is a gradient.
class GOVChangeColorUI final : public GOVClass<GOVChangeColorUI, GOVDefaultChange> {
 public:
  GOVChangeColorUI();
  // Sets one side only; the other stays without a picked colour.
  GOVChangeColorUI(const GOColor& color, bool fill);

  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  void BeginRun() override;
  void EndRun() override { inDocument_.Reset(); }
  Result ChangeElement(GOElement& element) override;
  Result ChangeShading(GOShading& shading) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{410200, "Change color"};
  // By state.
  static inline const GText kDescriptions[] = {{410204, "Do not change color"},
                                               {410201, "Change fill color"},
                                               {410202, "Change stroke color"},
                                               {410203, "Change fill and stroke color"}};
  static inline const GText kFinding{4308127, "Changed color"};
  static inline const GText kReadout{308127, "Changed color"};
  static inline const GText kInvalidColor{494110, "Line %1: Color is invalid"};

  GOVPickedColors colors_;
  // Filled by BeginRun and emptied by EndRun, so that no colour of one document reaches the next.
  GOVWork<GOVPickedColors> inDocument_;
};

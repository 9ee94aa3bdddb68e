#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects stroked paths and texts by the width that their lines have on the page.
class GOVSelectLineWidth final : public GOVClass<GOVSelectLineWidth, GOVDefaultSelect> {
 public:
  explicit GOVSelectLineWidth(GComparatorBase::Operator op = GComparatorBase::Less, double width = 1);

  // Of a path or a text of the current content.
  static double GetVisualWidth(const GOElement& element, double lineWidth);
  // Within a small tolerance, unless the page has a rounding rule for line widths.
  static bool CompareWidths(double width, std::int32_t op, double limit);

  GString GetDescription() const override;
  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;

 private:
  void Fields(GOVFields& f) override {
    f("Operator", 1, operator_);
    f("RefVisualWidth", 2, width_);
  }

  static inline const GText kName{400115, "Select by line weight"};
  static inline const GText kDescription{400116, "Select if line weight is %1 %2"};

  std::int32_t operator_;
  double width_;
};

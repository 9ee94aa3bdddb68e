#pragma once

#include <optional>

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects strokes, or filled rectangles, that are narrower on the page than a limit.
class GOVSelectThinObject final : public GOVClass<GOVSelectThinObject, GOVDefaultSelect> {
 public:
  enum Type : std::int32_t { kStrokes, kFilledRectangles };

  // With `allowCombined`, what is stroked and filled in one colour is measured as a whole, whatever the type.
  explicit GOVSelectThinObject(Type type = kStrokes, bool allowCombined = false, double width = 1);
  bool SelectPath(GOPath& path) override { return IsThin(GetPathVisualWidth(path)); }
  bool SelectText(GOText& text) override { return IsThin(GetTextVisualWidth(text)); }

 private:
  using Width = std::optional<double>;  // none for what can't be measured

  void Fields(GOVFields& f) override {
    f("RefVisualWidth", 1, width_);
    f("ThinObjectType", 2, type_);
    f("AllowCombined", 3, allowCombined_);
  }
  Width GetPathVisualWidth(const GOPath& path) const;
  Width GetTextVisualWidth(const GOText& text) const;
  bool IsThin(Width width) const;

  static inline const GText kName{473780, "Select thin objects"};

  Type type_;
  bool allowCombined_;
  double width_;
};

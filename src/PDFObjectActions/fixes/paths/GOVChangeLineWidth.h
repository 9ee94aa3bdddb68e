#pragma once

#include <algorithm>

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives the strokes of paths and texts a width on the page. Type 3 glyphs are left alone, and it says so:
// texts of all sizes share them.
class GOVChangeLineWidth final : public GOVClass<GOVChangeLineWidth, GOVDefaultChange> {
 public:
  explicit GOVChangeLineWidth(double width = 10);
  GString GetDescription() const override { return kDescription.Format(GString::FromLength(width_, 3)); }
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;

 private:
  void Fields(GOVFields& f) override { f("NewVisualLineWidth", 1, width_); }
  void FieldsChanged() override { width_ = std::max(width_, 0.0); }
  void CreateMessages() override { Constant("RequiredVisualLineWeight", GOVValue::Length(width_)); }
  template <class Element>
  Result Change(Element& element);

  static inline const GText kName{400055, "Change line weight"};
  static inline const GText kDescription{400056, "Change line weight to %1"};
  static inline const GText kFinding{4308117, "Changed line weight"};
  static inline const GText kReadout{308117, "Changed line weight"};

  static inline const GText kInGlyph{
      4311440, "Line weight was not changed in a Type 3 font, because its characters are used in several sizes"};

  double width_;
};

#pragma once

#include <optional>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Measures how high the small letters of texts are on the page, square to their baseline. It is a visitor's working
// state: it remembers the fonts.
class GOVXHeights {
 public:
  // Of a text of the current content; none when its font neither states it nor has such a letter.
  std::optional<double> MeasureXHeight(const GOTextBase& text);

 private:
  GOVFontMemo<double> fonts_;  // in glyph space
};

// Selects texts, clipping ones too, by their x-height.
class GOVSelectFontXHeight final : public GOVClass<GOVSelectFontXHeight, GOVDefaultSelect> {
 public:
  explicit GOVSelectFontXHeight(GComparatorBase::Operator op = GComparatorBase::Less, double xHeight = 4,
                                bool selectIfUnknown = false);
  GString GetDescription() const override;
  bool SelectTextBase(GOTextBase& text) override;

 private:
  void Fields(GOVFields& f) override {
    f("Operator", 1, operator_);
    f("XHeight", 2, xHeight_);
    f("SelectIfUnknown", 3, selectIfUnknown_);
  }

  static inline const GText kName{474130, "Select text by x-height"};
  static inline const GText kDescription{474131, "Select text if x-height is %1 %2"};

  std::int32_t operator_;
  double xHeight_;
  bool selectIfUnknown_;
  GOVWork<GOVXHeights> heights_;
};

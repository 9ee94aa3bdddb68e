#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Scales the boxes of a page, and mostly its content, so that one box is displayed with a size, or by factors.
class GOVChangeScaleEntirePage final : public GOVClass<GOVChangeScaleEntirePage, GOVDefaultChange> {
 public:
  // With any other value the content stays.
  enum Hint : std::int32_t { kKeepProportions, kKeepContentProportions, kStretch };
  enum Mode : std::int32_t { kAbsolute, kRelative };

  explicit GOVChangeScaleEntirePage(GOPage::PageBoxType box = GOPage::kCropBox, double width = kUsualSide,
                                    double height = kUsualSide, Hint hint = kKeepProportions, bool scaleContent = true,
                                    Mode mode = kAbsolute);

  Result ChangeBeginPage(GOPage& page) override;

 private:
  static constexpr double kUsualSide = 100;

  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  static inline const GText kName{410645, "Scale to fit page size"};
  static inline const GText kFinding{4310565, "Scaled %ScaleContent%"};
  static inline const GText kPageWord{4310566, "page"};
  static inline const GText kBoxesWord{4310567, "page boxes"};

  GOPage::PageBoxType box_;
  GSize size_{kUsualSide, kUsualSide}, factors_{1, 1};
  Hint hint_;
  bool scaleContent_;
  Mode mode_;
};

#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects pages by a property of their boxes; and all on them, unless the page alone is asked for.
class GOVSelectByPageBoxProps final : public GOVClass<GOVSelectByPageBoxProps, GOVPageAnswer> {
 public:
  enum Option : std::int32_t { kDefined = 666, kDefinedAndDifferent, kTooLarge, kBleedDistance };
  // What kDefinedAndDifferent takes in the place of a box.
  enum Pair : std::int32_t { kTrimAndCropBox = 101, kTrimAndArtBox };

  // The bleed box is measured around `secondBox`; `compare` is an operator of GComparatorBase.
  explicit GOVSelectByPageBoxProps(bool pageObjectOnly = true, Option option = kDefined,
                                   std::int32_t box = GOPage::kCropBox, std::int32_t secondBox = GOPage::kCropBox,
                                   double points = 0, std::int32_t compare = GComparatorBase::Less,
                                   bool ifNotDefined = true);

  static GComparatorBase::Operator ToOperator(std::int32_t compare);
  bool Judge(GOPage& page) override;
  bool SelectObject(GOObject& object) override { return !pageObjectOnly_ && GOVPageAnswer::SelectObject(object); }

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{405150, "Select page by its page box properties"};

  bool pageObjectOnly_;
  Option option_;
  std::int32_t box_, secondBox_;
  double points_;
  std::int32_t compare_;
  bool ifNotDefined_;
};

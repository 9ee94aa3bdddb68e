#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVComparator.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects pages, with all on them, by the size or the rectangle of a box as displayed.
class GOVSelectByPageBox final : public GOVClass<GOVSelectByPageBox, GOVPageAnswer> {
 public:
  // Any other value counts as kEqual.
  enum Relation : std::int32_t { kNotEqual, kEqual, kSmaller, kAtMost, kLarger, kAtLeast };
  static constexpr double kUsualPrecision = 5;

  // A rectangle is only equal or not.
  GOVSelectByPageBox(Relation relation, GOPage::PageBoxType box, const GRect& rect, double precision, bool invert);
  explicit GOVSelectByPageBox(Relation width = kNotEqual, Relation height = kNotEqual,
                              GOPage::PageBoxType box = GOPage::kTrimBox, const GSize& size = {},
                              double precision = kUsualPrecision, bool invert = false);

  // What is written is rounded: however small the precision is, a box equals itself.
  static GOVComparator Within(GComparatorBase::Operator op, double precision);
  static bool Holds(Relation relation, double value, double reference, double precision);
  bool Judge(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{494087, "Select by page size"};

  GOPage::PageBoxType box_;
  GRect rect_;
  GSize size_;
  bool checkSize_ = true;
  double precision_;
  Relation width_, height_;
  bool combineWithOr_ = false, invert_;
};

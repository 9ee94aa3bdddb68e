/*
 * Declares two selectors that judge images by numbers: one by placed resolution, whose settings
 * all sit in a condition shared with other code, and one by pixel size, which keeps its own number
 * and operator.
 */
#pragma once

#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects images, inline ones too, by the resolution at which they are placed.
class GOVSelectByImageResolution final : public GOVClass<GOVSelectByImageResolution, GOVDefaultSelect> {
 public:
  using Condition = GOVResolutionCondition;
  // By default images of any kind below 320 are selected.
  explicit GOVSelectByImageResolution(const Condition& condition = {Condition::kAnyImage, Condition::kLess, 320,
                                                                    kUpperLimit});
  GString GetDescription() const override { return condition_.Describe(kWithLimit, kWithRange); }
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override;
  // Fills the whole condition from the two values of the old layout, operator and limit.
  void ReadOldLayout(GOVFields& f);

  // Fields takes any version but this one for the old layout when it reads. If the number is
  // raised, settings stored as version 3 need a branch of their own there, or they would be
  // misread.
  static constexpr std::int32_t kVersion = 3, kUpperLimit = 400;
  static inline const GText kName{410680, "Select by image resolution"};
  static inline const GText kWithLimit{410692, "Select if resolution of %1 is %2 %3"};
  static inline const GText kWithRange{410693, "Select if resolution of %1 is %2 %3 and %4"};

  Condition condition_;
};

// Selects images whose width or height in pixels compares so.
class GOVSelectByImageSize final : public GOVClass<GOVSelectByImageSize, GOVDefaultSelect> {
 public:
  explicit GOVSelectByImageSize(std::int32_t size = 64, GComparatorBase::Operator op = GComparatorBase::Less);
  GString GetDescription() const override;
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override {
    f("Size", 1, size_);
    f("CompareOperator", 2, operator_);
  }

  static inline const GText kName{473900, "Select by image size"};
  static inline const GText kDescription{473901, "Select if image width or height is %1 %2 pixels"};

  // The operator is kept as a plain integer for the field and is cast back where it is compared.
  std::int32_t size_, operator_;
};

/*
 * Selects images by the resolution at which they are placed or by their size in pixels. The first
 * selector leaves most of the work to its condition, which decides what kinds of image it admits
 * and which value of the resolution counts, and it can still read settings stored in an older
 * layout. The second compares width and height directly.
 */
#include "PDFObjectActions/selectors/images/GOVSelectByImageResolution.h"

#include <cmath>

#include "PDFObjectActions/support/GOVOperatorTexts.h"

GOVSelectByImageResolution::GOVSelectByImageResolution(const Condition& condition)
    : GOVClass({.id = 4332,
                .name = kName,
                .certify = GOVCertify::kRenderingContent,
                .barrier = GOVBarrier::kShares,
                .version = kVersion}),
      condition_(condition) {
  Ready();
}

void GOVSelectByImageResolution::Fields(GOVFields& f) {
  if (f.IsReading() && f.GetVersion() != kVersion) return ReadOldLayout(f);
  f.Choice("ImageType", 4, condition_.kind, Condition::kAnyImage, Condition::kOneBit);
  f.Choice("Comparator", 3, condition_.relation, Condition::kLess, Condition::kNotEqual);
  f("Resolution1", 1, condition_.limit);
  f("Resolution2", 2, condition_.upperLimit);
}

void GOVSelectByImageResolution::ReadOldLayout(GOVFields& f) {
  // Indexed by the distance of the old operator from Less, so the order has to be that of
  // GComparatorBase: Greater, the last, finds `kMore`.
  constexpr Condition::Relation kRelations[] = {Condition::kLess,     Condition::kAtMost,  Condition::kEqual,
                                                Condition::kNotEqual, Condition::kAtLeast, Condition::kMore};
  GComparatorBase::Operator op = GComparatorBase::Less;
  f.Choice(nullptr, 1, op, GComparatorBase::Less, GComparatorBase::Greater);
  // The old layout has neither an image type nor a second limit, so these get fixed values. The
  // limit is kept until the next line reads it.
  condition_ = {Condition::kAnyImage, kRelations[op - GComparatorBase::Less], condition_.limit, kUpperLimit};
  f(2, condition_.limit);
}

bool GOVSelectByImageResolution::SelectImageInterface(GOImageInterface& image) {
  if (!condition_.Admits(image)) return false;
  const std::optional<GOImageResolution> resolution = GOVGetTellingResolution(image);
  // Without a resolution that tells something no relation holds, not even `kNotEqual`.
  if (!resolution) return false;
  if (condition_.relation > Condition::kAtLeast) return condition_.HoldsFor(*resolution);
  // Rounded to whole numbers first: with "less than 320", 319.4 counts as 319 and is selected,
  // while 319.6 counts as 320 and is not.
  return GComparator<double>(condition_.GetOperator())
      .Compare(std::round(condition_.Pick(*resolution)), condition_.limit);
}

GOVSelectByImageSize::GOVSelectByImageSize(std::int32_t size, GComparatorBase::Operator op)
    : GOVClass({.id = 4780, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      size_(size),
      operator_(op) {
  Ready();
}

GString GOVSelectByImageSize::GetDescription() const {
  return kDescription.Format(GOVComparisonWord(operator_), size_);
}

bool GOVSelectByImageSize::SelectImageInterface(GOImageInterface& image) {
  const GComparator<std::int32_t> comparison(static_cast<GComparatorBase::Operator>(operator_));
  const GOImageSize size = image.GetSize();
  // One side is enough: with "less than 64", an image of 50 by 1000 pixels is selected. With "not
  // equal", only one of exactly 64 by 64 is left out.
  return comparison.Compare(size.width, size_) || comparison.Compare(size.height, size_);
}

const GOVRegistration<GOVSelectByImageResolution> kRegisterSelectByImageResolution;
const GOVRegistration<GOVSelectByImageSize> kRegisterSelectByImageSize;

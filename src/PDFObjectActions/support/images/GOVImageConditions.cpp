/*
 * Decides whether images meet conditions on their kind, resolution and filters. Resolutions come
 * in pairs, one for each direction, so GOVGetTellingResolution first settles which directions mean
 * anything, and GOVResolutionCondition then picks the side that its relation depends on. Filters
 * are matched as bits of a set, on the image itself and on request also on its soft mask.
 */
#include "PDFObjectActions/support/images/GOVImageConditions.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {

const GText kImageKindWords[] = {{473885, "any image"}, {473886, "color or grayscale image"}, {473887, "1-bit image"}};
const GText kStrictlyBetweenWord{473883, "strictly between"}, kBetweenWord{473884, "between"};

bool CompareResolution(double value, GComparatorBase::Operator op, std::int32_t limit) {
  constexpr double kTolerance = 0.5;
  return GToleranceComparator(op, kTolerance).Compare(value, limit);
}

}  // namespace

bool GOVIsOneBitImage(const GOImageInterface& image) {
  // An image with 1 bit but several components counts as colour.
  return image.IsImageMask() || (image.GetBitsPerComponent() == 1 && image.GetComponentCount() == 1);
}

GSharedObject<GOImageResource> GOVGetMaskImage(const GOImageInterface& image) {
  const auto* const placed = dynamic_cast<const GOImage*>(&image);
  if (!placed) return nullptr;
  // A soft mask comes first, as it overrides a stencil mask in PDF. The result is null without a
  // mask, or if the mask isn't an image.
  const GSharedObject<GOXObjectResource> mask = placed->IsSoftMasked()      ? placed->GetSoftMask()
                                                : placed->IsStencilMasked() ? placed->GetStencilMask()
                                                                            : nullptr;
  return GSharedObject<GOImageResource>(dynamic_cast<GOImageResource*>(mask.Get()));
}

GOVPlainSides::GOVPlainSides(const GOImageInterface& image)
    : isWidthPlain(image.GetSize().width == 1), isHeightPlain(image.GetSize().height == 1) {
  // A single pixel across looks the same however far it is stretched, so the resolution in that
  // direction tells nothing. A mask with more pixels there does have detail to lose, and makes the
  // side count again.
  if (!isWidthPlain && !isHeightPlain) return;
  const GSharedObject<GOImageResource> mask = GOVGetMaskImage(image);
  if (!mask) return;
  const GOImageSize size = GOImage(mask).GetSize();
  isWidthPlain &= size.width == 1;
  isHeightPlain &= size.height == 1;
}

std::optional<GOImageResolution> GOVGetTellingResolution(const GOImageInterface& image) {
  const GOVPlainSides sides(image);
  if (sides.isWidthPlain && sides.isHeightPlain) return std::nullopt;
  // An image of 1 by 300 pixels may have 0.5 horizontally and 150 vertically; it then counts as
  // 150 in both. With both sides plain there is no resolution to judge.
  GOImageResolution resolution = image.GetPageResolution();
  if (sides.isWidthPlain) resolution.horizontal = resolution.vertical;
  if (sides.isHeightPlain) resolution.vertical = resolution.horizontal;
  return resolution;
}

bool GOVResolutionCondition::Admits(const GOImageInterface& image) const {
  return kind == kAnyImage || kind == (GOVIsOneBitImage(image) ? kOneBit : kColorOrGray);
}

GComparatorBase::Operator GOVResolutionCondition::GetOperator() const {
  using Op = GComparatorBase;
  // Indexed by the relation, so the order has to follow its enumerators. For ranges this is the
  // comparison with the lower limit.
  constexpr Op::Operator kOperators[] = {Op::Less,    Op::LessOrEqual,    Op::Greater, Op::GreaterOrEqual,
                                         Op::Greater, Op::GreaterOrEqual, Op::Equal,   Op::NotEqual};
  return kOperators[relation];
}

double GOVResolutionCondition::Pick(const GOImageResolution& resolution) const {
  const auto [x, y] = resolution;
  // One side that fits is enough, so the side most likely to fit is picked: of 100 and 300, "more
  // than 200" takes 300 and "less than 200" takes 100. For equality it is the side that equals the
  // limit, and y if x doesn't.
  if (relation == kEqual) return CompareResolution(x, GComparatorBase::Equal, limit) ? x : y;
  return relation == kMore || relation == kAtLeast || IsRange() ? std::max(x, y) : std::min(x, y);
}

bool GOVResolutionCondition::HoldsFor(const GOImageResolution& resolution) const {
  const auto [x, y] = resolution;
  // The exception: here both sides must differ from the limit.
  if (relation == kNotEqual)
    return CompareResolution(x, GetOperator(), limit) && CompareResolution(y, GetOperator(), limit);
  // A range holds when it overlaps the span between both sides: the larger one is compared with
  // the lower limit, the smaller one with the upper. For 150 to 300, a resolution of 100 by 200
  // fits, and one of 310 by 400 doesn't.
  const auto below = relation == kBetween ? GComparatorBase::LessOrEqual : GComparatorBase::Less;
  return CompareResolution(Pick(resolution), GetOperator(), limit) &&
         (!IsRange() || CompareResolution(std::min(x, y), below, upperLimit));
}

GString GOVResolutionCondition::Describe(const GText& withLimit, const GText& withRange) const {
  if (!IsRange()) return withLimit.Format(kImageKindWords[kind], GOVComparisonWord(GetOperator()), limit);
  return withRange.Format(kImageKindWords[kind], relation == kBetween ? kBetweenWord : kStrictlyBetweenWord, limit,
                          upperLimit);
}

bool GOVFilterSet::Matches(const GTable<GAFilter>& filters) const {
  // Data without filters match only the empty set. This has to come first, because all_of would
  // accept an empty list.
  if (filters.IsEmpty()) return bits == 0;
  const auto isInSet = [&](const GAFilter& filter) { return (bits & BitOf(filter.GetFilterType())) != 0; };
  return bits & kOnlyThese ? std::ranges::all_of(filters, isInSet) : std::ranges::any_of(filters, isInSet);
}

bool GOVFilterSet::FindMatch(const GOImageInterface& image, GTable<GAFilter>& filters) const {
  // The caller gets the filters that matched, from the image or from its mask; after a failure,
  // those looked at last.
  if (Matches(filters = image.GetFilters())) return true;
  const auto* placed = withSoftMasks ? dynamic_cast<const GOImage*>(&image) : nullptr;
  const GSharedObject<GOXObjectResource> mask = placed ? placed->GetSoftMask() : nullptr;
  const GSharedObject<GOImageResource> maskImage(dynamic_cast<GOImageResource*>(mask.Get()));
  return maskImage && Matches(filters = GOImage(maskImage).GetFilters());
}

void GOVFilterSet::Fields(GOVFields& f, const char* bitsKey, const char* softMasksKey) {
  enum Version : std::int32_t { kWithJPX = 2, kWithOnlyThese, kWithSoftMasks };
  f(bitsKey, 1, bits);
  f(softMasksKey, 2, withSoftMasks, kWithSoftMasks);
  // Each newer feature is tied to the version that brought it, with the condition under which it
  // is in use.
  f.Since(kWithOnlyThese, bits & kOnlyThese);
  // When older data are read, only the bits below that of JPX are kept.
  if (!f.Since(kWithJPX, bits & BitOf(kGAJPXFilter)) && f.IsReading()) bits &= BitOf(kGAJPXFilter) - 1;
}

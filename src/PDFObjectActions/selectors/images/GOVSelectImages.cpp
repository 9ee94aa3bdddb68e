/*
 * Selects images by their alternates, filters, compression ratio or type, or because an image is
 * all that a page shows. All but the last look at one image at a time and keep nothing between
 * calls. The last needs the whole page first: SelectBeginPage walks its elements and notes the
 * only one that shows, and SelectImageInterface then accepts that element alone, if it also fills
 * the trim box. The note is replaced when the next page begins.
 */
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"

#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"

GOVSelectImageAlternates::GOVSelectImageAlternates(bool defaultForPrintOnly)
    : GOVClass({.id = 3209, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      defaultForPrintOnly_(defaultForPrintOnly) {
  Ready();
}

bool GOVSelectImageAlternates::SelectImage(GOImage& image) { return image.HasAlternates(defaultForPrintOnly_); }

GOVSelectImageByFilterType::GOVSelectImageByFilterType(std::uint32_t filters, bool withSoftMasks)
    : GOVClass({.id = 3146, .name = kName, .certify = GOVFilterSet::kZones, .barrier = GOVBarrier::kShares}),
      set_{filters, withSoftMasks} {
  Ready();
}

bool GOVSelectImageByFilterType::SelectImageInterface(GOImageInterface& image) {
  GTable<GAFilter> filters;
  // Only whether something matches is of interest; the filters found are dropped.
  return set_.FindMatch(image, filters);
}

GOVSelectImageCompression::GOVSelectImageCompression(std::int32_t filterType, GComparatorBase::Operator op,
                                                     double ratio)
    : GOVClass({.id = 4207, .certify = GOVFilterSet::kZones, .barrier = GOVBarrier::kShares}),
      set_{GOVFilterSet::BitOf(filterType), false},
      operator_(op),
      ratio_(ratio) {}

bool GOVSelectImageCompression::SelectImageInterface(GOImageInterface& image) {
  // With no filter bit set nothing is selected. The ratio is asked for last, only for images whose
  // filters match.
  return set_.bits != 0 && set_.Matches(image.GetFilters()) &&
         GComparator<double>(operator_).Compare(image.GetCompressionRatio(), ratio_);
}

GOVSelectImageType::GOVSelectImageType(Type type)
    : GOVClass({.id = 1227, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      type_(type) {
  Ready();
}

void GOVSelectImageType::Fields(GOVFields& f) {
  f("ImageType", 1, type_);
  f.Since(2, type_ == kStencilMask);
  f.Since(3, type_ > kStencilMask);
}

GString GOVSelectImageType::GetDescription() const {
  // The words start at `kOneBit`; a type outside the range gets an empty word.
  return kDescription.Format(type_ >= kOneBit && type_ <= kIndexed ? kWords[type_ - kOneBit].ToString() : GString());
}

bool GOVSelectImageType::SelectImageInterface(GOImageInterface& image) {
  // Comes before the test for masks, so that a mask isn't turned away when one-bit images are
  // wanted.
  if (type_ == kOneBit) return GOVIsOneBitImage(image);
  // From here on a mask can match no type but `kStencilMask`, and the lines below deal with images
  // that are no masks.
  if (image.IsImageMask()) return type_ == kStencilMask;
  using Space = GOColorSpaceResource;
  const GSharedObject<Space> space = image.GetColorSpace();
  // An image without a color space belongs to no family.
  const auto is = [&](Space::ColorSpaceType family) { return space && space->GetFamily() == family; };
  if (type_ == kIndexed) return is(Space::kIndexed);
  // Only DeviceGray and CalGray count as gray. Everything else that isn't one-bit is color, even
  // an image without a color space. An indexed image therefore matches `kColor` as well as
  // `kIndexed`.
  return !GOVIsOneBitImage(image) && type_ == (is(Space::kDeviceGray) || is(Space::kCalGray) ? kGrayscale : kColor);
}

GOVSelectSingleImagePageImage::GOVSelectSingleImagePageImage()
    : GOVClass({.id = 4782, .name = kName, .certify = GOVCertify::kRenderingContent}) {}

bool GOVSelectSingleImagePageImage::SelectBeginPage(GOPage& page) {
  *page_ = {nullptr, GOVGetShownBox(page, GOPage::kTrimBox, false, GOPage::kDisplaySpace)};
  // Elements that merely cross the trim box count too, since they show on the page as much as
  // those inside it.
  GOVSelectHitElement region(page_->trimBox, false, true, false);
  region.SetClipHandling(GOVSelectHitElement::kClipUnlessHidden);
  region.SetHitType(GOVSelectHitElement::kInsideOrCrossing);
  const GOElement* last = nullptr;
  std::int32_t count = 0;
  const bool isWhole = GOVForEachPageElement(page, [&](const GOVPageElement& met) {
    // What a scan says lies invisibly on it, often in a form of its own: a form counts by what it shows.
    if (count > 1 || dynamic_cast<GOForm*>(&met.element) || GOVSelectInvisible::IsInvisible(met.element) ||
        !region.SelectElement(met.element)) {
      return;
    }
    last = &met.element;
    // Something within a form counts as two, which rules the page out at once. So a lone image on
    // the page gives 1, two images give 2, and an image in a form gives 2 as well.
    count += GOContextStack::GetForms().empty() ? 1 : 2;
  });
  // If the walk was not whole, another element might have been missed, so none is noted. What is
  // noted need not be an image; if it is a path, say, no image will match its address.
  if (isWhole && count == 1) page_->single = last;
  return false;
}

bool GOVSelectSingleImagePageImage::SelectImageInterface(GOImageInterface& image) {
  const GOElement& element = image.AsElement();
  if (&element != page_->single) return false;
  // Only what the clip leaves visible may count as covering the page. The box is in content space
  // and has to be transformed, because the trim box was taken in display space.
  GRect area = GOVGetClippedBoundingBox(false, GOVGetClippedBoundingBox::kNoLimit)
                   .ClipToVisible(element.GetBoundingBox(kGOContentSpace), element.GetClipping().Get());
  constexpr double kSliver = 0.5;  // of a pixel that a scan lacks on A4; Ghostscript also rounds page boxes
  return GOVBoxTests::IsInsideByRule(page_->trimBox, area.Transform(GOContextStack::GetBaseMatrix()), kSliver);
}

const GOVRegistration<GOVSelectImageAlternates> kRegisterSelectImageAlternates;
const GOVRegistration<GOVSelectImageByFilterType> kRegisterSelectImageByFilterType;
const GOVRegistration<GOVSelectImageType> kRegisterSelectImageType;
const GOVRegistration<GOVSelectSingleImagePageImage> kRegisterSelectSingleImagePageImage;

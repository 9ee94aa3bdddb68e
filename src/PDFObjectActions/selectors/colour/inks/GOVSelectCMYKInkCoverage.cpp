/*
 * Compares total ink with a reference in per cent. SelectElement tests each painted colour through
 * SelectColorCoverage until one fits, while SelectImageInterface measures the samples of images if
 * that is switched on, and skips masks, which are painted with a colour. Both ways use the same
 * reference and operator. Answers for images are shared through measured_, and hold only while the
 * global change count stands still.
 */
#include "PDFObjectActions/selectors/colour/inks/GOVSelectCMYKInkCoverage.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/inks/GOVImageInkAreaFinder.h"
#include "PDFObjectActions/support/inks/GOVInkWindow.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "pdf-core/objects/GAChangeCount.h"

GOVSelectCMYKInkCoverage::GOVSelectCMYKInkCoverage(std::int32_t reference, Operator op, bool selectWholeImage,
                                                   double windowWidth, double windowHeight)
    : GOVClass(
          {.id = 4334, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares, .version = 2}),
      reference_(reference),
      operator_(op),
      selectWholeImage_(selectWholeImage),
      windowWidth_(windowWidth),
      windowHeight_(windowHeight) {
  Ready();
}

void GOVSelectCMYKInkCoverage::Fields(GOVFields& f) {
  f("ReferenceCoverage", 1, reference_);
  f("CompareOperator", 2, operator_);
  f("SelectWholeImage", 5, selectWholeImage_);
  GOVInkWindowField(f, "WindowWidth", 3, windowWidth_);
  GOVInkWindowField(f, "WindowHeight", 4, windowHeight_);
}

GComparatorBase::Operator GOVSelectCMYKInkCoverage::GetComparatorCode() const {
  using enum GComparatorBase::Operator;
  // Follows the order of the Operator enum, which starts at 1: kLessOrEqual is 3 and finds its
  // code at index 2. The two lists have to be changed together.
  constexpr GComparatorBase::Operator kCodes[] = {Less, Greater, LessOrEqual, Equal, NotEqual, GreaterOrEqual};
  return operator_ >= kLess && operator_ <= kGreaterOrEqual ? kCodes[operator_ - kLess] : GComparatorBase::Operator{};
}

bool GOVSelectCMYKInkCoverage::SelectColorCoverage(const GOColor& color) const {
  const GOColorSpaceResource& space = *color.GetColorSpace();
  const GOColorSpaceResource::ColorSpaceType family = space.GetFamily();
  // The components of these colours are not amounts of ink, so the colour that they stand for is
  // measured instead. The conversion has to lead to another family, or the call could repeat
  // itself without end.
  if (family == GOColorSpaceResource::kIndexed || family == GOColorSpaceResource::kUncoloredTilingPattern) {
    const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
    return painted && painted->HasColorSpace() && painted->GetColorSpace()->GetFamily() != family &&
           SelectColorCoverage(*painted);
  }
  const GOVInkComponents inks(space);
  // A DeviceN colour of nothing but "None" is measured, as no ink.
  if ((!inks.HasInk() && family != GOColorSpaceResource::kDeviceN) || std::ssize(color.View()) < inks.GetCount()) {
    return false;
  }
  // CMYK 0.9, 0.8, 0.8, 0.9 comes to 340 per cent, which is above a reference of 300.
  return GOVInkLimit(GetComparatorCode(), reference_).IsMetBy(inks.Sum(color.View().data()));
}

bool GOVSelectCMYKInkCoverage::SelectImageCoverage(const GOImageInterface& image) {
  constexpr double kPointsPerInch = 72;
  const GOImageResolution resolution = image.GetPageResolution();
  // Turns points into pixels at the resolution that the image has on the page: 36 points at 300
  // pixels per inch are 36 * 300 / 72 = 150 pixels.
  const GIntSize window{GOVInkWindowPixels(windowWidth_ * resolution.horizontal / kPointsPerInch),
                        GOVInkWindowPixels(windowHeight_ * resolution.vertical / kPointsPerInch)};
  const GComparatorBase::Operator op = GetComparatorCode();
  const auto measure = [&] {
    return GOVImageInkAreaFinder(image).HasInkArea(window, {op ? op : GComparatorBase::Greater, reference_});
  };
  const auto* placed = dynamic_cast<const GOImage*>(&image);
  const GOColorSpaceRef space = image.GetColorSpace();
  // The key below needs an image resource and a colour space, so without either the image is
  // measured on every call.
  if (!placed || !space) return measure();

  // Creation numbers tell objects apart but not whether their content has changed, so any change
  // drops all the answers.
  if (measured_->changeCount != GAChangeCount::Get()) *measured_ = {GAChangeCount::Get(), {}};
  // The reference and the operator are not part of the key, so the answers hold only while these
  // settings stay as they are. The window is, since the same image may be placed at different
  // resolutions.
  const Measured::Key key{placed->GetImageResource().GetCreationNumber(), space->GetCreationNumber(), window.width,
                          window.height};
  const auto known = measured_->images.find(key);
  return known != measured_->images.end() ? known->second : measured_->images.emplace(key, measure()).first->second;
}

bool GOVSelectCMYKInkCoverage::SelectElement(GOElement& element) {
  return GOVPaints(element).AnyColor([this](const GOColor& color, GOVSide) { return SelectColorCoverage(color); });
}

bool GOVSelectCMYKInkCoverage::SelectImageInterface(GOImageInterface& image) {
  return selectWholeImage_ && !image.IsImageMask() && SelectImageCoverage(image);
}

const GOVRegistration<GOVSelectCMYKInkCoverage> kRegisterSelectCMYKInkCoverage;

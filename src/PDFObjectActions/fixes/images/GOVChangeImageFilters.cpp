/*
 * Changes how images look by running their samples through a filter: brightness and contrast, a
 * Gaussian blur or an unsharp mask. Brightness and contrast go through GOVSamples::Apply, while
 * the other two share FilterSamples, which first brings the samples into a form where values can
 * be mixed and then writes the result back in that form. The three classes run their work through
 * the images_ memo and report a change only when it does.
 */
#include "PDFObjectActions/fixes/images/GOVChangeImageFilters.h"

#include <cmath>

#include "BasicFrameworkCoreLayer/images/GImageBitExpander.h"
#include "BasicFrameworkCoreLayer/images/GImageUnsharpMask.h"
#include "PDFObjectActions/support/images/GOVImageBrightnessContrastFilter.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/images/GOImageIndexing.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"

namespace {

const GText kBrightnessName{473990, "Change image brightness and contrast"};
const GText kBrightnessDescription{473991, "Change the brightness and/or the contrast of an image"};
const GText kBrightnessIncreased{4311040, "Increased brightness by %Brightness%%%"};
const GText kBrightnessDecreased{4311041, "Decreased brightness by %Brightness%%%"};
const GText kContrastIncreased{4311042, "Increased contrast by %Contrast%%%"};
const GText kContrastDecreased{4311043, "Decreased contrast by %Contrast%%%"};
const GText kBlurName{474030, "Apply a gaussian blur to an image"};
const GText kBlurred{4311110, "Blurred image with radius %Radius%"};
const GText kSharpenName{474040, "Sharpen an image with unsharp mask"};
const GText kSharpened{4311120,
                       "Sharpened image with unsharp mask, amount %Amount%%%, radius %Radius%, threshold %Threshold%"};

std::int32_t WholePercent(double share) { return static_cast<std::int32_t>(std::fabs(share) * 100 + 0.5); }

// Samples of few bits as bytes that mean the same, which have room for the values between them.
class SamplesAsBytes final : public GImageStream {
 public:
  // The largest sample has to become 255. With 4 bits it is 15, so the step is 17 and a sample of
  // 8 becomes 136; with 2 bits the step is 85. The division leaves no remainder for 1, 2 or 4
  // bits.
  SamplesAsBytes(std::unique_ptr<GInStream> samples, const GImageLayout& layout)
      : GImageStream(std::make_unique<GImageBitExpander>(std::move(samples), layout), layout.GetRowSamples()),
        rowSamples_(layout.GetRowSamples()),
        step_(255 / layout.GetMaxSample()) {}
  std::unique_ptr<GInStream> Clone() const override {
    // The copy constructor is private, so make_unique could not reach it.
    return CheckClone(std::unique_ptr<GImageStream>(new SamplesAsBytes(*this)));
  }

 private:
  SamplesAsBytes(const SamplesAsBytes&) = default;
  std::int32_t ReadRow(std::uint8_t* out) override {
    // May be less than a row at the end of the data; only what was read is scaled and counted.
    const auto count = static_cast<std::int32_t>(ReadFully(GetSource(), out, rowSamples_));
    for (std::int32_t i = 0; i < count; ++i) out[i] = static_cast<std::uint8_t>(out[i] * step_);
    return count;
  }

  std::int32_t rowSamples_, step_;
};

// `make` gets a stream of samples with their layout, and answers the stream of the new ones.
template <class Make>
void FilterSamples(GOImageInterface& image, Make make) {
  // Comes before size, filters and samples are read, so that all of them belong to the unblended
  // image.
  GOVSamples::Unblend(image);
  const GOImageSize size = image.GetSize();
  const GTable<GAFilter> filters = image.GetEncodingFilters();
  // An image mask counts as having no colour space. It is therefore neither indexed nor widened to
  // bytes below, and keeps its single bit.
  const GOColorSpaceRef space = image.IsImageMask() ? nullptr : image.GetColorSpace();
  // Neighbouring indexes may stand for unrelated colours, so mixing them would give nonsense. Such
  // images are filtered in the colours of their base space.
  const bool isIndexed = space && space->GetFamily() == GOColorSpaceResource::kIndexed;
  const GOColorSpaceRef base = isIndexed ? space->GetBaseSpace() : nullptr;
  constexpr std::int32_t kLeastBits = 8;
  const std::int32_t components = isIndexed ? base->GetComponentCount() : image.GetComponentCount();
  const std::int32_t bits = image.GetBitsPerComponent();
  const bool isShallow = space && !isIndexed && bits < kLeastBits;
  // The form that the filter sees and that is written back. An indexed image of 4 bits over RGB
  // gets three components of 8 bits, a grey one of 4 bits gets one of 8, and 16 bits stay 16.
  const GImageLayout layout(size.width, size.height, components, isIndexed || isShallow ? kLeastBits : bits);
  std::unique_ptr<GInStream> samples = image.GetDataStream();
  // Takes the place of the stream of indexes opened above.
  if (isIndexed) samples = std::make_unique<GOImageDeIndexer>(image);
  if (isShallow) {
    // The stream reads the old depth, so it needs a layout with the image's own bits and not the
    // one made for the filter.
    samples =
        std::make_unique<SamplesAsBytes>(std::move(samples), GImageLayout(size.width, size.height, components, bits));
  }
  auto filtered = make(std::move(samples), layout);
  // Components and bits come from the layout, as they may differ from what the image had. The base
  // space is null unless the image was indexed.
  GOVSamples::Replace(image, {filtered, filters, size, layout.components, layout.bits, false, isIndexed}, base);
}

}  // namespace

GOVChangeImageBrightnessContrast::GOVChangeImageBrightnessContrast(double brightness, double contrast)
    : GOVClass({.id = 4790,
                .name = kBrightnessName,
                .description = kBrightnessDescription,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      brightness_(brightness),
      contrast_(contrast) {
  Ready();
}

void GOVChangeImageBrightnessContrast::Fields(GOVFields& f) {
  f("Brightness", 1, brightness_);
  f("Contrast", 2, contrast_);
}

void GOVChangeImageBrightnessContrast::CreateMessages() {
  // A value of 0 changes nothing and gets no message.
  if (brightness_ != 0) {
    Message(brightness_ > 0 ? kBrightnessIncreased : kBrightnessDecreased)
        .Constant("Brightness", WholePercent(brightness_));
  }
  if (contrast_ != 0) {
    Message(contrast_ > 0 ? kContrastIncreased : kContrastDecreased).Constant("Contrast", WholePercent(contrast_));
  }
}

GOVEdit::Result GOVChangeImageBrightnessContrast::ChangeImageInterface(GOImageInterface& image) {
  // A mask only says where paint goes and has no colours to brighten.
  if (image.IsImageMask()) return kUnchanged;
  const auto change = [&] {
    return GOVSamples::Apply(image, std::make_unique<GOVImageBrightnessContrastFilter>(brightness_, contrast_));
  };
  if (!images_->Change(image, change, GOVImageMemo::kSamples)) return kUnchanged;
  // The same tests as in CreateMessages, so a finding always has its message. One image can give
  // two findings, one for each setting.
  if (brightness_ != 0) Finding(brightness_ > 0 ? kBrightnessIncreased : kBrightnessDecreased);
  if (contrast_ != 0) Finding(contrast_ > 0 ? kContrastIncreased : kContrastDecreased);
  return kChanged;
}

GOVChangeImageGaussianBlur::GOVChangeImageGaussianBlur(double radius)
    : GOVClass({.id = 4795,
                .name = kBlurName,
                .finding = kBlurred,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      radius_(radius) {
  Ready();
}

GOVEdit::Result GOVChangeImageGaussianBlur::ChangeImageInterface(GOImageInterface& image) {
  const auto blur = [&] {
    FilterSamples(image, [&](std::unique_ptr<GInStream> samples, const GImageLayout& layout) {
      return GImageGaussianBlur(std::move(samples), layout, radius_);
    });
    // FilterSamples writes the samples anew whatever the radius is, so an image that gets here
    // counts as changed.
    return true;
  };
  return Changed(images_->Change(image, blur, GOVImageMemo::kSamples));
}

GOVChangeImageUnsharpMask::GOVChangeImageUnsharpMask(std::int32_t amount, double radius, std::int32_t threshold)
    : GOVClass({.id = 4796,
                .name = kSharpenName,
                .finding = kSharpened,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      amount_(amount),
      radius_(radius),
      threshold_(threshold) {
  Ready();
}

void GOVChangeImageUnsharpMask::Fields(GOVFields& f) {
  f("Amount", 1, amount_);
  f("Radius", 2, radius_);
  f("Threshold", 3, threshold_);
}

void GOVChangeImageUnsharpMask::CreateMessages() {
  // The three values are the same for all images of a run, so they are set once here and not with
  // each finding.
  Message().Constant("Amount", amount_).Constant("Radius", radius_).Constant("Threshold", threshold_);
}

GOVEdit::Result GOVChangeImageUnsharpMask::ChangeImageInterface(GOImageInterface& image) {
  // With only two values there are no finer steps to sharpen. This also passes over image masks,
  // and indexed images with a palette of two colours.
  if (image.GetBitsPerComponent() == 1) return kUnchanged;
  const auto sharpen = [&] {
    FilterSamples(image, [&](std::unique_ptr<GInStream> samples, const GImageLayout& layout) {
      // The new stream has the same layout as the one it reads, which FilterSamples relies on when
      // it writes the samples back.
      return GImageUnsharpMask(std::move(samples), layout, amount_, radius_, threshold_);
    });
    return true;
  };
  return Changed(images_->Change(image, sharpen, GOVImageMemo::kSamples));
}

const GOVRegistration<GOVChangeImageBrightnessContrast> kRegisterChangeImageBrightnessContrast;
const GOVRegistration<GOVChangeImageGaussianBlur> kRegisterChangeImageGaussianBlur;
const GOVRegistration<GOVChangeImageUnsharpMask> kRegisterChangeImageUnsharpMask;

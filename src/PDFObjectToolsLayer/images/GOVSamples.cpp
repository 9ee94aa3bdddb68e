/*
 * Rewrites the samples of an image by a filter, a function or new data. Apply sends a placement
 * blended with a matte through FilterUnblended and others through FilterPixels, which tries the
 * cheaper ways first: the palette of an Indexed image, then a new palette for few bits, then the
 * memo stream, and otherwise the image's own ApplyFilter. ChangeImageWholly surrounds these steps,
 * as well as Unblend and Replace, and puts the old XObject back when one fails. ApplyFunction and
 * DeIndex are built on Apply and Replace.
 */
#include "PDFObjectToolsLayer/images/GOVSamples.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "PDFObjectToolsLayer/images/GOImageIndexing.h"
#include "PDFObjectToolsLayer/images/GOMatte.h"
#include "PDFObjectToolsLayer/images/GOPixelMemoStream.h"
#include "colour/GCConverterFactory.h"
#include "pdf-core/graph/GAClone.h"

namespace {

GSharedObject<GOImageResource> CopyMaskWithoutMatte(const GOImageResource& mask) {
  // Other images may share the mask and still need its matte, so the entry is removed from a copy.
  GAObject stream = mask.GetObject();
  GAShallowCloneStrategy strategy;
  stream.ReplaceWithCopy(strategy, stream.GetDoc());
  const auto copy =
      GOObjectFactory::GetInstance()->CreateXObjectResource<GOImageResource>(GAStream::FromObject(stream));
  copy->GetDictionary().Remove("Matte"_name);
  return copy;
}

// The colours as they were before they were blended. Where nothing shows that is any colour; the one beside it leaves
// no fringe in an image that is scaled.
class UnblendedPixels final : public GOImageChainingFilter {
 public:
  UnblendedPixels(std::unique_ptr<GOImageFilter> blended, const GOMatte& matte)
      : GOImageChainingFilter(std::move(blended)), matte_(matte.color), color_(matte.color), opacities_(*matte.mask) {
    GetColorSpace()->GetComponentRanges(ranges_);
  }

  std::int32_t GetBitsPerComponent() const override { return std::max(GetUpstream().GetBitsPerComponent(), 8); }
  bool IsPassThrough() const override { return false; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override {
    if (!GetUpstream().ReadRow(values, count)) return false;
    const std::int32_t components = matte_.GetCount();
    for (std::int32_t at = 0; at + components <= values.GetCount(); at += components) {
      const double opacity = ReadOpacity();
      for (std::int32_t c = 0; c < components; ++c) {
        double& value = values[at + c];
        // Blending gave m + opacity * (c - m), which is solved here for c: with matte 0 and
        // opacity 0.5 a value of 0.3 becomes 0.6. Inexact data can lead out of the range; 0.6
        // would give 1.2 and is clamped to 1 in a range of 0 to 1. At opacity 0 color_ keeps the
        // last visible colour.
        if (opacity > 0) color_[c] = ranges_[c].Clamp(matte_[c] + (value - matte_[c]) / opacity);
        value = color_[c];
      }
    }
    return true;
  }
  void Rewind() override {
    GOImageChainingFilter::Rewind();
    opacities_.Rewind();
    x_ = y_ = 0;
    rowsRead_ = 0;
    hasEnded_ = false;
  }

 private:
  // The mask should have as many pixels as the image; another one is scaled.
  double ReadOpacity() {
    // Must be called once for each pixel, in order, as x_ and y_ move on with each call.
    const GOImageSize size = GetSize(), maskSize = opacities_.GetSize();
    const std::int64_t row = std::int64_t{y_} * maskSize.height / size.height;
    // Reads on until the wanted row is in row_: with 100 image rows and 300 mask rows, y = 1 needs
    // row 3, and rows 1 and 2 are dropped. A smaller mask keeps its row for several image rows.
    for (; !hasEnded_ && rowsRead_ <= row; ++rowsRead_) hasEnded_ = !opacities_.ReadRow(row_, maskSize.width);
    if (hasEnded_) row_.Clear();
    const auto place = static_cast<std::int32_t>(std::int64_t{x_} * maskSize.width / size.width);
    if (++x_ == size.width) x_ = 0, ++y_;
    // Past the end of the mask the opacity is 1, which leaves the value as it was.
    return place < row_.GetCount() ? row_[place] : 1;
  }

  GTable<double> matte_, color_, row_;
  GTable<GOColorRange> ranges_;
  GOImageFilterSource opacities_;
  std::int32_t x_ = 0, y_ = 0;
  std::int64_t rowsRead_ = 0;
  bool hasEnded_ = false;  // the mask may state more rows than it has
};

// Puts them in front of a filter.
class UnblendingFilter final : public GOImageChainingFilter {
 public:
  UnblendingFilter(std::unique_ptr<GOImageChainingFilter> filter, const GOMatte& matte)
      : filter_(*filter), matte_(matte) {
    // The base class is named so that the filter becomes this one's source; the override below
    // would hand it to itself as pixels to unblend.
    GOImageChainingFilter::SetSource(std::move(filter));
  }

  void SetSource(std::unique_ptr<GOImageFilter> upstream) override {
    filter_.SetSource(std::make_unique<UnblendedPixels>(std::move(upstream), matte_));
  }
  // The result depends on the mask at a pixel's place, not on its colour alone.
  bool CanFilterPalette() const override { return false; }

 private:
  GOImageChainingFilter& filter_;
  // Borrowed, so the matte must outlive this filter.
  const GOMatte& matte_;
};

bool IsJPX(const GAFilter& filter) { return filter.GetFilterType() == kGAJPXFilter; }

// The two to sixteen values of an image of few bits become a palette, and its data stay as they are: as samples they
// would need 8 bits a component.
bool FilterAsPalette(GOImageInterface& image, const GOSampleFormat& format, GOImageChainingFilter& filter) {
  if (format.components != 1 || format.bitsPerComponent >= 8 || filter.IsPassThrough() ||
      filter.GetBitsPerComponent() == format.bitsPerComponent || std::ranges::any_of(image.GetFilters(), IsJPX)) {
    return false;
  }
  const GOImageSampleDecoder decoder(format);
  GTable<double> colors;
  // Two bits give samples 0 to 3, thus four colours and a highest index of 3.
  for (std::uint32_t sample = 0; sample <= GMaxSample(format.bitsPerComponent); ++sample) {
    colors.Append(decoder.DecodeSample(0, sample));
  }
  const GOColorSpaceRef palette = GOObjectFactory::GetInstance()->CreateIndexedSpace(
      GOVSamples::GetDocument(image), *format.space, colors.GetCount() - 1,
      GOImageSampleEncoder(*format.space, 8).Encode(colors));
  image.SetColorSpace(palette->As<GOIndexedSpace>()->FilterIndexedPalette(filter));
  // The palette holds decoded colours already: with a Decode of [1 0], entry 0 is the colour of
  // value 1. Keeping the array would apply it a second time.
  image.SetDecode({});
  return true;
}

// Runs a change of several steps; when one of them fails the placement gets its old XObject back.
template <class Change>
bool ChangeImageWholly(GOImageInterface& image, Change change) {
  auto* const placement = dynamic_cast<GOImage*>(&image.AsElement());
  // An inline image has no XObject to put back, so its change runs without a way back.
  if (!placement) return change(placement);
  const GSharedObject<GOXObjectResource> old = placement->GetXObjectResource();
  const GOColorSpaceRef defaultSpace = placement->GetColorSpaceOverride();
  const auto restore = [&] {
    if (placement->GetXObjectResource() == old) return;
    placement->SetXObjectResource(old);
    placement->SetColorSpaceOverride(defaultSpace);
  };
  try {
    if (change(placement)) return true;
  } catch (...) {
    restore();
    throw;
  }
  restore();
  return false;
}

bool FilterUnblended(GOImage& placement, std::unique_ptr<GOImageChainingFilter> filter, const GOMatte& matte) {
  if (!placement.ApplyFilter(std::make_unique<UnblendingFilter>(std::move(filter), matte))) return false;
  // Has to follow the filter, which still reads the old mask. If the Matte stayed, a viewer would
  // undo the blending a second time.
  placement.SetSoftMask(*CopyMaskWithoutMatte(*matte.mask));
  return true;
}

bool FilterPixels(GOImageInterface& image, std::unique_ptr<GOImageChainingFilter> filter) {
  const GOSampleFormat format(image);
  if (format.space && format.space->As<GOIndexedSpace>()) return image.ApplyFilter(std::move(filter));
  if (!format.IsReadable()) return false;
  // Making the stream gives the filter a source, which it may need to tell its depth and whether
  // it passes through, as the next steps ask.
  GOPixelMemoStream samples(format, *filter);
  if (FilterAsPalette(image, format, *filter)) return true;
  if (filter->IsPassThrough()) return image.ApplyFilter(std::move(filter));

  // A colour key names sample values of the old data, so it is turned into a stencil before the
  // samples change.
  image.ConvertColorMaskToStencil();
  // The host's converter is promised the image as it is.
  if (!samples.IsUsable() || GCConverterFactory::Instance()->GetKind() == GCConverterFactory::kCallback) {
    return image.ApplyFilter(std::move(filter));
  }
  samples.Open(image.GetDataStream());
  const GOImageData data{samples, image.GetEncodingFilters(), format.size, filter->GetComponentCount(),
                         filter->GetBitsPerComponent()};
  const GOColorSpaceRef space = filter->GetColorSpace();
  space->IsEqual(*format.space) ? image.SetData(data) : image.SetDataWithColorSpace(data, space);
  return true;
}

}  // namespace

GADoc GOVSamples::GetDocument(const GOImageInterface& image) {
  // What is no GOImage is cast to GOInlineImage unchecked, so another kind of image would need a
  // branch of its own.
  const auto* placement = dynamic_cast<const GOImage*>(&image.AsElement());
  return placement ? placement->GetImageResource().GetObject().GetDoc()
                   : static_cast<const GOInlineImage&>(image).GetDictionary().GetDoc();
}

bool GOVSamples::Apply(GOImageInterface& image, std::unique_ptr<GOImageChainingFilter> filter) {
  if (!filter->CanFilterPalette() || image.IsImageMask()) return image.ApplyFilter(std::move(filter));
  return ChangeImageWholly(image, [&](GOImage* placement) {
    const std::optional<GOMatte> matte = placement ? GOMatte::Find(*placement) : std::nullopt;
    // IsPassThrough may depend on the source, so the filter gets one before it is asked. Samples
    // that pass through still fit the Matte and stay blended.
    if (matte) filter->SetSource(std::make_unique<GOImageFilterSource>(image));
    if (!matte || filter->IsPassThrough()) return FilterPixels(image, std::move(filter));
    return FilterUnblended(*placement, std::move(filter), *matte);
  });
}

void GOVSamples::Unblend(GOImageInterface& image) {
  ChangeImageWholly(image, [](GOImage* placement) {
    const std::optional<GOMatte> matte = placement ? GOMatte::Find(*placement) : std::nullopt;
    return matte && FilterUnblended(*placement, std::make_unique<GOImageChainingFilter>(), *matte);
  });
}

bool GOVSamples::ApplyFunction(GOImageInterface& image, const GFunction& function, const GOColorSpaceRef& target,
                               bool exact) {
  return !image.IsImageMask() && Apply(image, std::make_unique<GOImageFunctionFilter>(function, target, exact ? 1 : 8));
}

void GOVSamples::Replace(GOImageInterface& image, const GOImageData& data, const GOColorSpaceRef& space) {
  ChangeImageWholly(image, [&](GOImage*) {
    image.ConvertColorMaskToStencil();
    space ? image.SetDataWithColorSpace(data, space) : image.SetData(data);
    return true;
  });
}

bool GOVSamples::DeIndex(GOImageInterface& image, const GTable<GAFilter>* filters) {
  const GOSampleFormat format(image);
  if (!format.space || !format.space->As<GOIndexedSpace>() || !format.IsReadable()) return false;
  // Samples of 4 bits over an RGB base grow from half a byte to three bytes a pixel before
  // compression.
  GOImageDeIndexer samples(image);
  const GOColorSpaceRef base = format.space->GetBaseSpace();
  Replace(image, {samples, filters ? *filters : image.GetEncodingFilters(), format.size, base->GetComponentCount(), 8},
          base);
  return true;
}

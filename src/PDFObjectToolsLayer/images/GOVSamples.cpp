#include "PDFObjectToolsLayer/images/GOVSamples.h"

#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "PDFObjectToolsLayer/images/GOImageIndexing.h"
#include "PDFObjectToolsLayer/images/GOPixelMemoStream.h"
#include "colour/GCConverterFactory.h"
#include "pdf-core/graph/GAClone.h"

namespace {

// The one pixel of a matte colour.
class MatteSource final : public GOImageFilter {
 public:
  MatteSource(const GOColorSpaceRef& space, const GOColorValue& value) : space_(space) { value.GetComponents(values_); }

  GOImageSize GetSize() const override { return {1, 1}; }
  std::int32_t GetComponentCount() const override { return values_.GetCount(); }
  std::int32_t GetBitsPerComponent() const override { return 8; }
  GOColorSpaceRef GetColorSpace() const override { return space_; }
  bool IsImageMask() const override { return false; }
  bool ReadRow(GTable<double>& values, std::int32_t) override {
    values = std::exchange(read_, true) ? GTable<double>() : values_;
    return !values.IsEmpty();
  }
  void Rewind() override { read_ = false; }
  bool IsPassThrough() const override { return true; }

 private:
  GOColorSpaceRef space_;
  GTable<double> values_;
  bool read_ = false;
};

// A copy of the image's soft mask with the matte colour that the filter makes of the old one; empty when it has none.
// That of an Indexed image is a colour of the base space (ISO 32000-1, 11.6.5.3).
GSharedObject<GOImageResource> FilterMatte(const GOImage& image, GOImageChainingFilter& filter) {
  constexpr std::int32_t kPreblended = 2;
  const GOImageResource& resource = image.GetImageResource();
  const GAObject inData = resource.GetDictionary().Get("SMaskInData"_name);
  GSharedObject<GOXObjectResource> held = image.GetSoftMask();
  if (!held && inData.Is(kGANumber) && GANumber::FromObject(inData).GetInteger() == kPreblended) {
    held = resource.CreateSoftMaskFromData();
  }
  const auto* mask = dynamic_cast<const GOImageResource*>(held.Get());
  const std::unique_ptr<GOColorValue> matte = mask ? mask->GetMatte() : nullptr;
  const GOColorSpaceRef space = matte ? image.GetColorSpace()->GetBaseSpace() : nullptr;
  if (!space || matte->GetComponentCount() != space->GetComponentCount()) return {};
  filter.SetSource(std::make_unique<MatteSource>(space, *matte));
  GTable<double> values;
  if (filter.IsPassThrough() || !filter.ReadRow(values, 1)) return {};

  GAObject stream = mask->GetObject();
  GAShallowCloneStrategy strategy;
  stream.ReplaceWithCopy(strategy, stream.GetDoc());
  const auto copy =
      GOObjectFactory::GetInstance()->CreateXObjectResource<GOImageResource>(GAStream::FromObject(stream));
  copy->SetMatte(GOColorNValue(values));
  return copy;
}

// Runs a change of several steps; when one of them fails the placement gets its old XObject back.
template <class Change>
bool ChangeImageWholly(GOImageInterface& image, Change change) {
  auto* const placement = dynamic_cast<GOImage*>(&image.AsElement());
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

bool FilterPixels(GOImageInterface& image, std::unique_ptr<GOImageChainingFilter> filter) {
  const GOSampleFormat format(image);
  if (format.space && format.space->As<GOIndexedSpace>()) return image.ApplyFilter(std::move(filter));
  if (!format.IsReadable()) return false;
  GOPixelMemoStream samples(format, *filter);
  if (filter->IsPassThrough()) return image.ApplyFilter(std::move(filter));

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

bool GOVSamples::Apply(GOImageInterface& image, std::unique_ptr<GOImageChainingFilter> filter) {
  if (!filter->CanFilterPalette() || image.IsImageMask()) return image.ApplyFilter(std::move(filter));
  return ChangeImageWholly(image, [&](GOImage* placement) {
    const GSharedObject<GOImageResource> softMask = placement ? FilterMatte(*placement, *filter) : nullptr;
    if (!FilterPixels(image, std::move(filter))) return false;
    if (placement && softMask) placement->SetSoftMask(*softMask);
    return true;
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
  GOImageDeIndexer samples(image);
  const GOColorSpaceRef base = format.space->GetBaseSpace();
  Replace(image, {samples, filters ? *filters : image.GetEncodingFilters(), format.size, base->GetComponentCount(), 8},
          base);
  return true;
}

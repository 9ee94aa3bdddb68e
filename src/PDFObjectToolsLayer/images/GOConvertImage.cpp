#include "PDFObjectToolsLayer/images/GOConvertImage.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/images/GOVColorConversionFilter.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"

namespace {

GADoc DocumentOfImage(const GOImageInterface& image) {
  const auto* placement = dynamic_cast<const GOImage*>(&image.AsElement());
  return placement ? placement->GetImageResource().GetObject().GetDoc()
                   : static_cast<const GOInlineImage&>(image).GetDictionary().GetDoc();
}

bool ConvertStencilColor(GOImageInterface& image, const GOColorSpaceRef& target, const GOColorSpaceRef& reference) {
  if (GOIsBorrowedColor(image.GetMaskColor(), true)) return false;
  bool changed;
  const std::unique_ptr<GOColor> color = GOConvertImageColor(image, image.GetMaskColor(), target, reference, &changed);
  if (changed) image.SetMaskColor(*color);
  return changed;
}

// The two to sixteen colours of a scan become a palette, and its data stay as they are: as samples they would need 8
// bits a component.
bool ConvertToPalette(GOImageInterface& image, const GOSampleFormat& format, GOVColorConversionFilter& filter) {
  if (format.components != 1 || format.bitsPerComponent >= 8 || !format.IsReadable()) return false;
  const auto* placement = dynamic_cast<const GOImage*>(&image.AsElement());
  const auto isJPX = [](const GAFilter& coding) { return coding.GetFilterType() == kGAJPXFilter; };
  if (format.space->As<GOIndexedSpace>() || (placement && placement->GetMatteColor().HasColorSpace()) ||
      std::ranges::any_of(image.GetFilters(), isJPX)) {
    return false;
  }
  filter.SetSource(std::make_unique<GOImageFilterSource>(image));
  if (filter.IsPassThrough() || filter.GetBitsPerComponent() == format.bitsPerComponent) return false;

  const GOImageSampleDecoder decoder(format);
  GTable<double> colors;
  for (std::uint32_t sample = 0; sample <= GMaxSample(format.bitsPerComponent); ++sample) {
    colors.Append(decoder.DecodeSample(0, sample));
  }
  const GOColorSpaceRef palette =
      GOObjectFactory::GetInstance()->CreateIndexedSpace(DocumentOfImage(image), *format.space, colors.GetCount() - 1,
                                                         GOImageSampleEncoder(*format.space, 8).Encode(colors));
  image.SetColorSpace(palette->As<GOIndexedSpace>()->FilterIndexedPalette(filter));
  image.SetDecode({});
  return true;
}

bool ConvertSamples(GOImageInterface& image, const GOColorSpaceRef& target, const GOColorSpaceRef& reference) {
  const GOSampleFormat format(image);
  const GOColorSpaceRef base = format.space ? format.space->GetUltimateBaseSpace() : nullptr;
  if (!base || GOPaintsNothing(*base)) return false;
  if (GOIsSingleColorant(*target) ? base->IsEqual(*target) : !GOCreateGCColorSpace(target.Get())) return false;
  auto filter = std::make_unique<GOVColorConversionFilter>(
      GOConversionSettings::ForImage(image), GOSpaceInDocument(target, DocumentOfImage(image)), reference);
  return ConvertToPalette(image, format, *filter) || GOVSamples::Apply(image, std::move(filter));
}

}  // namespace

bool GOConvertImageToColorSpace(GOImageInterface& image, const GOColorSpaceRef& target) {
  return GOConvertImageToColorSpaceWithReference(image, target, {});
}

bool GOConvertImageToColorSpaceWithReference(GOImageInterface& image, const GOColorSpaceRef& target,
                                             const GOColorSpaceRef& reference) {
  if (!(image.IsImageMask() ? ConvertStencilColor : ConvertSamples)(image, target, reference)) return false;
  GOElement& element = image.AsElement();
  if (!element.GetTransferFunctions().IsEmpty()) element.SetTransferFunctions({});
  return true;
}

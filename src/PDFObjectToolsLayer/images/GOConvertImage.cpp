#include "PDFObjectToolsLayer/images/GOConvertImage.h"

#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/images/GOVColorConversionFilter.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "pdf-core/objects/GADoc.h"

namespace {

bool ConvertStencilColor(GOImageInterface& image, const GOColorSpaceRef& target, const GOColorSpaceRef& reference) {
  if (GOIsBorrowedColor(image.GetMaskColor(), true)) return false;
  bool changed;
  const std::unique_ptr<GOColor> color = GOConvertImageColor(image, image.GetMaskColor(), target, reference, &changed);
  if (changed) image.SetMaskColor(*color);
  return changed;
}

bool ConvertSamples(GOImageInterface& image, const GOColorSpaceRef& target, const GOColorSpaceRef& reference) {
  const GOSampleFormat format(image);
  const GOColorSpaceRef base = format.space ? format.space->GetUltimateBaseSpace() : nullptr;
  if (!base || GOPaintsNothing(*base)) return false;
  if (GOIsSingleColorant(*target) ? base->IsEqual(*target) : !GOCreateGCColorSpace(target.Get())) return false;
  return GOVSamples::Apply(image, std::make_unique<GOVColorConversionFilter>(
                                      GOConversionSettings::ForImage(image),
                                      GOSpaceInDocument(target, GOVSamples::GetDocument(image)), reference));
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

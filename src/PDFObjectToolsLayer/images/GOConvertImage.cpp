/*
 * Brings the colours of an image into a target space. A stencil mask has just its one paint colour
 * converted; the samples of other images go through a conversion filter that GOVSamples::Apply
 * runs. Before that, ConvertSamples turns down spaces that cannot or need not be converted and
 * decides whether the colour engine is used. Both ways report whether they changed anything, and
 * the transfer functions are removed only then.
 */
#include "PDFObjectToolsLayer/images/GOConvertImage.h"

#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/images/GOVColorConversionFilter.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// The samples of a stencil say only where to paint, so they stay as they are.
bool ConvertStencilColor(GOImageInterface& image, const GOColorSpaceRef& target, const GOColorSpaceRef& reference) {
  if (GOIsBorrowedColor(image.GetMaskColor(), true)) return false;
  bool changed;
  const std::unique_ptr<GOColor> color = GOConvertImageColor(image, image.GetMaskColor(), target, reference, &changed);
  if (changed) image.SetMaskColor(*color);
  return changed;
}

bool KeepsBlackInk(const GOImageInterface& image, const GOColorSpaceResource& base, const GOColorSpaceResource& target,
                   const GOConversionSettings& settings) {
  // The cheap questions come first and the pass over the pixels last. A special space is not
  // judged here, but below by what remains once its spot colours are taken out.
  if (!base.As<GOSpecialColorSpace>() && !GOKeepsBlackInk(base, target, settings)) return false;
  const std::unique_ptr<GOImageFilter> source = GOWithoutSpotColors(std::make_unique<GOImageFilterSource>(image));
  if (base.As<GOSpecialColorSpace>() && GOGoesToBlackPlate(*source->GetColorSpace(), target)) return true;
  if (!GOKeepsBlackInk(*source->GetColorSpace(), target, settings)) return false;
  constexpr double kLeast = 0.01;
  constexpr std::int32_t kPixels = 4096;
  for (GTable<double> inks; source->ReadRow(inks, kPixels);) {
    for (std::int32_t i = 0; i < inks.GetCount(); ++i) {
      // The values are read as CMYK pixels, in which black is the last of four: index 7 is black
      // and passed over, index 5 is magenta. One coloured ink above 0.01 settles the answer;
      // smaller amounts count as none.
      if (i % GOCMYKValue::kCount != GOCMYKValue::kCount - 1 && inks[i] > kLeast) return false;
    }
  }
  return true;
}

bool ConvertSamples(GOImageInterface& image, const GOColorSpaceRef& target, const GOColorSpaceRef& reference,
                    std::optional<double> fullTintLightness) {
  const GOSampleFormat format(image);
  const GOColorSpaceRef base = format.space ? format.space->GetUltimateBaseSpace() : nullptr;
  if (!base || GOPaintsNothing(*base)) return false;
  // A target of one colorant is refused when the image is in that space already. Any other must be
  // one for which GOCreateGCColorSpace gives a result.
  if (GOIsSingleColorant(*target) ? base->IsEqual(*target) : !GOCreateGCColorSpace(target.Get())) return false;
  GOConversionSettings settings = GOConversionSettings::ForImage(image);
  // Tints go by how light the colours are.
  const GOColorSpaceRef way = !GOIsSingleColorant(*target) ? target : reference ? reference : GOSharedDeviceGraySpace();
  // The pixels are scanned only when the engine would be used at all. A true answer switches it
  // off for the whole image.
  if (settings.useEngine && KeepsBlackInk(image, *base, *way, settings)) settings.useEngine = false;
  // The target may belong to another document, so the filter gets it by way of GOSpaceInDocument,
  // with the document of this image.
  return GOVSamples::Apply(
      image, std::make_unique<GOVColorConversionFilter>(
                 settings, GOSpaceInDocument(target, GOVSamples::GetDocument(image)), reference, fullTintLightness));
}

}  // namespace

bool GOConvertImageToColorSpace(GOImageInterface& image, const GOColorSpaceRef& target) {
  // Without a reference, the black ink test for a Separation target goes by DeviceGray.
  return GOConvertImageToColorSpaceWithReference(image, target, {});
}

bool GOConvertImageToColorSpaceWithReference(GOImageInterface& image, const GOColorSpaceRef& target,
                                             const GOColorSpaceRef& reference,
                                             std::optional<double> fullTintLightness) {
  if (!(image.IsImageMask() ? ConvertStencilColor(image, target, reference)
                            : ConvertSamples(image, target, reference, fullTintLightness)))
    return false;
  GOElement& element = image.AsElement();
  // The new colours already contain the effect of these functions; left in place, they would be
  // applied a second time. An image that was not converted still needs them.
  if (!element.GetTransferFunctions().IsEmpty()) element.SetTransferFunctions({});
  return true;
}

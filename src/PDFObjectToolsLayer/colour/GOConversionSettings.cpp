/*
 * Gathers what a colour conversion depends on: from colour management the engine flag and any
 * intent set for all, from an element the rest. ForImage goes through ForElement, and that through
 * For, so the engine flag is decided in one place.
 */
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "colour/GCColorManipulation.h"

GOConversionSettings GOConversionSettings::For(GOColorUse use, bool isFill, GORenderingIntent intent) {
  return {use, isFill, GCColorManipulation::Instance()->GetEffectiveState(use != GOColorUse::kImage), intent};
}

GOConversionSettings GOConversionSettings::ForElement(const GOElement& element, GOColorUse use, bool isFill) {
  // kGONoIntent means that nothing is set for all, and then the element's own intent counts, which
  // it gives as a name.
  const std::int32_t forAll = GCColorManipulation::Instance()->GetInheritedValue(use != GOColorUse::kImage);
  GOConversionSettings settings = For(use, isFill,
                                      forAll != kGONoIntent ? static_cast<GORenderingIntent>(forAll)
                                                            : GORenderingIntentOfName(element.GetRenderingIntent()));
  settings.transfers = element.GetTransferFunctions();
  settings.undercolorRemoval = element.GetUndercolorRemoval();
  settings.blackGeneration = element.GetBlackGeneration();
  return settings;
}

GOConversionSettings GOConversionSettings::ForImage(const GOImageInterface& image) {
  // A stencil mask takes its colour from outside its samples, so it follows the settings for
  // non-images.
  return ForElement(image.AsElement(), image.IsImageMask() ? GOColorUse::kStencil : GOColorUse::kImage);
}

/*
 * Brings shadings and images into a DeviceN space of the CMYK process colorants in two steps: a
 * conversion to DeviceCMYK without color management, then a rebuild in the DeviceN space. On
 * request, plates that the converted object does not use become None in that space. A shading
 * comes back as a new resource, or null where no CMYK base results, whereas an image is changed in
 * place.
 */
#include "PDFObjectActions/support/colour/GOProcessDeviceN.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOVColorManagementOff.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"

namespace {

GOColorSpaceRef ProcessSpaceWithout(const GADoc& doc, const GOPlateNames& unused, bool mayPaintNothing) {
  const GOColorSpaceRef space = GOProcessCMYKDeviceNSpace(doc);
  const bool isWhite = unused.GetCount() >= GOCMYKValue::kCount;
  // If all plates are unused, the object is white. With every colorant None it would paint
  // nothing, and what lies beneath would show, so the full space stays unless the caller allows
  // that. With only Cyan and Magenta unused, those two are renamed.
  return unused.IsEmpty() || (isWhite && !mayPaintNothing) ? space : GORenamePlatesToNone(space, unused);
}

bool HasCMYKBase(const GOColorSpaceRef& space) {
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  return base && base->GetFamily() == GOColorSpaceResource::kDeviceCMYK;
}

}  // namespace

GOColorSpaceRef GOProcessCMYKDeviceNSpace(const GADoc& doc) {
  return GOObjectFactory::GetInstance()->CreateDeviceNSpace(doc);
}

GOColorSpaceRef GORenamePlatesToNone(const GOColorSpaceRef& space, const GOPlateNames& plates) {
  // The renaming works on a copy because other objects may use the given space. Callers get a copy
  // even where nothing is renamed.
  const GOColorSpaceRef copy = GOCloneStrategyDeepRes(space->GetObject().GetDoc()).CloneResourceOf(space);
  auto* const special = copy->As<GOSpecialColorSpace>();
  if (plates.IsEmpty() || !special) return copy;
  GOColorantRenames renames;
  for (const GBuffer& plate : plates) renames.Put(plate, GBuffer(GOColorantNames::kNone));
  if (copy->IsNChannel()) copy->As<GODeviceNSpace>()->ConvertNChannelToDeviceN();
  special->RenameColorants(renames);
  return copy;
}

bool GOAllAlternateComponentsEqual(const GOColor& color) {
  const std::unique_ptr<GOColor> painted = color.GetValue() ? color.CreateConvertedColor() : nullptr;
  const std::span<const double> values = painted ? painted->View() : std::span<const double>();
  // Compares exactly with the first component: 0.2, 0.2, 0.2 gives true and 0.2, 0.2, 0.3 false. A
  // color without a value or components gives false.
  return !values.empty() && std::ranges::count(values, values[0]) == std::ssize(values);
}

bool GOConvertImageUnmanaged(GOImageInterface& image, const GOColorSpaceRef& target) {
  // The guard has to be a named local, so that it lasts until the conversion has returned.
  const GOVColorManagementOff off;
  return GOConvertImageToColorSpace(image, target);
}

GOShadingRef GOConvertedShadingResource(const GOColorSpaceRef& target, const GOShadingResource& shading) {
  const GOVColorManagementOff off;
  return GOConvertShadingToSpace(shading, target);
}

GOShadingRef ConvertShadingToProcessDeviceN(const GOShadingResource& shading, bool reduceUnused) {
  const GOShadingRef converted = GOConvertedShadingResource(GOSharedDeviceCMYKSpace(), shading);
  // Without a converted shading the given one goes on, and passes the next test if its base is
  // CMYK already.
  const GOShadingResource& cmyk = converted ? *converted : shading;
  if (!cmyk.GetImplementation() || !HasCMYKBase(cmyk.GetColorSpace())) return {};
  GOPlateNames unused;
  if (reduceUnused) GetUnusedShadingPlates(cmyk, unused, true);
  return GORebuildShading(cmyk, ProcessSpaceWithout(cmyk.GetObject().GetDoc(), unused, false));
}

bool ConvertImageToProcessDeviceN(GOImageInterface& image, bool reduceUnused) {
  const bool isStencil = image.IsImageMask();
  // A stencil takes its color from the mask color, so one without a value, or with a pattern, is
  // left before anything changes.
  if (isStencil && !(image.GetMaskColor().GetValue() && image.GetColorSpace()->IsNonPattern())) return false;
  const bool converted = GOConvertImageUnmanaged(image, GOSharedDeviceCMYKSpace());
  if (!HasCMYKBase(image.GetColorSpace())) return converted;

  // Asked for only after the conversion, so that the names are plates of CMYK and not of the
  // former space.
  GOPlateNames unused;
  if (reduceUnused) GetUnusedImagePlates(image, unused);
  const GOElement& element = image.AsElement();
  // In overprint mode a CMYK tint of zero leaves its plate as it was, so a white stencil paints
  // nothing anyway and may have all its colorants set to None.
  const GOColorSpaceRef target =
      ProcessSpaceWithout(GOContextStack::GetCurrentDocument()->GetGADocRef(), unused,
                          isStencil && element.GetFillOverprint() && element.GetOverprintMode());
  if (isStencil) {
    image.SetMaskColor(GORebuildColor(image.GetMaskColor(), target));
  } else {
    image.SetColorSpace(GORebuildSpace(image.GetColorSpace(), target));
  }
  return true;
}

/*
 * Replaces spot colour spaces by copies whose alternate space is DeviceCMYK. ReplaceSpace decides
 * what needs converting, first in the separate colorant spaces of a DeviceN space and then in the
 * space itself, and changes only copies. The new tint transform is a table of samples taken
 * through the old space, which keeps the look.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeConvertAltToCMYK.h"

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

// `copy` takes the look of `old`.
void SetCMYKAlternate(GOSpecialColorSpace& copy, const GOColorSpaceRef& old, GOColorUse use) {
  // Must be built from the old space and not from the copy, since it needs the alternate and tint
  // transform that are replaced below.
  const GOColorConvertorFunction conversion(old, GOSharedDeviceCMYKSpace(), GOConversionSettings::For(use));
  const GSampledFunction samples(conversion, GOSamplesPerInput(old->GetComponentCount()));
  const auto function = GOObjectFactory::GetInstance()->CreateSampledFunction(copy.GetObject().GetDoc(), samples);
  copy.SetAlternateSpace(*GOSharedDeviceCMYKSpace());
  copy.SetTintTransform(*function);
}

// A process space that is not CMYK goes without new names for its colorants.
void DropProcess(GODeviceNSpace& space) {
  if (space.RemoveNChannelInfo() != GODeviceNSpace::kNotCMYK) return;
  // The attributes are the optional fifth element of a DeviceN array, after the family, names,
  // alternate and tint transform.
  constexpr std::int32_t kAttributesAt = 4;
  const GADict attributes = space.GetArray().GetDictAt(kAttributesAt);
  for (const GInternedName& key : {"Process"_name, "MixingHints"_name, "Subtype"_name}) attributes.Remove(key);
}

}  // namespace

GOVChangeConvertAltToCMYK::GOVChangeConvertAltToCMYK(bool ignoreGray)
    : GOVClass({.id = 3186,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      ignoreGray_(ignoreGray) {
  Ready();
}

bool GOVChangeConvertAltToCMYK::NeedsConversion(const GOSpecialColorSpace& space) const {
  const GOColorSpaceRef alternate = space.GetAlternateSpace();
  // Compares families, so ignoreGray_ spares DeviceGray but not a calibrated or ICC-based gray. A
  // space without an alternate needs nothing.
  return alternate && alternate->GetFamily() != GOColorSpaceResource::kDeviceCMYK &&
         !(ignoreGray_ && alternate->GetFamily() == GOColorSpaceResource::kDeviceGray);
}

GOVSpotSpaceChange::Replacement GOVChangeConvertAltToCMYK::ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space,
                                                                        GOColorUse use) {
  constexpr std::int32_t kMostColorants = 20;  // the samples double with each
  const bool isConverted = NeedsConversion(*space);
  // Even two samples per input make 2^20 = 1,048,576 grid points for 20 colorants. The limit
  // applies only if the space itself is converted, as its colorant spaces are sampled one by one.
  if (isConverted && space->GetComponentCount() > kMostColorants) return {.refusal = &kTooManyColorants};

  GDict<GBuffer, GSharedObject<GOSeparationSpace>> colorants;
  if (space->As<GODeviceNSpace>()) {
    for (const GBuffer& name : space->GetColorantNames()) {
      const auto own = GOSpaceAs<GOSeparationSpace>(space->GetColorantSpace(name));
      // Colorants without a Separation space of their own, or with a fitting alternate, are left
      // out of the map and stay as they are.
      if (!own || !NeedsConversion(*own)) continue;
      const auto copy = GOSpaceAs<GOSeparationSpace>(CopySpace(*own));
      SetCMYKAlternate(*copy, own, use);
      colorants[name] = copy;
    }
  }
  // An empty result means that there is nothing to replace.
  if (!isConverted && colorants.IsEmpty()) return {};
  const GSharedObject<GOSpecialColorSpace> copy = CopySpace(*space);
  auto* const deviceN = copy->As<GODeviceNSpace>();
  // Done even if the alternate of the DeviceN space is fine already, because its colorants may
  // still have needed new ones.
  if (deviceN && !colorants.IsEmpty()) deviceN->ReplaceColorants(colorants);
  if (isConverted) {
    // The process description goes before the new alternate is set, while the copy still has its
    // old one.
    if (deviceN) DropProcess(*deviceN);
    SetCMYKAlternate(*copy, space, use);
  }
  return {GOColorSpaceRef(copy)};
}

// Registered without arguments, so ignoreGray starts as false and DeviceGray alternates are
// converted too.
const GOVRegistration<GOVChangeConvertAltToCMYK> kRegisterChangeConvertAltToCMYK;

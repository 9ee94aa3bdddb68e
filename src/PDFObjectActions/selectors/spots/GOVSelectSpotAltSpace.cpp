/*
 * Tests the spaces an element paints with for spot colours whose alternate space is of a chosen
 * kind. The kinds come from a constructor or from stored settings through Fields. SelectElement
 * then looks beneath palettes and patterns, and in a DeviceN space also at the spaces of its
 * single colorants.
 */
#include "PDFObjectActions/selectors/spots/GOVSelectSpotAltSpace.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"

namespace {

const GOColorSpaceKinds kUnusualAlternates = {kGOKindDeviceRGB, kGOKindCalRGB, kGOKindCalGray, kGOKindLab,
                                              kGOKindICCGray,   kGOKindICCRGB, kGOKindICCCMYK, kGOKindICCLab};

}  // namespace

GOVSelectSpotAltSpace::GOVSelectSpotAltSpace() : GOVSelectSpotAltSpace(kUnusualAlternates) {}

GOVSelectSpotAltSpace::GOVSelectSpotAltSpace(const GOColorSpaceKinds& kinds)
    : GOVClass({.id = 4221, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      kinds_(kinds) {
  Ready();
}

void GOVSelectSpotAltSpace::Fields(GOVFields& f) {
  GODeclareColorSpaceKinds(f, kinds_);
  // The order of the kinds doesn't count: the default set listed another way round still passes
  // for the default.
  const bool isUsual = std::ranges::is_permutation(kinds_, kUnusualAlternates);
  if (f.Since(2, !isUsual)) {
    f(1, kinds_);
  } else if (f.IsReading()) {
    // A read that finds no list takes the default set, so kinds the object held before don't
    // survive it.
    kinds_ = kUnusualAlternates;
  }
}

bool GOVSelectSpotAltSpace::CheckSettings(GString& message) const {
  if (!kinds_.IsEmpty()) return true;
  message = kNoKinds.ToString();
  return false;
}

bool GOVSelectSpotAltSpace::SelectElement(GOElement& element) {
  // A space that isn't special has no alternate space and so never matches.
  const auto matches = [&](const GOColorSpaceRef& spot) {
    const auto special = GOSpaceAs<GOSpecialColorSpace>(spot);
    const GOColorSpaceRef alternate = special ? special->GetAlternateSpace() : nullptr;
    return alternate && GOColorSpaceMatchesKinds(kinds_, *alternate);
  };
  return GOVPaints(element).AnySpace([&](GOColorSpaceResource& space) {
    if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return false;
    const GOColorSpaceRef base = space.GetUltimateBaseSpace();
    if (matches(base)) return true;
    // The alternate of the DeviceN space itself has failed by now, but a colorant may have a space
    // with another one. With the default kinds, a DeviceN space over DeviceCMYK is still selected
    // if one of its colorants has a space over Lab.
    const auto* const deviceN = base ? base->As<GODeviceNSpace>() : nullptr;
    return deviceN && std::ranges::any_of(deviceN->GetColorantNames(), [&](const GBuffer& name) {
             return matches(deviceN->GetColorantSpace(name));
           });
  });
}

const GOVRegistration<GOVSelectSpotAltSpace> kRegisterSelectSpotAltSpace;

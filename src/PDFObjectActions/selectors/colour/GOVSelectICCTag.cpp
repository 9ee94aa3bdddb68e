/*
 * Judges an element by how the colour spaces that it paints with are tagged, where one fitting
 * space is enough. SelectElement hands the spaces of the wanted sides to TestColorSpace, which
 * drops tiling patterns and foreign families, lets MeetsRequirement look at the ultimate base
 * space, and applies the inversion last.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectICCTag.h"

#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectICCTag::GOVSelectICCTag(const GOVICCTagging& tagging, bool invert)
    : GOVClass({.id = 4521, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      tagging_(tagging),
      invert_(invert) {
  Ready();
}

bool GOVSelectICCTag::MeetsRequirement(const GOColorSpaceResource* base) const {
  // Relies on the order of the tagging types: those from kNotTagged on are met by a base that is
  // missing or not ICC based.
  if (!base || !base->As<GOICCSpace>()) return tagging_.type >= GOVICCTagging::kNotTagged;
  if (tagging_.type != GOVICCTagging::kTaggedWithProfile) return tagging_.type != GOVICCTagging::kNotTagged;
  // Where a profile is asked for but no space is set, nothing meets the requirement.
  return tagging_.space && GOICCBasedProfile(*base)->IsEditionOf(*GOICCBasedProfile(*tagging_.space));
}

bool GOVSelectICCTag::TestColorSpace(const GOColorSpaceResource& space) const {
  if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return false;  // what its cell draws is asked itself
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  // Has to return before the inversion below, which would otherwise turn the mismatch into a
  // selection.
  if (tagging_.type == GOVICCTagging::kTaggedWithProfile && GOColorSpaceProcessFamily(base.Get()) != tagging_.family)
    return false;
  return MeetsRequirement(base.Get()) != invert_;
}

bool GOVSelectICCTag::SelectElement(GOElement& element) {
  const GOVPaints paints(element);
  return paints.AnySpace([&](const GOColorSpaceResource& space) { return TestColorSpace(space); },
                         GOVOwnSides(paints, GOVSidesOfMode(tagging_.sides)));
}

const GOVRegistration<GOVSelectICCTag> kRegisterSelectICCTag;

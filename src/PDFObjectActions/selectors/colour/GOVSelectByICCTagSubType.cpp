/*
 * Picks painted objects by the alternate space of the ICC-based space that they are painted in, so
 * that such a space counts as gray, RGB, CMYK or Lab. The constructor makes one test each for
 * fill, stroke and image, and Matches answers a single test for a single space.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectByICCTagSubType.h"

#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByICCTagSubType::GOVSelectByICCTagSubType(Kind fill, Kind stroke, Kind image)
    : GOVClass({.id = 4335,
                .name = kName,
                .description = kDescription,
                .certify = GOVCertify::kColor,
                .barrier = GOVBarrier::kShares,
                .version = 2},
               MakeTest(fill, kGray), MakeTest(stroke, kGray), MakeTest(image, kRGB)) {
  Ready();
}

bool GOVSelectByICCTagSubType::Matches(GOColorSpaceResource& space, const Test& test) {
  using Space = GOColorSpaceResource;
  // Indexed by test.kind, so the order must stay that of Kind: kCMYK is 2 and finds kDeviceCMYK.
  // The range check below keeps kOff, which is 4, out of the array.
  constexpr Space::ColorSpaceType kAlternates[] = {Space::kDeviceGray, Space::kDeviceRGB, Space::kDeviceCMYK,
                                                   Space::kLab};
  if (test.kind < kGray || test.kind > kLab) return false;
  const GOICCSpaceRef tagged = GOSpaceAs<GOICCSpace>(space.GetUltimateBaseSpace());
  const GOColorSpaceRef alternate = tagged ? tagged->GetAlternateSpace() : nullptr;
  return alternate && alternate->GetFamily() == kAlternates[test.kind];
}

const GOVRegistration<GOVSelectByICCTagSubType> kRegisterSelectByICCTagSubType;

/*
 * Selects a page when its rotation and the wanted angle differ by whole turns.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectPageRotation.h"

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectPageRotation::GOVSelectPageRotation(std::int32_t degrees)
    : GOVClass({.id = 4500, .name = kName, .certify = GOVCertify::kPageProperties, .barrier = GOVBarrier::kShares}),
      degrees_(degrees) {
  Ready();
}

// 270 matches -90, as 270 + 90 is 360. The 64-bit difference cannot overflow.
bool GOVSelectPageRotation::Judge(GOPage& page) { return (std::int64_t{page.GetRotation()} - degrees_) % 360 == 0; }

const GOVRegistration<GOVSelectPageRotation> kRegisterSelectPageRotation;

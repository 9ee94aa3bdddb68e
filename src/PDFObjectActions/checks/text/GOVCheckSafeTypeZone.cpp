/*
 * Holds the settings of the zone and their stored form, while the search for elements is done by a
 * selector built from zone_.
 */
#include "PDFObjectActions/checks/text/GOVCheckSafeTypeZone.h"

GOVCheckSafeTypeZone::GOVCheckSafeTypeZone(const GOVSafeTypeZone& zone)
    : GOVClass({.id = 3117,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .kinds = kDefaultKinds | GOVKinds::kFormContent,
                .barrier = GOVBarrier::kShares}),
      zone_(zone) {
  Ready();
}

void GOVCheckSafeTypeZone::Fields(GOVFields& f) {
  constexpr std::int32_t kFirstUnusedTag = 2, kLeftMarginTag = 6;
  // Tags 2 to 5 go through a local that is then dropped, so their values never reach the zone,
  // whose own fields start at tag 6.
  for (std::int32_t tag = kFirstUnusedTag; tag < kLeftMarginTag; ++tag) {
    std::int32_t unused = 0;  // older readers expect them
    f(tag, unused);
  }
  zone_.Fields(f, kLeftMarginTag);
}

const GOVRegistration<GOVCheckSafeTypeZone> kRegisterCheckSafeTypeZone;

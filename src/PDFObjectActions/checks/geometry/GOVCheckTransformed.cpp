/*
 * Sets up three checks that differ in their selector and share the rest of their identity card.
 * The selector does the finding, so this code only builds it: once for skewed and flipped objects,
 * and from the fields for rotated ones.
 */
#include "PDFObjectActions/checks/geometry/GOVCheckTransformed.h"

#include "PDFObjectActions/selectors/geometry/GOVSelectTransformed.h"

namespace {

// Takes the card by value and fills in what the three checks share, leaving ID and texts as given.
GOVIdentity AsTransformationCheck(GOVIdentity card) {
  card.certify = GOVCertify::kGeometry;
  card.kinds = GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject;
  card.barrier = GOVBarrier::kShares;
  return card;
}

}  // namespace

GOVCheckRotated::GOVCheckRotated(std::int32_t angle, bool allowRotation)
    : GOVClass(AsTransformationCheck({.id = 1124, .name = kName, .finding = kFinding, .readout = kReadout})),
      angle_(angle),
      allowRotation_(allowRotation) {
  Ready();
}

// Builds a new selector from both fields, so that it matches the current angle and permission.
void GOVCheckRotated::FieldsChanged() { SetSelector(std::make_unique<GOVSelectRotated>(angle_, allowRotation_)); }

GOVCheckSkewed::GOVCheckSkewed()
    : GOVClass(AsTransformationCheck({.id = 1125, .name = kName, .finding = kFinding, .readout = kReadout})) {
  SetSelector(std::make_unique<GOVSelectSkewed>());
}

GOVCheckFlipped::GOVCheckFlipped()
    : GOVClass(AsTransformationCheck({.id = 1127, .name = kName, .finding = kFinding, .readout = kReadout})) {
  SetSelector(std::make_unique<GOVSelectFlipped>());
}

const GOVRegistration<GOVCheckRotated> kRegisterCheckRotated;
const GOVRegistration<GOVCheckSkewed> kRegisterCheckSkewed;
const GOVRegistration<GOVCheckFlipped> kRegisterCheckFlipped;

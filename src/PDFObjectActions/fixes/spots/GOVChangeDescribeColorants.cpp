/*
 * Finds the colorants that a DeviceN space leaves undescribed and returns a copy of the space with
 * a Separation for each, or no replacement if a single one can't be made; the inks found are kept
 * by name for the run, so that mixtures share them.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeDescribeColorants.h"

#include "PDFObjectActions/selectors/spots/GOVSelectDeviceN.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVChangeDescribeColorants::GOVChangeDescribeColorants()
    : GOVClass({.name = kName, .finding = kFinding, .certify = GOVCertify::kColor, .kinds = GOVKinds::kAllContents}) {}

void GOVChangeDescribeColorants::EndRun() {
  GOVSpotSpaceChange::EndRun();
  inksOfPages_.Reset();
  inks_.Reset();
}

GSharedObject<GOSeparationSpace> GOVChangeDescribeColorants::FindInk(const GBuffer& name,
                                                                     const GODeviceNSpace& mixture) {
  const auto [known, isNew] = inks_->try_emplace(name);
  // An ink that came out null is looked for again, since the next mixture may tell its look where
  // this one didn't.
  if (!isNew && known->second) return known->second;
  const GADoc doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  if (!*inksOfPages_) inksOfPages_->emplace(doc);
  GSharedObject<GOSeparationSpace>& ink = known->second;
  ink = (*inksOfPages_)->Find(name, [&](const GOSeparationSpace& space) { return space.GetColorantName() == name; });
  if (!ink) ink = GOVMakeInkOfMixture(doc, mixture, name, name);
  return ink;
}

GOVSpotSpaceChange::Replacement GOVChangeDescribeColorants::ReplaceSpace(
    const GSharedObject<GOSpecialColorSpace>& space, GOColorUse) {
  const auto* const mixture = space->As<GODeviceNSpace>();
  if (!mixture) return {};
  const GTable<GBuffer> missing = GOFindUndescribedColorants(
      *mixture,
      GOPDFXSupport::GetOutputIntentColorSpace(*GOContextStack::GetCurrentDocument(), GOPDFXSupport::kPDFX1a2001));
  if (missing.IsEmpty()) return {};
  // The colorants go into a copy, so giving up halfway leaves the space in the document as it was.
  const GSharedObject<GOSpecialColorSpace> copy = CopySpace(*space);
  for (const GBuffer& name : missing) {
    const auto ink = FindInk(name, *mixture);
    if (!ink) return {};
    copy->As<GODeviceNSpace>()->AddColorant(*ink);
  }
  return {GOColorSpaceRef(copy)};
}

/*
 * Builds the description from the word in kStates at the state's distance from kTrappedUnknown; a
 * state outside the known range gets the plain name instead, which keeps the index within the
 * table.
 */
#include "PDFObjectActions/selectors/metadata/GOVSelectByTrappedFlag.h"

GOVSelectByTrappedFlag::GOVSelectByTrappedFlag(GODocument::TrappedState state, GOVMetadataSource::Location readFrom)
    : GOVClass({.id = 3109, .name = kName, .certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}),
      state_(state),
      readFrom_(readFrom) {
  Ready();
}

GString GOVSelectByTrappedFlag::GetDescription() const {
  if (state_ < GODocument::kTrappedUnknown || state_ > GODocument::kNotTrapped) return GetName();
  return kDescription.Format(kStates[state_ - GODocument::kTrappedUnknown]);
}

const GOVRegistration<GOVSelectByTrappedFlag> kRegisterSelectByTrappedFlag;

/*
 * Asks GOVMetadataSource whether a document's trapped flag has the chosen state, and reports a
 * match or a contradiction between sources with different messages. It also turns the state number
 * in an old entry into readable text.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckTrappedFlag.h"

GOVCheckTrappedFlag::GOVCheckTrappedFlag(GODocument::TrappedState state, GOVMetadataSource::Location readFrom)
    : GOVClass({.id = 3125,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      state_(state),
      readFrom_(readFrom) {
  Ready();
}

void GOVCheckTrappedFlag::CreateMessages() {
  // The offset from kTrappedUnknown is the index: a state two above it gives "False".
  if (IsKnown(state_)) Constant("TrappedFlag", kStates[state_ - GODocument::kTrappedUnknown]);
}

void GOVCheckTrappedFlag::CheckDocument(GODocument& document) {
  const GOVMetadataSource::Answer answer = GOVMetadataSource::TestTrapped(document, readFrom_, state_);
  if (answer == GOVMetadataSource::kYes) Finding();
  if (answer == GOVMetadataSource::kInconsistent) Finding(kInconsistent);
}

void GOVCheckTrappedFlag::InterpretEntry(GOVOldEntry& entry) {
  const std::int32_t state = entry.GetInteger(kOldStateTag);
  // An unknown number gives an empty string instead of an index outside the table.
  entry.Put(IsKnown(state) ? kReadouts[state - GODocument::kTrappedUnknown].ToString() : GString());
}

const GOVRegistration<GOVCheckTrappedFlag> kRegisterCheckTrappedFlag;

/*
 * Turns what the two parts of a stored session report into one session state. Without a first
 * part, the record's state is translated directly; without a second, the document state decides.
 * With both, a corrupt first part or an invalid record makes the session corrupt before anything
 * else is weighed.
 */
#include "VeltracePDFCoreLayer/sessions/GvwHistorySession.h"

GvwSessionState GvwHistorySession::GetState() const {
  if (!part1_) {
    if (!part2_) return GvwSessionState::kEditedOutside;
    switch (part2_->GetState()) {
      case GvwRecordState::kStored:
        return GvwSessionState::kIntact;
      case GvwRecordState::kEditedOutside:
        return GvwSessionState::kEditedOutside;
      default:
        return GvwSessionState::kCorrupt;
    }
  }
  const GvwDocumentState state = part1_->GetState();
  if (part2_) {
    if (state == GvwDocumentState::kCorrupt || part2_->GetState() == GvwRecordState::kInvalid) {
      return GvwSessionState::kCorrupt;
    }
    // Both parts must report an outside edit: kEditedOutside in the first with kStored in the
    // second still gives kIntact.
    const bool outside =
        state == GvwDocumentState::kEditedOutside && part2_->GetState() == GvwRecordState::kEditedOutside;
    return outside ? GvwSessionState::kEditedOutside : GvwSessionState::kIntact;
  }
  switch (state) {
    case GvwDocumentState::kNotVeltrace:
      return GvwSessionState::kOriginal;
    case GvwDocumentState::kNotPreflighted:
    case GvwDocumentState::kErrors:
    case GvwDocumentState::kSuccess:
      return GvwSessionState::kIntact;
    case GvwDocumentState::kEditedOutside:
      return GvwSessionState::kEditedOutside;
    default:
      return GvwSessionState::kCorrupt;
  }
}

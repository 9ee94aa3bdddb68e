/*
 * Stores the marked-content sequences of an object as a shared record and tells the owning content
 * of each change. Being outside any sequence is held as a null state, for which readers get the
 * common empty record.
 */
#include "PDFObjectLayer/content/GOMarkable.h"

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"

GOMarkedContentState::GOMarkedContentState() = default;
GOMarkedContentState::GOMarkedContentState(const GOMarkedContentState& other) = default;
GOMarkedContentState::GOMarkedContentState(const GOMarkedContentSequence& sequence) : sequence_(sequence) {}
GOMarkedContentState::~GOMarkedContentState() = default;

const GSharedObject<GOMarkedContentState>& GOMarkedContentState::GetEmpty() {
  static const GSharedObject<GOMarkedContentState> empty = GMakeShared<GOMarkedContentState>();
  return empty;
}

// Makes a new record with new properties at each call, so objects that shared one state have
// separate ones once cloned.
GSharedObject<GOMarkedContentState> GOMarkedContentState::Clone(GOCloneStrategy& strategy) const {
  const auto clone = GMakeShared<GOMarkedContentState>();
  for (const auto& property : sequence_) clone->Append(property->Clone(strategy));
  return clone;
}

void GOMarkedContentState::SetSequence(const GOMarkedContentSequence& sequence) { sequence_ = sequence; }
void GOMarkedContentState::Append(const GSharedObject<GOMarkedContentProperty>& property) {
  sequence_.Append(property);
}

GOMarkable::GOMarkable(const GOMarkable& source, GOCloneStrategy& strategy)
    : state_(source.state_ ? source.state_->Clone(strategy) : nullptr), markIndex_(source.markIndex_) {}

void GOMarkable::SetMarkedContentSequence(const GOMarkedContentSequence& sequence) {
  state_ = sequence.IsEmpty() ? nullptr : GMakeShared<GOMarkedContentState>(sequence);
  NotifyOwner();
}

void GOMarkable::SetMarkedContentState(const GSharedObject<GOMarkedContentState>& state) {
  // A null state and an empty one end up the same, as null, which keeps the test for marked
  // content simple.
  if (state && !state->GetSequence().IsEmpty()) {
    state_ = state;
  } else if (state_) {
    state_.Reset();
  }
  NotifyOwner();
}

void GOMarkable::SetMarkIndex(std::int32_t index) {
  markIndex_ = index;
  NotifyOwner();
}

// An object without an owning content changes silently.
void GOMarkable::NotifyOwner() const {
  if (GOContent* owner = GetMarkableOwner()) owner->SetModified();
}

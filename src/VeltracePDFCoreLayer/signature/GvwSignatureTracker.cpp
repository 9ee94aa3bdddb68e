/*
 * Keeps the signature field of one document from the signal before signing until the one after
 * success or failure.
 */
#include "VeltracePDFCoreLayer/signature/GvwSignatureTracker.h"

GvwSignatureTracker::GvwSignatureTracker(const GADoc& doc) : doc_(doc) {
  for (const GADocSignal signal : {kGAWillSign, kGADidSign, kGASigningFailed}) Subscribe(signal);
}

GAObject GvwSignatureTracker::GetUnsignedValue() const { return field_.IsValid() ? field_.Get("V"_name) : GAObject(); }

void GvwSignatureTracker::DropUnsignedValue() {
  if (field_.IsValid()) field_.Remove("V"_name);
}

void GvwSignatureTracker::Receive(std::intptr_t key, const GADocDigSignatureMessage& message) {
  // Signals about other documents must not touch field_.
  if (!(message.doc == doc_)) return;
  field_ = key == kGAWillSign ? message.field : GADict();
}

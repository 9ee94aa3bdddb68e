#pragma once

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "pdf-core/objects/GADocMessages.h"

// Knows whether the document is being signed, and what the signature will be written to.
class GvwSignatureTracker final : private GReceiver<GADocDigSignatureMessage> {
 public:
  explicit GvwSignatureTracker(const GADoc& doc);

  // From the preparation of the signature until it is there, or was given up.
  bool IsSignatureInProgress() const { return field_.IsValid(); }
  // The value that the save leaves room for; an empty handle when no signature is in progress.
  GAObject GetUnsignedValue() const;
  // After a save that failed, so that nobody takes it for a signature.
  void DropUnsignedValue();

 private:
  void Receive(std::intptr_t key, const GADocDigSignatureMessage& message) override;

  const GADoc doc_;
  GADict field_;
};

#pragma once

#include <cstdint>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "colour/GCICCProfile.h"
#include "pdf-core/objects/GADoc.h"

// The profile of each document's PDF/X output intent. An answer holds until any PDF object changes, the document is
// saved or closed, or the visitors' module stops.
class GOVOutputIntentCache final : private GReceiver<GADoc> {
 public:
  static GOVOutputIntentCache& GetInstance();

  // Empty unless the document has exactly one such intent, and that has a profile stream.
  GCICCProfileRef GetProfile(const GADoc& doc);
  void Remove(const GADoc& doc) { profiles_.erase(doc); }

 private:
  struct Entry {
    GCICCProfileRef profile;
    std::uint64_t changeCount;
  };

  GOVOutputIntentCache();
  void Receive(std::intptr_t, const GADoc& doc) override { Remove(doc); }

  std::unordered_map<GADoc, Entry> profiles_;
};

#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string_view>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// What programs on the local network send each other: two numbers that say what it is, and bytes.
struct GNetworkMessage {
  static constexpr std::int32_t kAnyType = -1;

  std::int32_t type = kAnyType, id = 0;
  GBuffer data;
  GBuffer source;  // the sender's address, in a message that was received
};

// "RRRRiiiiinnnggg,TYPE,ID,DATA"
GBuffer GNFormatNetworkMessage(const GNetworkMessage& message);
// Nothing for bytes that are no message.
std::optional<GNetworkMessage> GNParseNetworkMessage(std::string_view bytes, std::string_view source);

// Messages that wait to be taken, a hundred of each type and ID, and a hundred such pairs.
class GNMessageTable {
 public:
  static constexpr std::size_t kLimit = 100;

  // False when there is no room.
  bool Add(const GNetworkMessage& message);
  // The oldest of the pair.
  std::optional<GNetworkMessage> Take(std::int32_t type, std::int32_t id);
  void Clear() { queues_.clear(); }

 private:
  struct Queue {
    std::int32_t type, id;
    std::deque<GNetworkMessage> messages;
  };
  Queue* Find(std::int32_t type, std::int32_t id);

  std::vector<Queue> queues_;
};

/*
 * Turns messages into text lines and back, and queues received ones by type and ID. The table has
 * no lock of its own, so callers on several threads must guard it.
 */
#include "NetworkSupportLayer/udp/GNetworkMessage.h"

#include <cstdlib>
#include <string>

namespace {

constexpr std::string_view kHeader = "RRRRiiiiinnnggg";

}  // namespace

// Type 7, ID 12 and data "abc" give "RRRRiiiiinnnggg,7,12,abc". The data come last, so they may
// contain commas themselves.
GBuffer GNFormatNetworkMessage(const GNetworkMessage& message) {
  return GBuffer(std::string(kHeader) + "," + std::to_string(message.type) + "," + std::to_string(message.id) + "," +
                 message.data.ToStdString());
}

std::optional<GNetworkMessage> GNParseNetworkMessage(std::string_view bytes, std::string_view source) {
  // The second test makes sure that there is a byte after the header to remove with it.
  if (!bytes.starts_with(kHeader) || bytes.size() == kHeader.size()) return std::nullopt;
  bytes.remove_prefix(kHeader.size() + 1);
  std::int32_t numbers[2];
  for (std::int32_t& number : numbers) {
    const std::size_t comma = bytes.find(',');
    if (comma == bytes.npos) return std::nullopt;
    // strtol needs a terminated string, hence the copy. Text without a number gives 0.
    number = static_cast<std::int32_t>(std::strtol(std::string(bytes.substr(0, comma)).c_str(), nullptr, 10));
    bytes.remove_prefix(comma + 1);
  }
  return GNetworkMessage{numbers[0], numbers[1], GBuffer(bytes), GBuffer(source)};
}

// The pointer holds only until queues_ grows or is cleared.
GNMessageTable::Queue* GNMessageTable::Find(std::int32_t type, std::int32_t id) {
  for (Queue& queue : queues_) {
    if (queue.type == type && queue.id == id) return &queue;
  }
  return nullptr;
}

bool GNMessageTable::Add(const GNetworkMessage& message) {
  Queue* queue = Find(message.type, message.id);
  if (!queue && queues_.size() < kLimit) queue = &queues_.emplace_back(Queue{message.type, message.id, {}});
  if (!queue || queue->messages.size() == kLimit) return false;
  queue->messages.push_back(message);
  return true;
}

std::optional<GNetworkMessage> GNMessageTable::Take(std::int32_t type, std::int32_t id) {
  Queue* queue = Find(type, id);
  if (!queue || queue->messages.empty()) return std::nullopt;
  // Moved out first, because pop_front destroys the element.
  GNetworkMessage message = std::move(queue->messages.front());
  queue->messages.pop_front();
  return message;
}

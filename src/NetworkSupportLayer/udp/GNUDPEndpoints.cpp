/*
 * Carries GNetworkMessage over GNUDPPort in three ways. The client and the server read only while
 * their DoEvents runs, and call the listener or handler on that caller's thread. The broadcaster
 * reads on its own thread instead: Listen passes datagrams to Keep, which stores the wanted ones
 * under the mutex until Receive takes them.
 */
#include "NetworkSupportLayer/udp/GNUDPEndpoints.h"

#include <algorithm>

#include "NetworkSupportLayer/transport/GNError.h"

// Send and DoEvents use the address found here, so this must come first. A host that isn't found
// leaves a closed port closed.
bool GNUDPClientImp::Open() { return GNFindAddress(host_, address_) && port_.Open(localPort_) == GNError::kNone; }

std::int32_t GNUDPClientImp::Send(const GNetworkMessage& message) {
  return port_.Send(address_, remotePort_, GNFormatNetworkMessage(message).View());
}

std::int32_t GNUDPClientImp::DoEvents(std::chrono::milliseconds wait) {
  return port_.Receive(wait, nullptr, [&](std::string_view data, std::uint32_t sender, std::uint16_t port) {
    if (sender != address_ || port != remotePort_) return;  // anybody can send here
    if (const auto message = GNParseNetworkMessage(data, GNFormatAddress(sender))) listener_.OnMessage(*message);
  });
}

std::int32_t GNUDPServerImp::DoEvents(std::chrono::milliseconds wait) {
  return port_.Receive(wait, nullptr, [&](std::string_view data, std::uint32_t sender, std::uint16_t port) {
    const auto request = GNParseNetworkMessage(data, GNFormatAddress(sender));
    // The reply starts with type -1 and ID 0; nothing is copied from the request, so the handler
    // must fill in both.
    GNetworkMessage reply;
    if (request && handler_.OnRequest(*request, reply)) port_.Send(sender, port, GNFormatNetworkMessage(reply).View());
  });
}

std::int32_t PNMacMessageSendBroadCastImp::SetActive(bool active) {
  if (active == listener_.joinable()) return GNError::kNone;
  if (!active) {
    // The order matters: the signal wakes the thread, the join waits until it has left the port,
    // and only then may the port be closed.
    stop_.Raise();
    listener_.join();
    port_.Close();
    return GNError::kNone;
  }
  if (const std::int32_t error = port_.Open(portNumber_); error != GNError::kNone) return error;
  // The signal is still raised from the last stop, and Listen would end at once.
  stop_.Clear();
  listener_ = std::thread([this] { Listen(); });
  return GNError::kNone;
}

void PNMacMessageSendBroadCastImp::Listen() {
  constexpr std::chrono::seconds kTurn{10};
  while (!stop_.IsRaised()) {
    port_.Receive(kTurn, &stop_,
                  [this](std::string_view data, std::uint32_t sender, std::uint16_t) { Keep(data, sender); });
  }
}

void PNMacMessageSendBroadCastImp::Keep(std::string_view data, std::uint32_t sender) {
  if (!receivesOwn_ && GNNetworkConfiguration::IsLocalAddress(sender)) return;
  const auto message = GNParseNetworkMessage(data, GNFormatAddress(sender));
  if (!message) return;
  // Parsing is done before the lock, so it doesn't hold up those who take messages.
  const std::lock_guard lock(mutex_);
  const bool isWanted = std::any_of(types_.begin(), types_.end(), [&](std::int32_t type) {
    return type == GNetworkMessage::kAnyType || type == message->type;
  });
  if (isWanted) messages_.Add(*message);
}

void PNMacMessageSendBroadCastImp::Send(const GNetworkMessage& message) const {
  std::uint32_t address;
  if (GNFindAddress(address_, address)) port_.Send(address, portNumber_, GNFormatNetworkMessage(message).View());
}

// Doesn't wait. The type must match exactly: kAnyType is no wildcard here, unlike in Subscribe.
std::optional<GNetworkMessage> PNMacMessageSendBroadCastImp::Receive(std::int32_t type, std::int32_t id) {
  const std::lock_guard lock(mutex_);
  return messages_.Take(type, id);
}

// Duplicates are kept on purpose: after two calls for type 5, one Unsubscribe still leaves it
// wanted. Calls beyond a hundred entries have no effect.
void PNMacMessageSendBroadCastImp::Subscribe(std::int32_t type) {
  const std::lock_guard lock(mutex_);
  if (types_.size() < GNMessageTable::kLimit) types_.push_back(type);
}

void PNMacMessageSendBroadCastImp::Unsubscribe(std::int32_t type) {
  const std::lock_guard lock(mutex_);
  const auto at = std::find(types_.begin(), types_.end(), type);
  if (at != types_.end()) types_.erase(at);
}

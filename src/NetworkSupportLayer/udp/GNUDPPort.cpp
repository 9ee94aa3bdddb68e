/*
 * Wraps one non-blocking IPv4 datagram socket and the system's address lookups. Addresses and
 * ports are in host byte order for callers and are turned round only at the system calls. Open
 * must precede Send and Receive, which otherwise answer kNotConnected; Receive does its waiting in
 * poll and then empties the socket without blocking.
 */
#include "NetworkSupportLayer/udp/GNUDPPort.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <vector>

#include "NetworkSupportLayer/transport/GNAbortSignal.h"
#include "NetworkSupportLayer/transport/GNError.h"

namespace {

bool GetAddresses(std::vector<std::uint32_t>& addresses) {
  ifaddrs* list = nullptr;
  if (getifaddrs(&list) != 0) return false;
  for (const ifaddrs* entry = list; entry; entry = entry->ifa_next) {
    // An interface may have no address at all, so the pointer is tested before its family is read.
    if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || !(entry->ifa_flags & IFF_UP)) continue;
    addresses.push_back(ntohl(reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr.s_addr));
  }
  freeifaddrs(list);
  return true;
}

sockaddr_in MakeAddress(std::uint32_t address, std::uint16_t port) {
  sockaddr_in result{};
  result.sin_family = AF_INET;
  result.sin_addr.s_addr = htonl(address);
  result.sin_port = htons(port);
  return result;
}

}  // namespace

bool GNNetworkConfiguration::GetLocalAddress(std::uint32_t& address) {
  std::vector<std::uint32_t> all;
  address = 0;
  if (!GetAddresses(all)) return false;
  if (!all.empty()) address = all[0];
  for (const std::uint32_t one : all) {
    if (one == 0 || one == INADDR_LOOPBACK) continue;
    address = one;
    break;
  }
  return true;
}

// Also false when the system can't list the addresses. The list is read anew at each call, so
// changes of the network are noticed.
bool GNNetworkConfiguration::IsLocalAddress(std::uint32_t address) {
  std::vector<std::uint32_t> all;
  if (!GetAddresses(all)) return false;
  for (const std::uint32_t one : all) {
    if (one == address) return true;
  }
  return false;
}

std::int32_t GNUDPPort::Open(std::uint16_t localPort) {
  // An open port stays as it is, even if another number is asked for; Close has to come first.
  if (IsOpen()) return GNError::kNone;
  socket_ = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  const int on = 1;
  const sockaddr_in address = MakeAddress(INADDR_ANY, localPort);
  // Reuse of the address must be set before bind to have an effect on it. Without the broadcast
  // option the system refuses to send to broadcast addresses.
  if (socket_ < 0 || setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) != 0 ||
      setsockopt(socket_, SOL_SOCKET, SO_BROADCAST, &on, sizeof on) != 0 ||
      bind(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
    // Closing may change errno, so it is saved first.
    const int error = errno;
    Close();
    return GNError::FromSystem(error);
  }
  return GNError::kNone;
}

void GNUDPPort::Close() {
  if (socket_ >= 0) close(socket_);
  socket_ = -1;
}

// Tells which port the system chose after Open(0). For a closed socket the address stays zeroed
// and the answer is 0.
std::uint16_t GNUDPPort::GetLocalPort() const {
  sockaddr_in address{};
  socklen_t length = sizeof address;
  getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &length);
  return ntohs(address.sin_port);
}

std::int32_t GNUDPPort::Send(std::uint32_t address, std::uint16_t port, std::string_view data) const {
  if (!IsOpen()) return GNError::kNotConnected;
  const sockaddr_in target = MakeAddress(address, port);
  const ssize_t sent = sendto(socket_, data.data(), data.size(), MSG_NOSIGNAL,
                              reinterpret_cast<const sockaddr*>(&target), sizeof target);
  return sent < 0 ? GNError::FromSystem(errno) : +GNError::kNone;
}

std::int32_t GNUDPPort::Receive(std::chrono::milliseconds wait, const GNAbortSignal* signal,
                                const Receiver& receiver) const {
  if (!IsOpen()) return GNError::kNotConnected;
  constexpr int kMostAtOnce = 1000;  // somebody may send faster than we read
  // poll skips a negative descriptor, so without a signal only the socket is watched.
  pollfd waits[] = {{socket_, POLLIN, 0}, {signal ? signal->GetDescriptor() : -1, POLLIN, 0}};
  // A wait of 0 returns at once. After an interruption by a system signal the reading below goes
  // on with what is there.
  if (poll(waits, 2, static_cast<int>(wait.count())) < 0 && errno != EINTR) return GNError::FromSystem(errno);
  std::vector<char> data(0x10000);
  for (int i = 0; i < kMostAtOnce; ++i) {
    sockaddr_in sender{};
    // recvfrom overwrites the length, so it is set afresh for each datagram.
    socklen_t length = sizeof sender;
    const ssize_t count = recvfrom(socket_, data.data(), data.size(), 0, reinterpret_cast<sockaddr*>(&sender), &length);
    // An empty queue ends the loop here, since the socket doesn't block. A count of 0 is an empty
    // datagram and is handed over.
    if (count < 0) break;
    // The view leads into a buffer that the next datagram overwrites; a receiver that keeps the
    // bytes must copy them.
    receiver({data.data(), static_cast<std::size_t>(count)}, ntohl(sender.sin_addr.s_addr), ntohs(sender.sin_port));
  }
  return GNError::kNone;
}

std::string GNFormatAddress(std::uint32_t address) {
  char text[INET_ADDRSTRLEN] = "";
  const in_addr bytes = {htonl(address)};
  inet_ntop(AF_INET, &bytes, text, sizeof text);
  return text;
}

// Takes the first IPv4 address found and may block while the system looks up a name. On failure
// the address is left untouched.
bool GNFindAddress(const std::string& host, std::uint32_t& address) {
  addrinfo hints{}, *found = nullptr;
  hints.ai_family = AF_INET;
  hints.ai_socktype = SOCK_DGRAM;
  if (host.empty() || getaddrinfo(host.c_str(), nullptr, &hints, &found) != 0) return false;
  address = ntohl(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr);
  freeaddrinfo(found);
  return true;
}

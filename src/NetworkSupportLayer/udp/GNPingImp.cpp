/*
 * Asks a host for one ICMP echo and tells whether it answered in time. PingHost finds the address,
 * limits the arguments and picks the way: a socket of this process through Echo, or the system's
 * ping through RunPing when no socket can be had. Echo builds the packet, sends it and lets
 * IsReply sift what comes in until the time is up. Nothing is kept between calls, and each call
 * blocks its caller.
 */
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstring>

#include "NetworkSupportLayer/udp/GNUDPEndpoints.h"

namespace {

// With 8 bytes of ICMP header and 20 of a plain IP header this makes 65028, still below the 65535
// that an IPv4 packet can have.
constexpr std::int32_t kLargestEcho = 65000;

// Adds the bytes as big-endian 16-bit words, folds the carries back in and inverts: 08 00 00 00 12
// 34 00 01 sums to 0x1A35 and gives 0xE5CA. An odd last byte counts as the upper half of a word.
std::uint16_t GetChecksum(const std::vector<std::uint8_t>& packet) {
  std::uint32_t sum = 0;
  for (std::size_t i = 0; i < packet.size(); ++i) sum += i % 2 ? packet[i] : packet[i] << 8;
  while (sum >> 16) sum = (sum & 0xFFFF) + (sum >> 16);
  return htons(static_cast<std::uint16_t>(~sum));
}

// Whether the bytes answer the packet. Behind a raw socket an IP header stands in front.
bool IsReply(const std::uint8_t* data, std::size_t length, bool isRaw, const std::vector<std::uint8_t>& packet) {
  // The low four bits count the header in words of four bytes: 0x45 gives 5, so the ICMP part
  // starts at 20.
  const std::size_t start = isRaw && length > 0 ? 4u * (data[0] & 15) : 0;
  if (length < start + packet.size() || data[start] != ICMP_ECHOREPLY) return false;
  const std::size_t compared = isRaw ? 4 : 6;  // the system chooses the identifier of the other kind
  return std::equal(packet.begin() + static_cast<std::ptrdiff_t>(compared), packet.end(), data + start + compared);
}

bool Echo(int socket, bool isRaw, const sockaddr_in& address, std::chrono::seconds limit, std::int32_t size) {
  std::vector<std::uint8_t> packet(sizeof(icmphdr) + static_cast<std::size_t>(size));
  icmphdr header{};
  header.type = ICMP_ECHO;
  header.un.echo.id = htons(static_cast<std::uint16_t>(getpid()));
  header.un.echo.sequence = htons(1);
  std::memcpy(packet.data(), &header, sizeof header);
  // The sum has to be taken while the checksum field is still zero, so the header is copied in
  // twice.
  header.checksum = GetChecksum(packet);
  std::memcpy(packet.data(), &header, sizeof header);
  if (sendto(socket, packet.data(), packet.size(), 0, reinterpret_cast<const sockaddr*>(&address), sizeof address) < 0)
    return false;

  // The end is fixed once, so that packets meant for others can't prolong the wait.
  const auto end = std::chrono::steady_clock::now() + limit;
  std::vector<std::uint8_t> reply(0x10000);
  for (;;) {
    const auto left =
        std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now()).count();
    pollfd wait = {socket, POLLIN, 0};
    if (left <= 0 || poll(&wait, 1, static_cast<int>(left)) <= 0) return false;
    const ssize_t count = recv(socket, reply.data(), reply.size(), 0);
    if (count > 0 && IsReply(reply.data(), static_cast<std::size_t>(count), isRaw, packet)) return true;
  }
}

// The system's program may do what this process may not.
bool RunPing(const std::string& address, std::int32_t seconds, std::int32_t size) {
  std::string words[] = {"ping", "-n", "-q", "-c", "1", "-W", std::to_string(seconds), "-s", std::to_string(size),
                         address};
  std::vector<char*> arguments;
  // These pointers lead into the strings of words, which must stay unchanged until the program is
  // started.
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  for (const int stream : {STDOUT_FILENO, STDERR_FILENO})
    posix_spawn_file_actions_addopen(&actions, stream, "/dev/null", O_WRONLY, 0);
  pid_t process;
  const int error = posix_spawnp(&process, "ping", &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  int status = 0;
  // The process number is set only if the start succeeded, so the error is tested first. Waiting
  // also keeps the ended child from staying behind as a zombie.
  return error == 0 && waitpid(process, &status, 0) == process && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}  // namespace

bool GNPingImp::PingHost(const std::string& host, std::int32_t seconds, std::int32_t size) {
  std::uint32_t number;
  if (!GNFindAddress(host, number)) return false;
  seconds = std::max(seconds, 1);
  size = std::clamp(size, 0, kLargestEcho);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(number);
  for (const int kind : {SOCK_DGRAM, SOCK_RAW}) {
    const int socket = ::socket(AF_INET, kind | SOCK_CLOEXEC, IPPROTO_ICMP);
    // Only a socket that can't be made leads to the next kind; an echo without an answer is final.
    if (socket < 0) continue;
    const bool answered = Echo(socket, kind == SOCK_RAW, address, std::chrono::seconds(seconds), size);
    close(socket);
    return answered;
  }
  return RunPing(GNFormatAddress(number), seconds, size);
}

#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

class GNAbortSignal;

// The machine's own IPv4 addresses, as numbers with the first octet on top.
class GNNetworkConfiguration {
 public:
  // The first that is no 127.0.0.1, if there is one. False when the system tells nothing.
  static bool GetLocalAddress(std::uint32_t& address);
  static bool IsLocalAddress(std::uint32_t address);
};

// A socket for datagrams. Other programs of this machine may use the same port. Functions answer a GNError.
class GNUDPPort {
 public:
  using Receiver = std::function<void(std::string_view data, std::uint32_t sender, std::uint16_t port)>;

  GNUDPPort() = default;
  GNUDPPort(const GNUDPPort&) = delete;
  GNUDPPort& operator=(const GNUDPPort&) = delete;
  ~GNUDPPort() { Close(); }

  // Port 0 is any that is free.
  std::int32_t Open(std::uint16_t localPort);
  void Close();
  bool IsOpen() const { return socket_ >= 0; }
  std::uint16_t GetLocalPort() const;

  std::int32_t Send(std::uint32_t address, std::uint16_t port, std::string_view data) const;
  // Hands over what has come, and waits for the first for that long, or until the signal.
  std::int32_t Receive(std::chrono::milliseconds wait, const GNAbortSignal* signal, const Receiver& receiver) const;

 private:
  int socket_ = -1;
};

// "127.0.0.1"; the second asks the system for names. False for what is no address.
std::string GNFormatAddress(std::uint32_t address);
bool GNFindAddress(const std::string& host, std::uint32_t& address);

#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "NetworkSupportLayer/transport/GNTransfer.h"

// The address of a host as part of a URL, "http://host:21"; empty for what can be none.
std::string GNMakeURL(const char* scheme, const std::string& host, std::int32_t port);

// A connection to a server, straight or through a proxy, for the protocols that this library speaks by itself. Every
// wait ends when nothing moves for the time-out, or at once with the abort signal. All answer a GNError.
class GNStream {
 public:
  GNStream(const GNAbortSignal& abort, std::chrono::milliseconds timeout) : abort_(abort), timeout_(timeout) {}
  GNStream(const GNStream&) = delete;
  GNStream& operator=(const GNStream&) = delete;
  ~GNStream() { Close(); }

  std::int32_t Connect(const std::string& host, std::int32_t port, const GNProxy& proxy);
  // Waits for the one who calls back: a connection from the host to which the other stream leads.
  std::int32_t Listen(const GNStream& other);
  std::int32_t Accept(const GNStream& other);
  void Close();

  bool IsOpen() const { return socket_ >= 0; }
  int GetSocket() const { return socket_; }
  void SetTimeout(std::chrono::milliseconds timeout) { timeout_ = timeout; }
  // "127.0.0.1": this end's address or the other's; without `port` when that is null.
  std::string GetAddress(bool isPeer, std::int32_t* port = nullptr) const;

  // Up to `size` bytes; none at the end.
  std::int32_t Read(char* data, std::size_t size, std::size_t& count);
  std::int32_t Write(const char* data, std::size_t size);

 private:
  std::int32_t Wait(short event) const;

  const GNAbortSignal& abort_;
  std::chrono::milliseconds timeout_;
  std::unique_ptr<GNTransfer> connection_;  // holds the socket, unless that is our own
  int socket_ = -1;
};

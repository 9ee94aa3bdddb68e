#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "NetworkSupportLayer/transport/GNAbortSignal.h"
#include "NetworkSupportLayer/udp/GNUDPPort.h"
#include "NetworkSupportLayer/udp/GNetworkMessage.h"

class GNUDPMessageListener {
 public:
  virtual ~GNUDPMessageListener() = default;
  // True for the reply that was waited for.
  virtual bool OnMessage(const GNetworkMessage& message) = 0;
};

class GNUDPRequestHandler {
 public:
  virtual ~GNUDPRequestHandler() = default;
  // False when nothing is to be answered.
  virtual bool OnRequest(const GNetworkMessage& request, GNetworkMessage& reply) = 0;
};

// Asks one host. What it answers comes while DoEvents runs. Functions answer a GNError.
class GNUDPClientImp {
 public:
  GNUDPClientImp(std::uint16_t localPort, const std::string& host, std::uint16_t port, GNUDPMessageListener& listener)
      : localPort_(localPort), host_(host), remotePort_(port), listener_(listener) {}

  bool Open();
  void Close() { port_.Close(); }
  bool IsActive() const { return port_.IsOpen(); }
  std::int32_t Send(const GNetworkMessage& message);
  std::int32_t DoEvents(std::chrono::milliseconds wait = std::chrono::milliseconds(0));

 private:
  std::uint16_t localPort_;
  std::string host_;
  std::uint16_t remotePort_;
  std::uint32_t address_ = 0;
  GNUDPMessageListener& listener_;
  GNUDPPort port_;
};

// Answers requests while DoEvents runs.
class GNUDPServerImp {
 public:
  explicit GNUDPServerImp(GNUDPRequestHandler& handler) : handler_(handler) {}

  bool Start(std::uint16_t port) { return port_.Open(port) == 0; }
  void Stop() { port_.Close(); }
  std::uint16_t GetPort() const { return port_.GetLocalPort(); }
  std::int32_t DoEvents(std::chrono::milliseconds wait = std::chrono::milliseconds(0));

 private:
  GNUDPRequestHandler& handler_;
  GNUDPPort port_;
};

// Tells every machine of the local network, and keeps what the others tell until somebody takes it. A thread of its own
// listens while it is active; all functions may be called from any thread.
class PNMacMessageSendBroadCastImp {
 public:
  // The address says whom it reaches; "127.255.255.255" is this machine alone.
  PNMacMessageSendBroadCastImp(std::uint16_t port, const std::string& address) : portNumber_(port), address_(address) {}
  PNMacMessageSendBroadCastImp(const PNMacMessageSendBroadCastImp&) = delete;
  PNMacMessageSendBroadCastImp& operator=(const PNMacMessageSendBroadCastImp&) = delete;
  ~PNMacMessageSendBroadCastImp() { SetActive(false); }

  std::int32_t SetActive(bool active);
  void Send(const GNetworkMessage& message) const;
  std::optional<GNetworkMessage> Receive(std::int32_t type, std::int32_t id);
  // Only these types are kept; GNetworkMessage::kAnyType stands for all. Each needs its own Unsubscribe.
  void Subscribe(std::int32_t type);
  void Unsubscribe(std::int32_t type);
  // Messages of this machine too, its own among them.
  void SetReceiveOwn(bool receive) { receivesOwn_ = receive; }

 private:
  void Listen();
  void Keep(std::string_view data, std::uint32_t sender);

  const std::uint16_t portNumber_;
  const std::string address_;
  GNUDPPort port_;
  std::thread listener_;
  GNAbortSignal stop_;
  std::atomic<bool> receivesOwn_ = false;
  std::mutex mutex_;  // for what follows
  GNMessageTable messages_;
  std::vector<std::int32_t> types_;
};

// Whether a host answers one echo of that many bytes within so many seconds.
class GNPingImp {
 public:
  static bool PingHost(const std::string& host, std::int32_t seconds, std::int32_t size);
};

#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/ipc/GIPCQueue.h"

struct GIPCOutgoingMessage {
  std::int32_t process = 0;  // the receiver and its queue
  std::int32_t queue = 0;
  std::int32_t type = 0;
  GBuffer payload;
  bool unique = false;  // not while the same message waits there
};

class GIPCMessageHandler {
 public:
  virtual ~GIPCMessageHandler();
  virtual void HandleIPCMessage(const GIPCMessage& message) = 0;
};

// The process's end of the messages between processes. It works at each idle-time slice: delivers what waits, then
// hands what came to the handlers of its type.
class GIPCManager final : public GReceiver<GEmptyMessage> {
 public:
  GIPCManager() = default;
  ~GIPCManager() override;

  // Listens from now on, and tells the others in the directory.
  void OpenInbox(std::int32_t queue);
  // Messages for a process that does not listen are dropped; for a full queue they wait.
  void Post(GIPCOutgoingMessage message);
  void AddHandler(std::int32_t type, GIPCMessageHandler& handler) { handlers_[type].Append(&handler); }
  void RemoveHandler(std::int32_t type, GIPCMessageHandler& handler) { handlers_[type].RemoveValue(&handler); }

  void Receive(std::intptr_t key, const GEmptyMessage& message) override;
  void SendPendingMessages();
  void DispatchIncomingMessages();

 private:
  void Start();

  bool started_ = false;
  std::unique_ptr<GIPCQueue> inbox_;
  std::unique_ptr<GIPCDirectory> directory_;
  GTable<GIPCOutgoingMessage> outgoing_;
  std::map<std::int32_t, GTable<GIPCMessageHandler*>> handlers_;
};

// The process-wide manager lives from the first acquisition to the last release.
GIPCManager& AcquireIPCManager();
void ReleaseIPCManager();

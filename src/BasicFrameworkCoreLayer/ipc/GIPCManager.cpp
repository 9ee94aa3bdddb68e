#include "BasicFrameworkCoreLayer/ipc/GIPCManager.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"

namespace {

constexpr std::int32_t kInboxCapacity = 1 << 20;

std::unique_ptr<GIPCManager> current;
std::int32_t useCount = 0;

}  // namespace

GIPCMessageHandler::~GIPCMessageHandler() = default;

GIPCManager::~GIPCManager() {
  try {
    SendPendingMessages();
    DispatchIncomingMessages();
  } catch (...) {  // what remains goes with us
  }
}

void GIPCManager::Start() {
  if (!std::exchange(started_, true)) Subscribe(kIdleSliceSignal);
}

void GIPCManager::Post(GIPCOutgoingMessage message) {
  outgoing_.Append(std::move(message));
  Start();
}

void GIPCManager::OpenInbox(std::int32_t queue) {
  inbox_ = GIPCQueue::Create(queue, kInboxCapacity);
  directory_ = std::make_unique<GIPCDirectory>();
  directory_->Register(GProcessInfo::GetCurrentProcessId(), queue);
  Start();
}

void GIPCManager::Receive(std::intptr_t key, const GEmptyMessage&) {
  if (key != kIdleSliceSignal) return;
  SendPendingMessages();
  DispatchIncomingMessages();
}

void GIPCManager::SendPendingMessages() {
  for (GIPCOutgoingMessage& message : std::exchange(outgoing_, {})) {
    bool taken = true;
    try {
      GIPCQueue queue(message.process, message.queue);
      taken =
          message.unique ? queue.SendUnique(message.type, message.payload) : queue.Send(message.type, message.payload);
    } catch (const GException&) {  // nobody listens there
    }
    if (!taken) outgoing_.Append(std::move(message));
  }
}

void GIPCManager::DispatchIncomingMessages() {
  if (!inbox_) return;
  GTable<GIPCMessage> messages;
  try {
    inbox_->ReadAllMessages(messages);
  } catch (const GException&) {  // damaged: what stood before the damage counts
  }
  for (const GIPCMessage& message : messages) {
    const auto found = handlers_.find(message.type);
    if (found == handlers_.end()) continue;
    for (GTableIterator<GIPCMessageHandler*> i(found->second); i.Next();) i.Get()->HandleIPCMessage(message);
  }
}

GIPCManager& AcquireIPCManager() {
  if (++useCount == 1) current = std::make_unique<GIPCManager>();
  return *current;
}

void ReleaseIPCManager() {
  if (useCount > 0 && --useCount == 0) current.reset();
}

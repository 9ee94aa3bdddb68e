/*
 * Provides a user message that shows nothing, and a queue of functions that wait for the idle
 * signal. Post adds to the queue under a mutex; on the signal the handler takes functions out one
 * by one and runs them in the order in which they came. Without a handler, before Create or after
 * Destroy, posted functions are dropped.
 */
#include "BasicFrameworkCoreLayer/core/GUserMessage.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"

GUserMessage::~GUserMessage() = default;

GUserMessage& GUserMessage::GetInstance() {
  struct Silent final : GUserMessage {};
  // Not freed, so it stays usable during the exit of the process.
  static Silent& instance = *new Silent;
  return instance;
}

void GUserMessage::ShowMessage(const GString&, const GString&) {}

namespace {

class Handler final : GReceiver<GEmptyMessage> {
 public:
  Handler() { Subscribe(kIdleSignal); }
  // The caller must hold handlerMutex.
  void Add(std::function<void()> message) { queue_.push_back(std::move(message)); }

 private:
  void Receive(std::intptr_t, const GEmptyMessage&) override;

  std::deque<std::function<void()>> queue_;
};

std::mutex handlerMutex;  // guards the handler and its queue, never held while a message runs

std::unique_ptr<Handler>& TheMessageHandler() {
  static auto& instance = *new std::unique_ptr<Handler>;
  return instance;
}

void Handler::Receive(std::intptr_t, const GEmptyMessage&) {
  // Goes on until the queue is empty, so what a message posts meanwhile runs in the same round.
  for (;;) {
    std::function<void()> message;
    {
      const std::lock_guard lock(handlerMutex);
      if (queue_.empty()) return;
      message = std::move(queue_.front());
      queue_.pop_front();
    }
    // The lock is released by now: a message that posts would otherwise wait for a mutex its own
    // thread holds.
    message();
  }
}

}  // namespace

void GUserMessageHandler::Create() {
  auto handler = std::make_unique<Handler>();
  const std::lock_guard lock(handlerMutex);
  TheMessageHandler() = std::move(handler);
}

void GUserMessageHandler::Destroy() {
  std::unique_ptr<Handler> handler;  // destroyed without the lock: its messages may post
  const std::lock_guard lock(handlerMutex);
  handler = std::move(TheMessageHandler());
}

void GUserMessageHandler::Post(std::function<void()> message) {
  const std::lock_guard lock(handlerMutex);
  if (TheMessageHandler()) TheMessageHandler()->Add(std::move(message));
}

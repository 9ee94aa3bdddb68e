/*
 * Shares idle time among registered clients, taking them in turn. Clients join and leave through
 * their constructor and destructor, and the manager listens to kIdleSliceSignal only while it has
 * some. A client without work is dropped and is not asked again.
 */
#include "BasicFrameworkCoreLayer/core/GIdleTime.h"

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GStopWatch.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

constexpr double kPause = 0.25;
constexpr double kSlice = 0.05;

class Manager final : GReceiver<GEmptyMessage> {
 public:
  void Add(GIdleTimeClient* client) {
    clients_.AddUnique(client);
    if (watch_.IsRunning()) return;
    watch_.Start();
    Subscribe(kIdleSliceSignal);
  }
  // A client that already ran out of work is no longer listed when its destructor calls this,
  // hence the early return. With clients A, B, C and current_ at B, removing A moves current_ from
  // 1 to 0, so C still follows.
  void Remove(GIdleTimeClient* client) {
    const std::int32_t index = clients_.Find(client);
    if (index < 0) return;
    clients_.RemoveAt(index);
    if (index <= current_) --current_;  // the next in turn stays the next
    if (!clients_.IsEmpty()) return;
    watch_.Stop();
    Unsubscribe(kIdleSliceSignal);
  }

 private:
  void Receive(std::intptr_t, const GEmptyMessage&) override {
    if (watch_.GetElapsed() < kPause) return;
    watch_.Restart();
    // At least one client runs in each slice, however long it takes.
    do {
      if (++current_ >= clients_.GetCount()) current_ = 0;
      GIdleTimeClient* client = clients_[current_];
      if (!client->DoIdle()) Remove(client);
    } while (!clients_.IsEmpty() && watch_.GetElapsed() < kSlice);
  }

  GStopWatch watch_;  // since the last slice; runs while there are clients
  std::int32_t current_ = -1;
  GTable<GIdleTimeClient*> clients_;
};

std::unique_ptr<Manager>& TheIdleManager() {
  // The holder is never destroyed, so clients with static lifetime can still test it for null at
  // exit.
  static auto& instance = *new std::unique_ptr<Manager>;
  return instance;
}

}  // namespace

GIdleTimeClient::GIdleTimeClient() {
  if (TheIdleManager()) TheIdleManager()->Add(this);
}

GIdleTimeClient::~GIdleTimeClient() {
  if (TheIdleManager()) TheIdleManager()->Remove(this);
}

void GIdleTimeManager::Create() { TheIdleManager() = std::make_unique<Manager>(); }

void GIdleTimeManager::Destroy() { TheIdleManager().reset(); }

/*
 * Holds the two process-wide tables behind the signals: the registry by key and the queue of
 * delayed messages. A message in the queue carries only its key, and the signal is looked up again
 * on delivery.
 */
#include "BasicFrameworkCoreLayer/core/GSignal.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

namespace {

// Never destroyed: static receivers unsubscribe late.
GDict<std::intptr_t, std::unique_ptr<GSignalBase>>& Registry() {
  static auto& registry = *new GDict<std::intptr_t, std::unique_ptr<GSignalBase>>;
  return registry;
}

GTable<std::unique_ptr<GDelayedMessageBase>>& Queue() {
  static auto& queue = *new GTable<std::unique_ptr<GDelayedMessageBase>>;
  return queue;
}

}  // namespace

GSignalBase::~GSignalBase() = default;

GSignalBase* GSignalBase::Find(std::intptr_t key) {
  const std::unique_ptr<GSignalBase>* signal = Registry().Find(key);
  return signal ? signal->get() : nullptr;
}

GSignalBase& GSignalBase::Register(std::intptr_t key, std::unique_ptr<GSignalBase> signal) {
  return *Registry().Put(key, std::move(signal));
}

GDelayedMessageBase::~GDelayedMessageBase() = default;

void GDelayedMessageBase::Enqueue(std::unique_ptr<GDelayedMessageBase> message) { Queue().Append(std::move(message)); }

void GDelayedMessageBase::DeliverAll() {
  while (!Queue().IsEmpty()) {
    // Taken out before delivery, because a receiver may enqueue more and so move the table's
    // entries. Such new messages are still delivered by this loop.
    const std::unique_ptr<GDelayedMessageBase> message = std::move(Queue()[0]);
    Queue().RemoveAt(0);
    message->Deliver();
  }
}

void GSignalRegistryShutdown() {
  while (!Queue().IsEmpty()) Queue().RemoveLast();
  GDict<std::intptr_t, std::unique_ptr<GSignalBase>> signals;
  // The swap empties the registry first; the signals die at the end of the function.
  signals.Swap(Registry());
}

void GEmitNotice(std::intptr_t key) { GSignal<GEmptyMessage>::For(key).Emit(GEmptyMessage()); }

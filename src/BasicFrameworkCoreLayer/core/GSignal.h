#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>

#include "BasicFrameworkCoreLayer/core/GTable.h"

// Typed notifications by key: a message number or the address of a sender. The registry owns the signals and outlives
// every receiver.
class GSignalBase {
 public:
  virtual ~GSignalBase();

 protected:
  static GSignalBase* Find(std::intptr_t key);
  // An entry for the key is replaced.
  static GSignalBase& Register(std::intptr_t key, std::unique_ptr<GSignalBase> signal);
};

// A message that waits for its delayed receivers. What still waits when the library stops is dropped.
class GDelayedMessageBase {
 public:
  virtual ~GDelayedMessageBase();
  virtual void Deliver() = 0;
  static void Enqueue(std::unique_ptr<GDelayedMessageBase> message);
  // Oldest first, until none waits.
  static void DeliverAll();
};

// Forgets every signal and delayed message; receivers that unsubscribe later find none.
void GSignalRegistryShutdown();

template <class T>
class GReceiver;
template <class T>
class GDelayedMessage;

template <class T>
class GSignal final : public GSignalBase {
 public:
  explicit GSignal(std::intptr_t key) : key_(key) {}

  // Finds or creates the signal of the key.
  static GSignal& For(std::intptr_t key) {
    if (GSignal* signal = FindExisting(key)) return *signal;
    return static_cast<GSignal&>(Register(key, std::make_unique<GSignal>(key)));
  }
  static GSignal* FindExisting(std::intptr_t key) { return dynamic_cast<GSignal*>(Find(key)); }

  // First subscribed, first called. Receivers may subscribe and unsubscribe meanwhile; an exception ends the walk.
  void Emit(const T& message) {
    for (GTableIterator<GReceiver<T>*> i(receivers_); i.Next();) i.Get()->Receive(key_, message);
    if constexpr (std::is_copy_constructible_v<T>) {
      if (!delayedReceivers_.IsEmpty()) {
        GDelayedMessageBase::Enqueue(std::make_unique<GDelayedMessage<T>>(key_, message));
      }
    }
  }
  void DeliverDelayed(const T& message) {
    for (GTableIterator<GReceiver<T>*> i(delayedReceivers_); i.Next();) i.Get()->Receive(key_, message);
  }

 private:
  friend class GReceiver<T>;
  std::intptr_t key_;
  GTable<GReceiver<T>*> receivers_;
  GTable<GReceiver<T>*> delayedReceivers_;
};

template <class T>
class GDelayedMessage final : public GDelayedMessageBase {
 public:
  GDelayedMessage(std::intptr_t key, const T& message) : key_(key), message_(message) {}
  void Deliver() override {
    if (GSignal<T>* signal = GSignal<T>::FindExisting(key_)) signal->DeliverDelayed(message_);
  }

 private:
  std::intptr_t key_;
  T message_;
};

// Subscribing twice to a key means being called twice.
template <class T>
class GReceiver {
 public:
  GReceiver() = default;
  GReceiver(const GReceiver&) = delete;
  GReceiver& operator=(const GReceiver&) = delete;
  virtual ~GReceiver() {
    while (keys_.GetCount() > 0) GReceiver::Unsubscribe(keys_[0]);
  }

  virtual void Receive(std::intptr_t key, const T& message) = 0;
  virtual void Subscribe(std::intptr_t key) {
    GSignal<T>::For(key).receivers_.Append(this);
    keys_.Append(key);
  }
  // Messages then come when GDelayedMessageBase::DeliverAll is called, not while the sender works.
  void SubscribeDelayed(std::intptr_t key) {
    GSignal<T>::For(key).delayedReceivers_.Append(this);
    keys_.Append(key);
  }
  virtual void Unsubscribe(std::intptr_t key) {
    keys_.RemoveValue(key);
    GSignal<T>* signal = GSignal<T>::FindExisting(key);
    if (signal && !signal->receivers_.RemoveValue(this)) signal->delayedReceivers_.RemoveValue(this);
  }

 private:
  GTable<std::intptr_t> keys_;
};

// Keys of the notices without content.
constexpr std::intptr_t kIdleSignal = 100;
constexpr std::intptr_t kIdleSliceSignal = 101;
constexpr std::intptr_t kLowMemorySignal = 102;
constexpr std::intptr_t kUnitPreferenceSignal = 105;
void GEmitNotice(std::intptr_t key);

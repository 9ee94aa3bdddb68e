#pragma once

#include <cstdint>
#include <memory>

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

// Forgets every signal; receivers that unsubscribe later find none.
void GSignalRegistryShutdown();

template <class T>
class GReceiver;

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
  }

 private:
  friend class GReceiver<T>;
  std::intptr_t key_;
  GTable<GReceiver<T>*> receivers_;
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
  virtual void Unsubscribe(std::intptr_t key) {
    keys_.RemoveValue(key);
    if (GSignal<T>* signal = GSignal<T>::FindExisting(key)) signal->receivers_.RemoveValue(this);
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

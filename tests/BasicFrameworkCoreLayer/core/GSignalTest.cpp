/*
 * Subscribes listeners to numbered signals, emits messages and compares one shared log, which
 * shows who received what and in which order. Signals are reached by key through a registry that
 * outlasts a single test, so each test uses keys of its own.
 */
#include "BasicFrameworkCoreLayer/core/GSignal.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <string>

namespace {

class Listener : public GReceiver<std::string> {
 public:
  Listener(std::string& log, std::string name) : log_(log), name_(std::move(name)) {}
  void Receive(std::intptr_t key, const std::string& message) override {
    log_ += name_ + std::to_string(key) + message + " ";
    // Runs inside the emission, so a test can change subscriptions or throw halfway through.
    if (then) then();
  }
  std::function<void()> then;

 private:
  std::string& log_;
  std::string name_;
};

void Emit(std::intptr_t key, const char* message) { GSignal<std::string>::For(key).Emit(message); }

TEST(GSignal, ReachesEverySubscriberOfTheKey) {
  std::string log;
  Listener a(log, "a"), b(log, "b");
  a.Subscribe(71);
  b.Subscribe(71);
  b.Subscribe(72);
  // A second subscription counts separately: "y" arrives twice, and one Unsubscribe leaves one
  // delivery of "z".
  b.Subscribe(72);
  Emit(71, "x");
  Emit(72, "y");
  b.Unsubscribe(72);
  b.Unsubscribe(73);
  Emit(72, "z");
  EXPECT_EQ("a71x b71x b72y b72y b72z ", log);
}

TEST(GSignal, SurvivesChangesAndFailuresDuringAnEmission) {
  std::string log;
  Listener a(log, "a"), b(log, "b"), late(log, "late");
  {
    Listener gone(log, "gone");
    // Destroying the listener ends its subscription, otherwise the emission below would call a
    // dead object.
    gone.Subscribe(74);
  }
  a.Subscribe(74);
  b.Subscribe(74);
  a.then = [&] {
    a.Unsubscribe(74);
    // A receiver added during an emission still gets the message under way.
    late.Subscribe(74);
  };
  Emit(74, "1");
  EXPECT_EQ("a741 b741 late741 ", log);

  log.clear();
  b.then = [] { throw std::runtime_error("no"); };
  // The exception reaches the caller and late misses this message, but the signal goes on working
  // for the next.
  EXPECT_THROW(Emit(74, "2"), std::runtime_error);
  b.then = nullptr;
  Emit(74, "3");
  EXPECT_EQ("b742 b743 late743 ", log);
}

TEST(GSignal, DelaysMessagesUntilTheyAreAskedFor) {
  std::string log;
  Listener now(log, "now"), later(log, "later");
  now.Subscribe(75);
  later.SubscribeDelayed(75);
  Emit(75, "1");
  Emit(75, "2");
  EXPECT_EQ("now751 now752 ", log);
  GDelayedMessageBase::DeliverAll();
  EXPECT_EQ("now751 now752 later751 later752 ", log);
  // Unsubscribe ends delayed subscriptions as well, so "3" never reaches later.
  later.Unsubscribe(75);
  Emit(75, "3");
  GDelayedMessageBase::DeliverAll();
  EXPECT_EQ("now751 now752 later751 later752 now753 ", log);
}

TEST(GSignal, ReceiversOutliveTheRegistry) {
  std::string log;
  Listener a(log, "a");
  a.Subscribe(76);
  GSignalRegistryShutdown();
  // The shutdown dropped the subscription, so "1" is lost; subscribing again sets up a working
  // signal.
  Emit(76, "1");
  a.Subscribe(76);
  Emit(76, "2");
  EXPECT_EQ("a762 ", log);
}

}  // namespace

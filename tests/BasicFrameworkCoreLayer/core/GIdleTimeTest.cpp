/*
 * Checks the work done in idle time: turns for clients, a stopwatch, and messages posted to run
 * later. Nothing here runs by itself; the tests emit the idle signals by hand and sleep to let the
 * waiting time pass.
 */
#include "BasicFrameworkCoreLayer/core/GIdleTime.h"

#include <gtest/gtest.h>

#include <chrono>
#include <string>
#include <thread>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GStopWatch.h"
#include "BasicFrameworkCoreLayer/core/GUserMessage.h"

namespace {

void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

struct Client : GIdleTimeClient {
  bool DoIdle() override {
    Sleep(seconds);
    // The answer asks for further turns: with a limit of 1 the first call already returns false,
    // and no second follows.
    return ++calls < limit;
  }
  int calls = 0;
  int limit = 1000;
  double seconds = 0;
};

TEST(GIdleTime, GivesClientsShortTurns) {
  GIdleTimeManager::Create();
  {
    Client first, once, slow;
    once.limit = 1;
    slow.seconds = 0.06;  // ends each slice
    GEmitNotice(kIdleSliceSignal);
    EXPECT_EQ(0, first.calls);  // too early
    Sleep(0.26);
    GEmitNotice(kIdleSliceSignal);
    // Coming right after the other signal, this one gives nobody a second turn.
    GEmitNotice(kIdleSliceSignal);
    EXPECT_EQ(1, first.calls);
    EXPECT_EQ(1, once.calls);
    EXPECT_EQ(1, slow.calls);
    Sleep(0.26);
    GEmitNotice(kIdleSliceSignal);
    EXPECT_EQ(2, first.calls);
    EXPECT_EQ(1, once.calls);
    EXPECT_EQ(2, slow.calls);
  }
  Client late;
  // The client is still alive here, but without a manager the signal no longer reaches it.
  GIdleTimeManager::Destroy();
  Sleep(0.26);
  GEmitNotice(kIdleSliceSignal);
  EXPECT_EQ(0, late.calls);
}

TEST(GStopWatch, AddsUpItsRuns) {
  GStopWatch watch;
  EXPECT_EQ(0, watch.GetElapsed());
  watch.Start();
  Sleep(0.01);
  watch.Stop();
  const double first = watch.GetElapsed();
  EXPECT_LE(0.01, first);
  Sleep(0.01);
  EXPECT_EQ(first, watch.GetElapsed());
  // A second Start adds to the earlier run, while Restart below begins again from zero.
  watch.Start();
  Sleep(0.01);
  EXPECT_LE(first + 0.01, watch.GetElapsed());
  watch.Restart();
  EXPECT_GT(first, watch.GetElapsed());
}

TEST(GUserMessageHandler, RunsMessagesWhenIdle) {
  std::string log;
  // Posted before Create, so it is dropped, not kept for later.
  GUserMessageHandler::Post([&] { log += "stopped"; });
  GUserMessageHandler::Create();
  // Joining the thread fixes the order: a is queued before b.
  std::thread([&] { GUserMessageHandler::Post([&] { log += "a"; }); }).join();
  GUserMessageHandler::Post([&] {
    log += "b";
    GUserMessageHandler::Post([&] { log += "c"; });
  });
  EXPECT_EQ("", log);
  // One signal also runs c, which is queued only while b runs.
  GEmitNotice(kIdleSignal);
  EXPECT_EQ("abc", log);
  GUserMessageHandler::Post([&] { log += "never"; });
  // Messages still waiting are discarded, not run.
  GUserMessageHandler::Destroy();
  GEmitNotice(kIdleSignal);
  EXPECT_EQ("abc", log);
}

}  // namespace

/*
 * Checks the new-handler that GFastAllocator installs between Start and Stop. On a failed
 * allocation it signals low memory, and a cache that frees something reports it, so the handler
 * returns and operator new can try again. Otherwise it throws.
 */
#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"

#include <gtest/gtest.h>

#include <thread>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"

namespace {

int hostCalls = 0;
void HostHandler() {
  ++hostCalls;
  throw std::bad_alloc();
}

struct Cache : GReceiver<GEmptyMessage> {
  void Receive(std::intptr_t, const GEmptyMessage&) override {
    // Reports only when something was really given up; the next failure then finds nothing to
    // free.
    if (filled) GFastAllocator::SetMemoryFreed();
    filled = false;
  }
  bool filled = false;
};

// What operator new does when the system has nothing left.
void FailAllocation() { std::get_new_handler()(); }

TEST(GFastAllocator, MakesRoomWhileItRunsAndLeavesTheHostsHandler) {
  const std::new_handler before = std::set_new_handler(HostHandler);
  Cache cache;
  cache.Subscribe(kLowMemorySignal);
  GFastAllocator::Start();
  { const GSimpleException exceptionsLeaveItAlone(2450); }
  EXPECT_NE(&HostHandler, std::get_new_handler());

  cache.filled = true;
  EXPECT_NO_THROW(FailAllocation());
  EXPECT_FALSE(cache.filled);
  EXPECT_THROW(FailAllocation(), GMemoryException);
  // The library's exception can be caught as the standard one too.
  EXPECT_THROW(FailAllocation(), std::bad_alloc);
  // The host's handler ran in all three failures, even the first, where its bad_alloc did not get
  // out.
  EXPECT_EQ(3, hostCalls);

  cache.filled = true;
  std::thread([&] { EXPECT_THROW(FailAllocation(), GMemoryException); }).join();
  EXPECT_TRUE(cache.filled) << "caches belong to the thread that uses the library";

  GFastAllocator::Stop();
  EXPECT_EQ(&HostHandler, std::get_new_handler());
  std::set_new_handler(before);
}

}  // namespace

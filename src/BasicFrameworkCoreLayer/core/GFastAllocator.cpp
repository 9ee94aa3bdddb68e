/*
 * Answers a failed allocation by making room, so that operator new can try again. Start installs
 * the handler and sets a spare block aside; a shortage frees that block, emits kLowMemorySignal if
 * it struck on the user thread, trims the heap and asks the host's former handler. Caches report
 * success through SetMemoryFreed, and when neither they nor the host helped, GMemoryException ends
 * the attempt.
 */
#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"

#include <atomic>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include <malloc.h>
#include <sys/mman.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"

namespace {

constexpr std::size_t kReserve = 10 << 20;

std::mutex mutex;
void* reserve = nullptr;
std::new_handler hostHandler = nullptr;
std::atomic<std::thread::id> userThread;
std::atomic<bool> memoryFreed = false;
thread_local bool makingRoom = false;

bool AskHost() {
  if (!hostHandler) return false;
  try {
    hostHandler();
    return true;
  } catch (...) {
    return false;
  }
}

struct GAllocatorIdler final : GReceiver<GEmptyMessage> {
  GAllocatorIdler() { Subscribe(kIdleSignal); }
  void Receive(std::intptr_t, const GEmptyMessage&) override { GFastAllocator::Trim(); }
};

std::unique_ptr<GAllocatorIdler>& GetIdler() {
  static auto& idler = *new std::unique_ptr<GAllocatorIdler>;
  return idler;
}

void GFastAllocatorNewHandler() {
  // Thrown before the lock is taken: this thread already holds the mutex, which is not recursive.
  if (makingRoom) throw GMemoryException();  // while making room, memory ran out again
  const std::lock_guard lock(mutex);
  struct Scope {
    Scope() { makingRoom = true; }
    ~Scope() { makingRoom = false; }
  } scope;
  std::free(std::exchange(reserve, nullptr));
  memoryFreed = false;
  if (std::this_thread::get_id() == userThread.load()) GEmitNotice(kLowMemorySignal);
  GFastAllocator::Trim();
  if (!AskHost() && !memoryFreed) throw GMemoryException();
  // Returning makes operator new try again. malloc does not call the new handler, and the reserve
  // may stay null.
  reserve = std::malloc(kReserve);
}

}  // namespace

void GFastAllocator::Start() {
  SetUserThread();
  GetIdler() = std::make_unique<GAllocatorIdler>();
  // A second Start must not save this handler as the host's, or AskHost would call it from within
  // itself.
  if (std::get_new_handler() == GFastAllocatorNewHandler) return;
  reserve = std::malloc(kReserve);
  hostHandler = std::set_new_handler(GFastAllocatorNewHandler);
}

void GFastAllocator::Stop() {
  if (std::get_new_handler() == GFastAllocatorNewHandler) std::set_new_handler(hostHandler);
  std::free(std::exchange(reserve, nullptr));
  GetIdler().reset();
  Trim();
}

void GFastAllocator::Trim() { malloc_trim(0); }

void GFastAllocator::ExpectMore() {
  constexpr std::size_t kAhead = 24 << 20, kLargePage = 2 << 20;
  // What is given back at once serves the next small blocks. The first time it may go to the system instead; the
  // allocator then keeps blocks of this size.
  void* const block = std::malloc(kAhead);
  void* start = block;
  std::size_t room = kAhead;
  // A block that begins 16 bytes past a 2 MiB boundary has 22 MiB and 16 bytes left after
  // aligning, which is rounded down to 11 large pages.
  if (block && std::align(kLargePage, kLargePage, start, room))
    madvise(start, room / kLargePage * kLargePage, MADV_HUGEPAGE);
  std::free(block);
}

void GFastAllocator::SetUserThread() { userThread = std::this_thread::get_id(); }

void GFastAllocator::SetMemoryFreed() { memoryFreed = true; }

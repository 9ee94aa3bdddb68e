#pragma once

#include <cstddef>
#include <new>

// The library's blocks of memory and its answer to a shortage. Blocks come from the system allocator, so nothing is
// hoarded and any thread may allocate.
//
// Between Start and Stop a failed allocation is tried again after room was made: a reserve is given up, every cache
// that listens to kLowMemorySignal drops what it can, and a handler that the host had installed is asked too. When
// nobody could help, GMemoryException goes to whoever allocated. Each kIdleSignal gives free memory back to the system.
class GFastAllocator {
 public:
  static void* Alloc(std::size_t size) { return ::operator new(size); }
  static void Free(void* block, [[maybe_unused]] std::size_t size) { ::operator delete(block); }

  // Gives free memory back to the system.
  static void Trim();
  // For whoever makes small objects by the megabyte, every few megabytes: those that follow lie in large pages where
  // the system has them, since taking fresh memory in small ones costs more time than the objects do.
  static void ExpectMore();

  static void Start();
  static void Stop();
  // Caches are only asked on the thread that uses the library: the one that called this, or Start, last.
  static void SetUserThread();
  // Caches call it when they dropped something.
  static void SetMemoryFreed();
};

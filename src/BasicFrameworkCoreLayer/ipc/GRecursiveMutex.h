#pragma once

#include <pthread.h>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"

// Lock between the threads of this process; its holder may take it again. Works with std::lock_guard.
class GRecursiveMutex : GNonCopyable {
 public:
  GRecursiveMutex();  // 40204
  ~GRecursiveMutex();
  void Lock();    // 40202
  void Unlock();  // 40203
  void lock() { Lock(); }
  void unlock() { Unlock(); }

 private:
  pthread_mutex_t mutex_;
};

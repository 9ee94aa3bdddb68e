#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

// Named lock between processes of one user. It lives in a small shared-memory object that the last one to leave
// removes; a holder that died is replaced within about a second. Not recursive, and one thread at a time uses it.
class PUNIXIPMutexImp : GNonCopyable {
 public:
  // 1 to 29 bytes (40201). Other failures: 40154 for a foreign version, 40167, 40170, 40200.
  explicit PUNIXIPMutexImp(const GBuffer& identifier);
  ~PUNIXIPMutexImp();  // lets go of the lock
  void Lock();
  void Unlock();
  void lock() { Lock(); }  // for std::lock_guard
  void unlock() { Unlock(); }

 private:
  struct Shared;

  bool Attach();
  void Close();

  GBuffer name_;
  int descriptor_ = -1;
  Shared* shared_ = nullptr;
  bool held_ = false;
};

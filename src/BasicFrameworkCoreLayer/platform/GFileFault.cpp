/*
 * Counts down the steps and makes the chosen one fail.
 */
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"

GFileFault* GFileFault::current_ = nullptr;

GFileFault::GFileFault(int step, int error, bool lasting) : left_(step), error_(error), lasting_(lasting) {
  current_ = this;
}

GFileFault::~GFileFault() { current_ = nullptr; }

bool GFileFault::Count(const char* call) {
  // With step 2, two calls pass and the third fails; after that `lasting` decides.
  if (call_ ? !lasting_ : left_-- > 0) return false;
  if (!call_) call_ = call;
  errno = error_;
  return true;
}

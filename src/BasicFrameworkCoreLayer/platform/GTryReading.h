#pragma once

#include <exception>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"

// GTry for what a file says, where the answer is kept. A file that is out of reach for a moment says nothing of its
// content: that passes too.
template <class Step>
bool GTryReading(Step&& step) {
  std::exception_ptr passing;
  const bool succeeded = GTry([&] {
    try {
      step();
    } catch (const PUNIXSystemException& failure) {
      if (failure.IsPassing()) passing = std::current_exception();
      throw;
    }
  });
  if (passing) std::rethrow_exception(passing);
  return succeeded;
}

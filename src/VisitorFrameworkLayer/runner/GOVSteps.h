#pragma once

#include <cstdint>
#include <exception>

// Runs `work`, and then `cleanUp` in any case. When both throw, the first exception is the one that passes on.
template <class Work, class CleanUp>
void GOVThenAlways(Work&& work, CleanUp&& cleanUp) {
  try {
    work();
  } catch (...) {
    try {
      cleanUp();
    } catch (...) {
    }
    throw;
  }
  cleanUp();
}

// Calls `step` with every index below the count, whatever the calls throw; the first exception passes on at the end.
template <class Step>
void GOVForAll(std::int32_t count, Step&& step) {
  std::exception_ptr first;
  for (std::int32_t i = 0; i < count; ++i) {
    try {
      step(i);
    } catch (...) {
      if (!first) first = std::current_exception();
    }
  }
  if (first) std::rethrow_exception(first);
}

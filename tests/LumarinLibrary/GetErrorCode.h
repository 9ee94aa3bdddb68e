#pragma once

#include "LibraryCommon/GLCExceptionHandler.h"

// The result code that a host would get for the work.
template <class Work>
std::int32_t GetErrorCode(Work work) {
  try {
    work();
    return 0;
  } catch (...) {
    return GLCHandleCurrentException();
  }
}

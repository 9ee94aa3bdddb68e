/* For tests in C and C++ that see whether memory grows. */
#pragma once

#include <malloc.h>
#include <stddef.h>

#ifdef __cplusplus
extern "C" {
#endif
/* Of the sanitizers, in builds that have them. */
__attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes(void);
#ifdef __cplusplus
}
#endif

static inline size_t GetAllocatedBytes(void) {
  if (__sanitizer_get_current_allocated_bytes) return __sanitizer_get_current_allocated_bytes();
  const struct mallinfo2 heap = mallinfo2();
  return heap.uordblks + heap.hblkhd;
}

/* Since `before` bytes were allocated. The C library's own heap counts blocks that it keeps for the next caller. */
static inline int HasMemoryGrown(size_t before) {
  return GetAllocatedBytes() > before + (__sanitizer_get_current_allocated_bytes ? 4096 : 65536);
}

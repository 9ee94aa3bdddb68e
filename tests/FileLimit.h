/* For tests, in C and C++, that leave the process without a file descriptor. */
#pragma once

#include "tests/MemoryGrowth.h"

/* Sanitizers look at objects through pipes, and without descriptors take sound ones for broken. */
static inline int CanDoWithoutFiles(void) { return !__sanitizer_get_current_allocated_bytes; }

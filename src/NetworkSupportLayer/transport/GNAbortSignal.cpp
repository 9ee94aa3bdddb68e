/*
 * Pairs a flag for quick tests with an eventfd that wakes a poll.
 */
#include "NetworkSupportLayer/transport/GNAbortSignal.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <cstdint>

GNAbortSignal::GNAbortSignal() : descriptor_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}
GNAbortSignal::~GNAbortSignal() {
  if (descriptor_ >= 0) close(descriptor_);
}

void GNAbortSignal::Raise() {
  // Set first, so that a woken waiter already sees it.
  raised_ = true;
  eventfd_write(descriptor_, 1);
}

void GNAbortSignal::Clear() {
  raised_ = false;
  eventfd_t count;
  // Doesn't block when nothing was raised.
  eventfd_read(descriptor_, &count);
}

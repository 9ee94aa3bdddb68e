#include "BasicFrameworkCoreLayer/platform/GLargePages.h"

#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

// The C library maps each large block by itself until one of that size was freed; from then on it cuts them from the
// end of its heap. There a freed one leaves its place to the small ones that follow.
void GExpectSmallBlocks() {
  constexpr std::size_t kPage = 2 << 20, kRoom = 7 * kPage;
  void* volatile block = std::malloc(kRoom + kPage);  // volatile: a compiler may leave out what is freed unused
  std::free(block);
  block = std::malloc(kRoom);
  const auto start = reinterpret_cast<std::uintptr_t>(block), firstPage = (start + kPage - 1) / kPage * kPage;
  if (block) madvise(reinterpret_cast<void*>(firstPage), start + kRoom - firstPage, MADV_HUGEPAGE);
  std::free(block);
}

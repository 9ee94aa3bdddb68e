/*
 * Picks hash table sizes: the smallest listed one that is not below the request, so 100 gives 127
 * and zero or less gives 7.
 */
#include <algorithm>
#include <iterator>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"

GRefCount::~GRefCount() = default;

std::int32_t GHashTableNextSize(std::int32_t n) {
  static constexpr std::int32_t kSizes[] = {
      7,     13,    23,    41,    67,    89,    127,    173,    263,    307,     389,     467,    587,   751,
      937,   1091,  1367,  1709,  2131,  2663,  3329,   4177,   5471,   8219,    10949,   13691,  16433, 19181,
      21911, 27407, 32887, 38371, 43853, 87701, 175433, 350843, 701653, 1403309, 2806597, 5613217};
  const std::int32_t* size = std::lower_bound(std::begin(kSizes), std::end(kSizes), n);
  if (size != std::end(kSizes)) return *size;
  // Past the list the last size doubles, so 6000000 gives 11226434. The 64-bit type lets it pass
  // the 32-bit limit before it is capped.
  std::int64_t last = kSizes[std::size(kSizes) - 1];
  while (last < n) last *= 2;
  return static_cast<std::int32_t>(std::min<std::int64_t>(last, 0x7FFFFFFF));
}

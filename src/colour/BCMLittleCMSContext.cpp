/*
 * Gives Little CMS a context of its own whose heap blocks are counted against a budget, and
 * screens the multi-process elements of a profile before the library sees them. The three
 * allocation callbacks keep the budget in step with the heap. A grant refills it, and a flag set
 * since then tells a failing system from a spent budget.
 */
#include "colour/BCMLittleCMSContext.h"

#include <malloc.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include <lcms2_plugin.h>

namespace {

constexpr std::int64_t kGrantedMemory = 96 << 20;
constexpr std::uint32_t kMaxElements = 32;
constexpr std::uint32_t kMaxChannels = 16;
constexpr std::uint32_t kMaxSegments = 16;

std::int64_t memoryLeft = kGrantedMemory;
bool isSystemShort = false;

// The callback gets no size, so all three count the usable size, which the heap can tell again
// when the block goes.
void Free(cmsContext, void* block) {
  if (block) memoryLeft += static_cast<std::int64_t>(malloc_usable_size(block));
  std::free(block);
}

void* Allocate(cmsContext, cmsUInt32Number size) {
  // The usable size may exceed the request and take the budget below zero; the signed comparison
  // then refuses every size. The flag stays unset, as the system did not fail.
  if (size > memoryLeft) return nullptr;
  void* const block = std::malloc(size);
  if (!block) isSystemShort = true;
  if (block) memoryLeft -= static_cast<std::int64_t>(malloc_usable_size(block));
  return block;
}

void* Reallocate(cmsContext, void* old, cmsUInt32Number size) {
  if (size > memoryLeft) return nullptr;
  // Must be read before realloc, which may release the old block. On failure that block stays, and
  // so does its count.
  const std::int64_t before = old ? static_cast<std::int64_t>(malloc_usable_size(old)) : 0;
  void* const block = std::realloc(old, size);
  if (!block) isSystemShort = true;
  if (block) memoryLeft += before - static_cast<std::int64_t>(malloc_usable_size(block));
  return block;
}

// Zero beyond the end.
std::uint32_t Read(std::string_view data, std::uint64_t offset, unsigned bytes) {
  // Subtracting after the first test keeps a huge offset from wrapping round. Bytes are
  // big-endian: 01 02 gives 258.
  if (offset > data.size() || bytes > data.size() - offset) return 0;
  std::uint32_t value = 0;
  for (unsigned i = 0; i < bytes; ++i) value = value << 8 | static_cast<unsigned char>(data[offset + i]);
  return value;
}

bool HasReasonableCurves(std::string_view data, std::uint64_t set) {
  const std::uint32_t channels = Read(data, set + 8, 2);
  if (channels > kMaxChannels) return false;
  for (std::uint32_t i = 0; i < channels; ++i) {
    // Curve offsets count from the start of the set, not of the profile.
    const std::uint64_t curve = set + Read(data, set + 12 + 8 * i, 4);
    if (Read(data, curve + 8, 2) > kMaxSegments) return false;
  }
  return true;
}

}  // namespace

const BCMLittleCMSContext& BCMGetLittleCMSContext() {
  // The shared pointer deletes the context once the last transform has let go. The library builds
  // the three null callbacks from the others.
  static const BCMLittleCMSContext context = [] {
    cmsPluginMemHandler memory = {{cmsPluginMagicNumber, 2000, cmsPluginMemHandlerSig, nullptr},
                                  Allocate,
                                  Free,
                                  Reallocate,
                                  nullptr,
                                  nullptr,
                                  nullptr};
    return BCMLittleCMSContext(cmsCreateContext(&memory, nullptr), cmsDeleteContext);
  }();
  return context;
}

void BCMGrantLittleCMSMemory() {
  memoryLeft = kGrantedMemory;
  isSystemShort = false;
}
bool BCMWasSystemShortOfMemory() { return isSystemShort; }

bool BCMHasReasonableElements(std::string_view profile) {
  constexpr std::uint32_t kElements = 0x6D706574, kCurves = 0x63767374;  // "mpet", "cvst"
  // The claimed count is capped by what could fit: 1200 bytes hold at most 100 tags.
  const std::uint32_t tags = std::min<std::uint32_t>(Read(profile, 128, 4), profile.size() / 12);
  for (std::uint32_t i = 0; i < tags; ++i) {
    const std::uint64_t tag = Read(profile, 136 + 12 * std::uint64_t{i}, 4);
    if (Read(profile, tag, 4) != kElements) continue;
    const std::uint32_t count = Read(profile, tag + 12, 4);
    if (count > kMaxElements) return false;
    for (std::uint32_t element = 0; element < count; ++element) {
      const std::uint64_t at = tag + Read(profile, tag + 16 + 8 * element, 4);
      if (Read(profile, at, 4) == kCurves && !HasReasonableCurves(profile, at)) return false;
    }
  }
  return true;
}

/*
 * Turns the host's blocks for page ranges into range sets and back, and writes rectangles into
 * blocks, checking each block before use.
 */
#include "LumarinLibrary/GVLRangeBlocks.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/GLCHelperFunctions.h"

GRangeSet GVLRangeSetFromBlock(const NLM_PageRange* block) {
  if (!block || block->size != static_cast<std::int32_t>(sizeof *block) || block->first < 0 || block->last < -1) {
    throw GLCException(NLM_E_PAGE_RANGE);
  }
  // A last page of -1 leaves the end open: 5 to -1 means from 5 onwards, while 5 to 4 is refused
  // below.
  const std::int32_t last = block->last == -1 ? GRangeSet::kOpenEnd : block->last;
  if (block->first > last) throw GLCException(NLM_E_PAGE_RANGE);
  GRangeSet pages;
  pages.AddRange(block->first, last);
  return pages;
}

std::int32_t GVLRangeSetToBlock(const GRangeSet& pages, NLM_PageRanges* block) {
  GLCCheckBlock(block);
  const std::int32_t count = pages.GetRangeCount();
  // Without an array the host only asks how many ranges it must make room for.
  if (!block->ranges) {
    block->length = count;
    return count;
  }
  const std::int32_t written = std::min(count, std::max(block->length, 0));
  for (std::int32_t i = 0; i < written; ++i) {
    NLM_PageRange* const range = block->ranges + i;
    GLCCheckBlock(range);
    std::int32_t first = 0, length = 0;
    pages.GetRange(i, first, length);
    range->first = first;
    // The last page is included: first 4 with length 3 gives 4 to 6.
    range->last = first + length - 1;
  }
  block->length = written;
  // Thrown after the ranges that fit have been written and counted in length, so the host can use
  // those.
  if (written < count) throw GLCException(NLM_E_RANGES_TOO_SMALL);
  return count;
}

void GVLRectToBlock(const GRect& rectangle, NLM_Rect* block) {
  GLCCheckBlock(block);
  *block = {sizeof *block, rectangle.x0, rectangle.y0, rectangle.x1, rectangle.y1};
}

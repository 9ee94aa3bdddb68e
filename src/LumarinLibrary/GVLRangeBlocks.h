#pragma once

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"

struct GRect;

// Blocks for pages and areas.
#pragma pack(push, 4)
struct NLM_PageRange {
  std::int32_t size;
  std::int32_t first;  // from 0
  std::int32_t last;   // -1 for the last page of the document
};
struct NLM_PageRanges {
  std::int32_t size;
  NLM_PageRange* ranges;  // null asks for their number
  std::int32_t length;
};
struct NLM_Rectangle {
  std::int32_t size;
  double x0, y0, x1, y1;
};
#pragma pack(pop)

GRangeSet GVLRangeSetFromBlock(const NLM_PageRange* block);
// The number of ranges in the set; 2212 when there was no room for all of them.
std::int32_t GVLRangeSetToBlock(const GRangeSet& pages, NLM_PageRanges* block);
void GVLRectToBlock(const GRect& rectangle, NLM_Rectangle* block);

#pragma once

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "LumarinLibrary/include/NLM.h"

struct GRect;

// Blocks for pages and areas.
GRangeSet GVLRangeSetFromBlock(const NLM_PageRange* block);
// The number of ranges in the set; 2212 when there was no room for all of them.
std::int32_t GVLRangeSetToBlock(const GRangeSet& pages, NLM_PageRanges* block);
void GVLRectToBlock(const GRect& rectangle, NLM_Rect* block);

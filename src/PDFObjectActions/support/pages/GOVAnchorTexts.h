/*
 * Gives the words for an anchor position, which is used as an index, so the list must keep the
 * order of GPositionSupport::Position.
 */
#pragma once

#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

inline const GText kGOVAnchorWords[] = {
    {4309534, "center"},      {4309535, "lower left"},   {4309536, "upper left"},
    {4309537, "lower right"}, {4309538, "upper right"},  {4309539, "center left"},
    {4309540, "center top"},  {4309541, "center right"}, {4309542, "center bottom"}};

// Of a GPositionSupport::Position; no message for any other number.
inline GText GOVAnchorWord(std::uint32_t position) {
  // Being unsigned, a negative number arrives as a huge one and gets the empty text.
  return position <= GPositionSupport::kBottomMiddle ? kGOVAnchorWords[position] : GText();
}

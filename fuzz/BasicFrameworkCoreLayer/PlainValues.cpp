// Any bytes as a date, as a set of ranges and as a path.

#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GBuffer bytes = GBuffer::FromData(data, static_cast<std::int32_t>(size));

  GDateTime date, again;
  // Here a result other than 0 means success, unlike GRangeSet::Parse below, where 0 does. Only
  // the years 1 to 9998 have to survive the round trip.
  if (date.FromPDFString(bytes) != 0 && date.GetYear() > 0 && date.GetYear() < 9999) {
    GBuffer text;
    date.ToPDFString(text);
    if (again.FromPDFString(text) == 0 || again != date) std::abort();
  }

  GRangeSet set, same;
  if (set.Parse(bytes) == 0) {
    GString text;
    set.ToString(text, 0, GString(","), GString("-"));
    std::int32_t lowest, highest;
    set.GetBounds(lowest, highest);
    const bool readable = lowest != GRangeSet::kOpenStart;  // "-5" reads as a single value
    // With an open start nothing is parsed, so same is still empty in the comparison that follows.
    if (readable && (same.Parse(text) != 0 || same != set)) std::abort();
    if (GRangeSet(set, same).CompareTo(set) == 2) std::abort();
  }

  // The end point is asked for at every element, and the walk itself must come to an end.
  for (GPathIterator i(bytes); i.Next();) i.GetEndPoint();
  return 0;
}

/*
 * Releases completed entries from the top: with tags 1, 2 and 3 pushed, completing 2 releases
 * nothing, and completing 3 then releases both, returning true with the value of 2.
 */
#include "VeltracePDFCoreLayer/editlog/GvwEditLogCompletionStack.h"

#include <algorithm>

bool GvwEditLogCompletionStack::Complete(std::int32_t tag, std::int32_t& value) {
  const auto at =
      std::find_if(entries_.rbegin(), entries_.rend(), [tag](const Entry& entry) { return entry.tag == tag; });
  if (at == entries_.rend()) return false;
  at->done = true;
  if (!entries_.back().done) return false;
  for (; !entries_.empty() && entries_.back().done; entries_.pop_back()) value = entries_.back().value;
  return std::none_of(entries_.begin(), entries_.end(), [](const Entry& entry) { return entry.done; });
}

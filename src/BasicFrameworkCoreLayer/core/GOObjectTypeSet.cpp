/*
 * Lists the kinds in a set in ascending order.
 */
#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"

#include "BasicFrameworkCoreLayer/core/GTable.h"

void GOObjectTypeSet::ToKindList(GTable<std::int32_t>& out) const {
  for (std::int32_t kind = 1; kind <= 80; ++kind) {
    // Kind k is bit k - 1, so 33 is bit 0 of word 1.
    if (words_[(kind - 1) / 32] >> ((kind - 1) % 32) & 1) out.Append(kind);
  }
}

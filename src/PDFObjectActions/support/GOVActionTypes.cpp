/*
 * Offers a list of action types as one boolean parameter per type and rebuilds the list from the
 * answers unless it is writing.
 */
#include "PDFObjectActions/support/GOVActionTypes.h"

#include "pdf-core/visitors/GActionTypes.h"

void GOVActionTypeFields(GOVFields& f, GTable<std::int32_t>& types, const GTable<std::int32_t>& older) {
  f(1, types, 2, older);
  GTable<std::int32_t> picked;
  for (std::int32_t type = kGActionUnknown; type < kGActionTypeCount; ++type) {
    bool isPicked = types.Contains(type);
    if (type != kGActionUnknown) f(("ActionType_" + GActionTypeName(type).ToStdString()).c_str(), isPicked);
    if (isPicked) picked.Append(type);
  }
  // Built in loop order, the new list is sorted and has lost duplicates and numbers out of range.
  if (!f.IsWriting()) types = picked;
}

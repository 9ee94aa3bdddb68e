/*
 * Translates between action numbers and their names in PDF files through one table whose index is
 * the number.
 */
#include "pdf-core/visitors/GActionTypes.h"

#include <iterator>
#include <string_view>
#include <vector>

namespace {

// The order must follow GActionType, since the position is the number: "GoToE", the last, is at
// 24.
constexpr std::string_view GActionTypeNames[kGActionTypeCount] = {
    "Unknown",     "GoTo",      "GoToR",      "Launch",     "Thread",   "URI",      "Sound",    "Movie",     "Hide",
    "SubmitForm",  "ResetForm", "ImportData", "JavaScript", "Named",    "NextPage", "PrevPage", "FirstPage", "LastPage",
    "SetOCGState", "Rendition", "Trans",      "GoTo3DView", "SetState", "NOP",      "GoToE"};

}  // namespace

// The type indexes the table directly, so it must be from 0 to 24.
const GBuffer& GActionTypeName(std::int32_t type) {
  static const std::vector<GBuffer> names(std::begin(GActionTypeNames), std::end(GActionTypeNames));
  return names[static_cast<std::size_t>(type)];
}

std::int32_t GActionTypeFromName(const GBuffer& name) {
  for (std::int32_t type = 0; type < kGActionTypeCount; ++type) {
    if (name.View() == GActionTypeNames[type]) return type;
  }
  return kGActionUnknown;
}

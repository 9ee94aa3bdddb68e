#pragma once

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

namespace GOVFacts {
// The pages as the fixes in front leave them, for one that goes by them when it is shown the document.
constexpr std::uint32_t kPageLooks = 1 << 5;
// Among the changes of a fix: it does all its work when it is shown the document. Every other may change the above.
constexpr std::uint32_t kKeepsPageLooks = 1 << 6;
// Which layers are shown. All that see the pages go by it.
constexpr std::uint32_t kShownLayers = 1 << 7;
}  // namespace GOVFacts

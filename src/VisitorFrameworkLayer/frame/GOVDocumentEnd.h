#pragma once

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

namespace GOVFacts {
// What the document holds when all pages are done. Those that go by this answer before anything behind them in the list
// changes the document.
constexpr std::uint32_t kDocumentEnd = 1 << 4;
}  // namespace GOVFacts

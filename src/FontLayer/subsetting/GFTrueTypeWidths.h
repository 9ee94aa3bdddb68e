#pragma once

#include <cstdint>
#include <map>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// The TrueType program with these widths, in thousandths of the em, for its last glyphs: those that share one width in
// the table. Glyphs with a width of their own keep it. Empty when no width changes.
GBuffer GFChangeLastWidths(std::string_view program, const std::map<std::int32_t, double>& widths);

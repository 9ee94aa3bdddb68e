#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"

// For comparisons without regard to case, of the letters of all languages. Keys that are stored keep GString::ToUpper,
// which knows A to Z alone.
GString GFoldCase(const GString& text);

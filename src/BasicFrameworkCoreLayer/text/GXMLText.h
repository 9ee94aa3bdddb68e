#pragma once

#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GString.h"

// What every encoding can hold: the text with replacements for bytes that are no characters, and U+FFFD for halves of
// surrogate pairs.
GString GMakeWhole(const GString& text);

// The same text with U+FFFD for every character that XML 1.0 forbids, and for bytes that are none. Both are UTF-8.
std::string GToXMLText(std::string_view text);

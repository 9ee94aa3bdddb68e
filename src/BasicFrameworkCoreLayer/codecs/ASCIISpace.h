#pragma once

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"

// What may stand between the characters of ASCII encodings, as anywhere in PDF (ISO 32000-1, 7.2.2).
constexpr bool IsASCIISpace(int byte) { return IsWhiteSpace(byte) || byte == 0 || byte == '\f'; }

#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Regular expressions in Perl's syntax over the characters of texts in UTF-8, which end at their first zero byte. A
// pattern that is wrong, or that would take for ever on this text, raises a GException, as do bytes that are no UTF-8.

// Whether the pattern matches the whole text.
bool GRegExMatch(const GBuffer& text, const GBuffer& pattern);
// What the format ($0, $1 ...) makes of each match, one after the other; the text between matches is left out.
GBuffer GRegExReplace(const GBuffer& text, const GBuffer& pattern, const GBuffer& format);

// Whether the pattern matches the whole text; `result` is then what the format makes of that one match.
bool GRegExFormat(const GBuffer& text, const GBuffer& pattern, const GBuffer& format, GBuffer& result);

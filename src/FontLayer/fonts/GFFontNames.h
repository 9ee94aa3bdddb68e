#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"

// The form in which names of fonts are compared: lower case, without spaces, hyphens, underscores and commas.
GString GFNormalizeFontName(const GString& name);
// The same for bytes in the default encoding.
GBuffer GFNormalizeFontNameBytes(const GBuffer& name);
// The same for UTF-8; lower case counts for ASCII letters only.
std::string GFNormalizeFontNameUTF8(std::string_view name);

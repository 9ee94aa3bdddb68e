#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"

// The form in which names of fonts are compared: lower case, without spaces, hyphens, underscores and commas.
GString GFNormalizeFontName(const GString& name);
// The same for bytes in the default encoding.
GBuffer GFNormalizeFontNameBytes(const GBuffer& name);
// The same for UTF-8; lower case counts for ASCII letters only.
std::string GFNormalizeFontNameUTF8(std::string_view name);

// The name without the tags of subsets, as in "ABCDEF+Times".
std::string_view GFWithoutSubsetTag(std::string_view name);

// Whether it is ZapfDingbats or a font that stands for it, with or without the tag of a subset.
bool GFIsNameOfDingbats(std::string_view name);
// Whether its codes stand for signs of its own and not for letters: those fonts, Symbol, Wingdings and their like.
bool GFIsNameOfSymbols(std::string_view name);
// "a1" to "a206": signs in those fonts, and mere numbers in any other.
bool GFIsDingbatName(std::string_view glyphName);

#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GADict;
class GAObject;

// Takes away all tags like "ABCDEF+" from the start of a name, but never the whole name.
GBuffer& GOStripSubsetPrefix(GBuffer& name);
// Whether the object is a name whose seventh byte is "+"; 1114000 for the empty name.
bool GOHasSubsetTag(const GAObject& name);
// "BaseFont", or "Name" of a Type 3 font, which may have none; 1114000 for other fonts without a name. True when
// stripping was asked for and the name has the form of a subset's.
bool GOGetFontDictName(const GADict& font, GBuffer& name, bool stripSubsetPrefix);

// Names in PDF declare no encoding: the likeliest one, given the user's language.
GString GODecodeFontName(const GBuffer& bytes);
// PDFDocEncoding, else Mac Japanese, else UTF-8.
GBuffer GOEncodeFontName(const GString& name);

// One of the 14 names, not of their aliases. Case, spaces, hyphens, underscores and commas don't count.
bool GOIsStandardFontName(const GString& name);
// The other names under which a standard font may be installed, best first; none for other names.
std::vector<GString> GOGetStandardFontAliases(const GString& name);
std::vector<std::string> GOGetStandardFontAliasesUTF8(const std::string& name);
// The standard font that comes nearest to one that is not there, by the words in its name and the flags of its
// descriptor.
GString GOFindNearestStandardFont(const GString& name, std::uint32_t descriptorFlags);

#pragma once

#include <string_view>

#include "pdf-core/objects/GAStream.h"

class GFCMap;
class GFEncodingComposite;
class GFEncodingSimple;

// The entries of font dictionaries that say what an encoding does. A CMap that was read from no text can't be written:
// 700040, before anything changes.

// "Encoding" and "ToUnicode", which are removed where they have nothing to say; and the descriptor's symbolic flag.
void GOWriteSimpleEncoding(const GADict& font, const GFEncodingSimple& encoding);
// Turns a simple font without a program into one of the class that can hold the encoding's, with the same glyphs for
// its codes. The class stays where these go by a TrueType program itself.
void GOFitSimpleFont(const GADict& font, const GFEncodingSimple& encoding);
// The same two of a Type 0 font. The Identity CMaps are always written by name.
void GOWriteCompositeEncoding(const GADict& font, const GFEncodingComposite& encoding, bool embedCMap);
// Another collection gets a new dictionary, since fonts share theirs.
void GOWriteCIDSystemInfo(const GADict& cidFont, const GFEncodingComposite& encoding);

// With streams of the CMaps that it builds on.
GAStream GOCreateCMapStream(const GADoc& doc, const GFCMap& cmap);
// The name "Identity" or a stream; an empty handle for an encoding without a map.
GAObject GOCreateCIDToGIDMap(const GADoc& doc, const GFEncodingComposite& encoding);
inline bool GOIsIdentityCMapName(std::string_view name) { return name == "Identity-H" || name == "Identity-V"; }

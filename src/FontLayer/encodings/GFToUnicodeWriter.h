#pragma once

#include <map>

#include "FontLayer/encodings/GFEncoding.h"

// Gives an encoding without a ToUnicode CMap one that says what the encoding itself knows; its text is what a PDF
// takes. False when the encoding knows no character: it then has none.
// With `texts` the glyphs of a simple encoding that have these names stand for these texts instead.
using GFTextsByGlyphName = std::map<std::string, GBuffer, std::less<>>;
bool GFCreateToUnicodeCMap(GFEncoding& encoding, const GFTextsByGlyphName* texts = nullptr);
// The same, but one that it has is replaced, too: what that one doesn't tell comes from the encoding.
bool GFRenewToUnicodeCMap(GFEncoding& encoding, const GFTextsByGlyphName* texts = nullptr);
// The text of such a CMap with the letters of each ligature such as "fi". Encodings of composite fonts need the
// ligature itself, by which they find its glyph, but who looks for a word in a file finds it only by the letters.
GBuffer GFSpellLigatures(const GBuffer& cmap);
// Appends two upper-case digits for each byte of the code.
void GFAppendCodeHex(const GCharCode& code, GBuffer& buffer);
// Appends the part of a CMap that tells which strings are codes.
void GFAppendCodeSpace(const GTable<GCharCodeRange>& ranges, GBuffer& buffer);

#pragma once

#include "FontLayer/fonts/GFFont.h"

class GFEncodingComposite;

// A CFF program with the glyphs that the encoding shows of its CFF or Type 1 font, numbered by the encoding's CIDs and
// of its collection. 700624 for a font that can't be rewritten so.
GFFontCFF GFNumberGlyphsByCID(const GFEncodingComposite& encoding);

#pragma once

class GFGlyphRef;
class GOFontResource;

// Whether a simple font that is embedded draws other signs where its encoding names Latin letters and digits, as
// barcodes and fonts of other scripts do that are older than Unicode. No other font can stand for such a one.
bool GOVDrawsOtherSigns(const GOFontResource& font);

// Whether a glyph shows a bracket that opens where the character closes, or the other way round.
bool GOVIsTurnedBracket(const GFGlyphRef& glyph, char16_t character);

#pragma once

class GFEncoding;
class GOTextImp;

// Word spacing widens only spaces whose code is the single byte 32. For strings that were put into another encoding,
// glyph by glyph: adds adjustments where their spaces would be wider or narrower than before. The spacing is in
// thousandths of the font size.
void GOKeepWordGaps(GOTextImp& strings, const GFEncoding& encoding, const GOTextImp& before,
                    const GFEncoding& encodingBefore, double wordSpacing);

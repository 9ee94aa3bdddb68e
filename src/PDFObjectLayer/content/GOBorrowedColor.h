#pragma once

#include <cstdint>

class GOColor;
class GOElement;
class GOTransparencyState;

// Whether a colour of the element that is being visited only stands in for that of the text or the fill which uses it:
// all in uncoloured patterns and in glyphs of d1, and in other glyphs until they set a colour. It prints nowhere, and a
// fix that changes it takes the real one away.
bool GOIsBorrowedColor(const GOColor& color, bool isFill);
// Whether it is drawn in an uncoloured pattern or a glyph of d1, where nothing that concerns colours can be set.
bool GOIsDrawnWithoutColors();
// The state with the value that holds for such an element: in a glyph that doesn't set the parameter, one of
// GOTransparencyState, it is that of the text which shows the glyph.
const GOTransparencyState& GOFindStateOf(const GOElement& element, std::uint8_t parameter);

#pragma once

class GOElement;

// Whether the element is a text of blanks alone, as word processors write one for each empty paragraph. False where its
// font doesn't tell what the characters mean or what their glyphs draw.
bool GOVIsBlankText(const GOElement& element);

#pragma once

class GOElement;

// Whether it is a path of white boxes, which leaves empty paper as it is: presentation programs, browsers and Qt paint
// a white ground on each page. Other white shapes are artwork, such as a logo for dark grounds.
bool GOVIsWhiteBox(GOElement& element);

// Whether it is such a path of the current page itself, and all before it as well, so that it covers nothing.
bool GOVIsWhiteGround(GOElement& element);

#pragma once

class GOColor;
class GOElement;
class GOShadingResource;

// Whether it is a path of white boxes, which leaves empty paper as it is: presentation programs, browsers and Qt paint
// a white ground on each page. Other white shapes are artwork, such as a logo for dark grounds.
bool GOVIsWhiteBox(GOElement& element);

// Whether it is such a path, and all before it on the current page as well, so that it covers nothing. It may lie in a
// page that was placed or stamped.
bool GOVIsWhiteGround(GOElement& element);

// White and other colors that black letters can be read on, also at both ends of a gradient.
bool GOVIsLightColor(const GOColor& color);
bool GOVIsLightGradient(const GOShadingResource& gradient);

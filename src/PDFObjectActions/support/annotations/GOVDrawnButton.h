#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"

// Whether the states of the widget and of the others of its field fit the value. Viewers disagree on what to show where
// they don't.
bool GOVDoesButtonShowValue(const GADict& widget);

// The state that the value of its field gives the widget.
GBuffer GOVGetStateByValue(const GOAnnotation& widget);

// Whether the state of the widget is that of another option: some programs set the chosen one in all buttons of a
// field. Viewers show that option alone. LibreOffice writes question marks for letters beyond ASCII.
bool GOVHasStateOfAnother(const GADict& widget);

// Whether a button has a state without a look, or tells no state, as those of LaTeX: some viewers draw it, others show
// nothing or all options as chosen.
bool GOVIsButtonLeftToViewers(const GOAnnotation& widget);

// Whether the mark of a button has no font, as those of Scribus: viewers draw another, or a digit in its place.
bool GOVLacksButtonFont(GOAnnotation& widget);

// Whether a button has a frame that its look for "off" should show, but no such look, as radio buttons of LaTeX: where
// viewers are to draw the fields, they replace its look for "on", too, which is a quotation mark there.
bool GOVLacksButtonFrame(const GOAnnotation& widget);

// What viewers draw where a button has no appearance for its state: the box, and in it the caption, or the mark of a
// button that is on. Empty when there is nothing to see. Throws when a font lacks a character of the caption.
GAStream GOVDrawButton(const GOAnnotation& widget);
// Gives it that look for each of its states, so that readers can still change it.
void GOVDrawButtonStates(GOAnnotation& widget);

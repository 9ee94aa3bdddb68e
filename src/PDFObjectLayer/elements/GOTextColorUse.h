#pragma once

class GOText;

// The glyphs of a Type 3 font are drawings: whatever the mode of the text, they may fill and stroke in its colours, and
// stroke with the lines of the moment.
bool GOShowsDrawings(const GOText& text);
// Which of its colours show. A glyph that can't be read may need both.
bool GOTakesFillColor(const GOText& text);
bool GOTakesStrokeColor(const GOText& text);

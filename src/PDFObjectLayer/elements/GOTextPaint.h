#pragma once

class GOText;
class GOType3FontResource;

// The glyphs of a Type 3 font are drawings: whatever the mode of the text, they may fill and stroke in its colours, and
// stroke with the lines of the moment.
bool GOShowsDrawings(const GOText& text);

// Whether a text is painted in its colour of fills, of lines. Those of Type 3 fonts ask their glyphs, which may bring
// colours of their own.
struct GOTextPaint {
  explicit GOTextPaint(const GOText& text);
  // The colours that any viewer may need: also for glyphs that can't be read, and for shapes in every mode.
  static GOTextPaint AtMost(const GOText& text);
  bool isFilled, isStroked;

 private:
  GOTextPaint(bool fills, bool strokes) : isFilled(fills), isStroked(strokes) {}
  void Look(const GOText& text, GOType3FontResource& font);
};

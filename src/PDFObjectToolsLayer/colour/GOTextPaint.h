#pragma once

class GOText;
class GOType3FontResource;

// Whether a text is painted in its colour of fills, of lines. Those of Type 3 fonts ask their glyphs, which may bring
// colours of their own.
struct GOTextPaint {
  explicit GOTextPaint(const GOText& text);
  bool isFilled, isStroked;

 private:
  void Look(const GOText& text, GOType3FontResource& font);
};

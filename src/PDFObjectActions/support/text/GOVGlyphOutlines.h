#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"

class GOText;

// Gives the shapes of the glyphs of texts. It is a visitor's working state: it judges each font once.
class GOVGlyphOutlines {
 public:
  struct Options {
    bool respectPermissions = true;  // of fonts that are embedded and not installed
    bool acceptNotdef = true;        // for a code that has no glyph
  };

  // Appends those that draw something, before the text's own matrix. On false `reason` tells why, but for Type 3 fonts
  // and glyphs that are not accepted.
  bool Collect(const GOTextBase& text, const Options& options, std::vector<GPathData>& outlines, GText& reason);
  // The same for a Type 3 font, whose glyphs are small drawings: browsers write OpenType fonts so. False where one is
  // more than filled shapes in the color of the text.
  static bool CollectDrawn(const GOText& text, std::vector<GPathData>& outlines);

 private:
  GOVFontMemo<GText> refusals_;
};

#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes away the lists of the glyphs that the programs of fonts hold. The second part of PDF/A needs none, but wants
// each glyph in them, and many programs leave out the parts of accented letters. Only the sets of the standards have
// it.
class GOVChangeRemoveGlyphSets final : public GOVClass<GOVChangeRemoveGlyphSets, GOVDefaultChange> {
 public:
  GOVChangeRemoveGlyphSets();
  Result ChangeTextBase(GOTextBase& text) override;

 private:
  static inline const GText kName{473687, "Remove lists of glyphs"};
  static inline const GText kFinding{4310811, "Removed the list of glyphs of font %[]FontName%"};
};

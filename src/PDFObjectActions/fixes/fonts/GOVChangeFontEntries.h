#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts a copy of their embedded font that says what PDF/A wants to read beside the program: which glyph each
// character has, and what a subset holds. Only the sets of the standards have it.
class GOVChangeFontEntries final : public GOVClass<GOVChangeFontEntries, GOVDefaultChange> {
 public:
  // The second part of PDF/A needs no lists of glyphs, but where there is one it has to be right.
  explicit GOVChangeFontEntries(bool withGlyphSets = true);
  Result ChangeTextBase(GOTextBase& text) override;
  void EndRun() override { replacements_.Reset(); }

 private:
  // Null when the font lacks nothing that its program can tell.
  GSharedObject<GOFontResource> Complete(const GOFontResource& font) const;

  static inline const GText kName{473692, "Complete the entries of embedded fonts"};
  static inline const GText kFinding{4310796, "Completed the entries of font %[]FontName%"};

  bool withGlyphSets_;
  GOVWork<GOVFontMemo<GSharedObject<GOFontResource>>> replacements_;
};

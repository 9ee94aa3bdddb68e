#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts whose embedded font states wrong widths a copy that has those of its program, and adjustments that keep
// every glyph in its place.
class GOVChangeFontWidths final : public GOVClass<GOVChangeFontWidths, GOVDefaultChange> {
 public:
  GOVChangeFontWidths();
  Result ChangeTextBase(GOTextBase& text) override;
  void EndRun() override { corrected_.Reset(); }

 private:
  static bool HasWrongWidths(const GOFontResource& font);
  // Empty when it needs no correction, or can't get one.
  GSharedObject<GOFontResource> Correct(const GOFontResource& font);

  static inline const GText kName{494402, "Change corrupt font widths"};
  static inline const GText kFinding{4310202, "Fixed all corrupt font widths (including unused characters)"};
  static inline const GText kBeingSubset{4310204, "Could not fix corrupt font widths (subset in progress)"};

  GOVWork<GOVFontMemo<GSharedObject<GOFontResource>>> corrected_;
};

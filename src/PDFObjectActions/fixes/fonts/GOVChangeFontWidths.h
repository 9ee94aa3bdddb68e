#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts whose embedded font states wrong widths a copy that has those of its program, and adjustments that keep
// every glyph in its place. A font that is being subset can't be copied: where all its texts are selected, kCorrect
// lets it change itself.
class GOVChangeFontWidths final : public GOVClass<GOVChangeFontWidths, GOVDefaultChange> {
 public:
  enum class Unfinished { kRefuse, kCorrect };

  explicit GOVChangeFontWidths(Unfinished unfinished = Unfinished::kRefuse);
  Result ChangeTextBase(GOTextBase& text) override;
  void EndRun() override { corrections_.Reset(); }

 private:
  // Empty when the font needs no correction, or can't get one.
  struct Correction {
    GSharedObject<GOFontResource> before, after;
  };

  static bool HasWrongWidths(const GOFontResource& font);
  Correction Correct(const GSharedObject<GOFontResource>& font);

  static inline const GText kName{494402, "Change corrupt font widths"};
  static inline const GText kFinding{4310202, "Fixed all corrupt font widths (including unused characters)"};
  static inline const GText kBeingSubset{4310204, "Could not fix corrupt font widths (subset in progress)"};

  Unfinished unfinished_;
  GOVWork<GOVFontMemo<Correction>> corrections_;
};

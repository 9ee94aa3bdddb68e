#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts whose embedded font states wrong widths a copy that has those of its program, and adjustments that keep
// every glyph in its place. A font that is being subset can't be copied: where all its texts are selected, kCorrect
// lets it change itself. Of other fonts, kCorrect leaves alone the texts that show no character of a wrong width: many
// subsets state none for what they lack, and whole books would be written anew.
class GOVChangeFontWidths final : public GOVClass<GOVChangeFontWidths, GOVDefaultChange> {
 public:
  enum class Unfinished { kRefuse, kCorrect };

  explicit GOVChangeFontWidths(Unfinished unfinished = Unfinished::kRefuse);
  Result ChangeTextBase(GOTextBase& text) override;
  void EndRun() override { corrections_.Reset(), wrongCodes_.Reset(); }

 private:
  // Empty when the font needs no correction, or can't get one.
  struct Correction {
    GSharedObject<GOFontResource> before, after;
  };

  bool ShowsWrongWidth(const GOTextBase& text, const GOFontResource& font);
  static bool HasWrongWidths(const GOFontResource& font);
  Correction Correct(const GSharedObject<GOFontResource>& font);

  static inline const GText kName{494402, "Change corrupt font widths"};
  static inline const GText kFinding{4310202, "Fixed all corrupt font widths (including unused characters)"};
  static inline const GText kBeingSubset{4310204, "Could not fix corrupt font widths (subset in progress)"};

  Unfinished unfinished_;
  GOVWork<GOVFontMemo<Correction>> corrections_;
  GOVWork<GOVCodeMemo<bool>> wrongCodes_;
};

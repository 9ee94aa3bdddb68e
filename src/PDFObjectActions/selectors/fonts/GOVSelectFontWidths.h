#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects horizontal texts that show a character whose width in the font's dictionary is not that of its glyph.
class GOVSelectFontWidths final : public GOVClass<GOVSelectFontWidths, GOVDefaultSelect> {
 public:
  GOVSelectFontWidths()
      : GOVClass({.id = 4506, .name = kName, .certify = GOVCertify::kFont, .barrier = GOVBarrier::kShares}) {}
  bool SelectTextBase(GOTextBase& text) override;

 private:
  static inline const GText kName{494400, "Select corrupt font widths"};

  GOVWork<GOVCodeMemo<bool>> wrong_;
};

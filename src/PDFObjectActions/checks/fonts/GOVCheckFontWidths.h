#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports texts that show a character whose width in the font's dictionary is not that of its glyph.
class GOVCheckFontWidths final : public GOVClass<GOVCheckFontWidths, GOVFontCheck>,
                                 public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckFontWidths();

 private:
  static inline const GText kName{494401, "Check corrupt font widths"};
  static inline const GText kFinding{4310203, "Font contains corrupt widths for used characters"};
};

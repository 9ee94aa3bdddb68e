#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports texts that show the .notdef glyph of a font of the given kinds.
class GOVCheckInvalidCharacters final : public GOVClass<GOVCheckInvalidCharacters, GOVFontCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckInvalidCharacters(bool type1 = true, bool compositeType1 = false, bool trueType = false,
                                     bool compositeTrueType = false);
  // Whether the font gives the code that glyph on purpose; a code that has none at all is another matter.
  static bool ShowsNotdef(const GOFontResource& font, const GCharCode& code);

 private:
  void Fields(GOVFields& f) override {
    f("CheckType1", 0, type1_, 2, true);
    f("CheckCompositeType1", 1, compositeType1_, 2);
    f("CheckTrueType", 2, trueType_, 2);
    f("CheckCompositeTrueType", 3, compositeTrueType_, 2);
  }
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  bool IsExamined(const GOFontResource& font) const;

  static inline const GText kName{433290, "Check if invalid character (.notdef glyph) is used"};
  static inline const GText kFinding{4310370, "Text object uses invalid characters (.notdef glyphs)"};

  bool type1_, compositeType1_, trueType_, compositeTrueType_;
  GOVWork<GOVCodeMemo<bool>> invalid_;
};

#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports texts that their font's program can't draw: it lacks a glyph, or is embedded and can't be read.
class GOVCheckMissingCharacters final : public GOVClass<GOVCheckMissingCharacters, GOVFontCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // With the first switch also glyphs that are there, but empty; with the second, invisible text needs none.
  explicit GOVCheckMissingCharacters(bool checkRemovedBySubsetting = false, bool onlyToRender = false);

 private:
  void Fields(GOVFields& f) override { f("CheckRemovedBySubsetting", 1, checkRemovedBySubsetting_, 2); }
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  // The finding, or null.
  const GText* Judge(const GOFontResource& font, const GCharCode& code) const;

  static inline const GText kName{433150, "Check if font contains all glyphs and metrics for all characters used"};
  static inline const GText kMissing{4309995, "Font %FontName% is missing needed characters"};
  static inline const GText kCorrupt{4310650, "Embedded font %FontName% is corrupt"};
  static inline const GText kRemoved{4310651,
                                     "Font %FontName% is missing needed characters that were removed by subsetting"};

  bool checkRemovedBySubsetting_;
  bool onlyToRender_;  // not stored
  GOVWork<GOVFontMemo<bool>> corrupt_;
  GOVWork<GOVCodeMemo<const GText*>> faults_;
};

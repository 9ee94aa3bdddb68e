#pragma once

#include <set>
#include <string>
#include <vector>

#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives texts in an embedded TrueType font a copy whose program alone tells the glyphs of the codes, by one character
// map, as PDF/X-4 and PDF/A want it. Texts stay as they are where readers may show different glyphs for a code. Only
// the sets of the standards have it.
class GOVChangeTrueTypeEncoding final : public GOVClass<GOVChangeTrueTypeEncoding, GOVDefaultChange> {
 public:
  GOVChangeTrueTypeEncoding();
  Result ChangeTextBase(GOTextBase& text) override;
  void EndRun() override { replacements_.Reset(), programs_.Reset(), tags_.Reset(); }

 private:
  struct Replacement {
    GFCodeMap codes;
    GSharedObject<GOFontResource> font;  // none where the old one stays
  };
  // Merged documents have one font for each page.
  struct Program {
    GAStream old;
    GFCodeMap codes;
    GString name;
    GAStream made;
  };

  Replacement Replace(const GOFontResource& font);
  bool GiveProgram(GOFontResource& font, const GFCodeMap& codes);

  static inline const GText kName{473888, "Correct the encoding of TrueType fonts"};
  static inline const GText kFinding{4310807, "Corrected the encoding of TrueType font %[]FontName%"};

  GOVWork<GOVFontMemo<Replacement>> replacements_;
  GOVWork<std::vector<Program>> programs_;
  GOVWork<std::set<std::string>> tags_;
};

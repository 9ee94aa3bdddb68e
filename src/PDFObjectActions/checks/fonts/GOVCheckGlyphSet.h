#pragma once

#include <unordered_set>

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

class GOType1FontResource;

// Reports, once for the document, each subset of a Type 1 or a composite font that lists a glyph that it does not have,
// or does not list its glyphs where it must.
class GOVCheckGlyphSet final : public GOVClass<GOVCheckGlyphSet, GOVFontCheck>,
                               public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckGlyphSet(bool mustHaveList = true)
      : GOVClass({.id = 4726, .name = kName, .needs = GOVFacts::kDocumentEnd}), mustHaveList_(mustHaveList) {
    Ready();
  }
  // Only now are the subsets there that a fix of the same run makes.
  void EndVisitDocument(GODocument&) override { CheckCollectedFonts(); }
  void EndRun() override { subsets_.Reset(); }

 private:
  struct Subsets {
    std::unordered_set<std::uint32_t> met;  // creation numbers of all fonts
    GTable<GSharedObject<GOFontResource>> fonts;
  };

  void Fields(GOVFields& f) override { f(1, mustHaveList_, 2, true); }
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  void CheckCollectedFonts();
  // The finding, or no message.
  GText CheckCharSet(const GOType1FontResource& font) const;
  GText CheckCIDSet(const GOType0FontResource& font) const;

  static inline const GText kName{433430, "Check if a subset font contains a complete CharSet or CIDSet"};
  static inline const GText kNoCharSet{4310445, "Font %[]FontName% has no CharSet"};
  static inline const GText kNoCIDSet{4310446, "Font %[]FontName% has no CIDSet"};
  static inline const GText kWrongCharSet{4310542, "Not all glyphnames in CharSet are present in %[]FontName% subset"};
  static inline const GText kWrongCIDSet{4310543, "Not all CIDs in CIDSet are present in %[]FontName% subset"};

  bool mustHaveList_;
  GOVWork<Subsets> subsets_;
};

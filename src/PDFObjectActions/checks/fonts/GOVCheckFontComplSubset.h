#pragma once

#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

// Reports texts whose embedded font is no subset, or those whose font is one. Fonts that a fix of the same run is about
// to subset are judged at the end, for the document.
class GOVCheckFontComplSubset final : public GOVClass<GOVCheckFontComplSubset, GOVFontCheck> {
 public:
  // `composite` changes only the wording: the owner puts a selector of such fonts in front.
  explicit GOVCheckFontComplSubset(bool mustBeSubsetted, bool composite = false);
  GString GetDescription() const override;
  void EndVisitDocument(GODocument&) override { CheckDeferredFonts(); }
  void EndRun() override { deferred_.Reset(); }

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  void InterpretEntry(GOVOldEntry& entry) override;
  void CheckDeferredFonts();

  static constexpr std::int32_t kMustBeSubsetID = 1184, kMustBeCompleteID = 1185;
  static inline const GText kName{410545, "Check font subsetting"};
  static inline const GText kDescription{410546, "Check font is %1subset"};
  static inline const GText kNot{410547, "not "};
  static inline const GText kCompositeName{473280, "Check composite font subsetting"};
  static inline const GText kCompositeDescription{473281, "Check composite font is %1subset"};
  static inline const GText kCompositeNot{473282, "not "};
  static inline const GText kNotSubset{4301062, "Embedded font %[]FontName% is not subset"};
  static inline const GText kNotComplete{4301063, "Embedded font %[]FontName% is not complete"};
  static inline const GText kCompositeNotSubset{4301165, "Composite font %[]FontName% is not subset"};
  static inline const GText kCompositeNotComplete{4309543, "Composite font %[]FontName% is not complete"};
  static inline const GText kOldNotSubset{301062, "Embedded font %1 is not subset"};
  static inline const GText kOldNotComplete{301063, "Embedded font %1 is not complete"};
  static inline const GText kOldCompositeNotSubset{301165, "Composite font %1 is not subset"};

  bool mustBeSubsetted_, composite_;
  // Asked directly: as a selector in front it would keep back the fonts whose subset may yet fail.
  GOVOwned<GOVSelectFontComplSubset> test_;
  GOVWork<GTable<GSharedObject<GOFontResource>>> deferred_;
};

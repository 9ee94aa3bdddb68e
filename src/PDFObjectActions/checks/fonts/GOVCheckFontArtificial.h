/*
 * Declares a check whose single setting, the style, decides its identifier, selector and wording.
 */
#pragma once

#include "PDFObjectActions/selectors/fonts/GOVSelectFontArtificial.h"
#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

// Reports texts that are made bold, italic or outlined by the way they are painted.
class GOVCheckFontArtificial final : public GOVClass<GOVCheckFontArtificial, GOVFontCheck> {
 public:
  using Style = GOVSelectFontArtificial::Style;

  explicit GOVCheckFontArtificial(Style style);
  GString GetDescription() const override;

 private:
  // Limits the choice to the range from kBold to kOutline, which matches the rows of the table
  // that style_ is looked up in.
  void Fields(GOVFields& f) override { f.Choice("ArtificialType", 1, style_, Style::kBold, Style::kOutline); }
  void FieldsChanged() override;
  void CreateMessages() override;

  static inline const GText kName{410435, "Check for artificial font style"};
  static inline const GText kDescription{410436, "Check for artificial %1"};
  static inline const GText kFinding{4301070, "Font %[]FontName% uses an artificial %FontStyle% style"};

  Style style_;
};

#pragma once

#include "PDFObjectActions/support/fonts/GOVFontSelect.h"

// Selects texts whose font is embedded, or is not. A Type 3 font always is.
class GOVSelectFontEmbedded final : public GOVClass<GOVSelectFontEmbedded, GOVFontSelect> {
 public:
  explicit GOVSelectFontEmbedded(bool embedded = true);
  GString GetName() const override { return (embedded_ ? kEmbedded : kUnembedded).ToString(); }
  bool Judge(const GOFontResource& font) const override { return font.IsEmbedded() == embedded_; }

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kEmbedded{400105, "Select embedded fonts"};
  static inline const GText kUnembedded{400107, "Select unembedded fonts"};

  bool embedded_;
};

// Selects texts whose font is embedded as a subset.
class GOVSelectFontSubsetted final : public GOVClass<GOVSelectFontSubsetted, GOVFontSelect> {
 public:
  GOVSelectFontSubsetted() : GOVClass({.id = 1235, .name = kName}) {}
  bool Judge(const GOFontResource& font) const override { return font.IsSubset(); }

 private:
  static inline const GText kName{400098, "Select subset fonts"};
};

// Selects texts whose embedded font is whole where it must be a subset, or the other way round. One that a fix is about
// to subset counts as a subset. It has no ID.
class GOVSelectFontComplSubset final : public GOVClass<GOVSelectFontComplSubset, GOVFontSelect> {
 public:
  explicit GOVSelectFontComplSubset(bool mustBeSubsetted = true) : mustBeSubsetted_(mustBeSubsetted) {}
  bool SelectTextBase(GOTextBase& text) override { return !text.GetFont() || GOVFontSelect::SelectTextBase(text); }
  bool Judge(const GOFontResource& font) const override;

 private:
  bool mustBeSubsetted_;
};

// Selects texts whose font is embedded as an OpenType file, or in any other form.
class GOVSelectOpenTypeEmbedded final : public GOVClass<GOVSelectOpenTypeEmbedded, GOVFontSelect> {
 public:
  explicit GOVSelectOpenTypeEmbedded(bool openType = true);
  GString GetDescription() const override { return (openType_ ? kName : kOthers).ToString(); }
  bool Judge(const GOFontResource& font) const override {
    return font.IsEmbedded() && font.IsEmbeddedOpenType() == openType_;
  }

 private:
  void Fields(GOVFields& f) override { f("MustBeOpenTypeEmbedded", 1, openType_); }

  static inline const GText kName{493000, "Select OpenType embedded fonts"};
  static inline const GText kOthers{493001, "Select embedded fonts that are not OpenType"};

  bool openType_;
};

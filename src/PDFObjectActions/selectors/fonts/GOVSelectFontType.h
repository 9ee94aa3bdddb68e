#pragma once

#include "PDFObjectActions/support/fonts/GOVFontSelect.h"

// Selects texts by the type of their font.
class GOVSelectFontType final : public GOVClass<GOVSelectFontType, GOVFontSelect> {
 public:
  // The first five are the kinds of GOFontResource.
  enum Type : std::int32_t {
    kType1 = 1,
    kType3,
    kComposite,
    kMultipleMaster,
    kTrueType,
    kCompositeType1,
    kCompositeTrueType
  };

  explicit GOVSelectFontType(Type type = kTrueType);
  static bool IsOfType(const GOFontResource& font, Type type);
  GString GetDescription() const override { return kDescription.Format(kWords[type_ - kType1]); }
  bool Judge(const GOFontResource& font) const override { return IsOfType(font, type_); }

 private:
  void Fields(GOVFields& f) override {
    f.Choice("FontType", 1, type_, kType1, kCompositeTrueType);
    f.Since(2, type_ >= kCompositeType1);
  }

  static inline const GText kName{400090, "Select fonts by type"};
  static inline const GText kDescription{400091, "Select %1 fonts"};
  static inline const GText kWords[] = {
      {440200, "Type 1"},   {440201, "Type 3"},       {440202, "Composite (all types)"}, {440203, "Multiple Master"},
      {440204, "TrueType"}, {440205, "Composite T1"}, {440206, "Composite TT"}};

  Type type_;
};

// Selects texts in a Type 1 font that has the name of one of the 14 standard fonts.
class GOVSelectFontStandard14 final : public GOVClass<GOVSelectFontStandard14, GOVFontSelect> {
 public:
  GOVSelectFontStandard14() : GOVClass({.id = 1236, .name = kName}) {}
  bool Judge(const GOFontResource& font) const override;

 private:
  static inline const GText kName{400100, "Select standard 14 fonts"};
};

// Selects texts whose font a viewer can imitate: a Type 1 or TrueType font that is not symbolic, and draws the letters
// that it names.
class GOVSelectFontCanBeEmulated final : public GOVClass<GOVSelectFontCanBeEmulated, GOVFontSelect> {
 public:
  GOVSelectFontCanBeEmulated() : GOVClass({.id = 1237, .name = kName}) {}
  bool Judge(const GOFontResource& font) const override;

 private:
  static inline const GText kName{400110, "Select fonts that can be emulated"};
};

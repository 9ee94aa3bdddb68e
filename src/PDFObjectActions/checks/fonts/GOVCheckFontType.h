#pragma once

#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"
#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

// Reports texts in fonts of one type.
class GOVCheckFontType final : public GOVClass<GOVCheckFontType, GOVFontCheck> {
 public:
  using Type = GOVSelectFontType::Type;

  // The switches are for Type 1 and TrueType: not composite fonts of that kind, and not those embedded as OpenType.
  explicit GOVCheckFontType(Type type, bool ignoreDoubleByte = true, bool ignoreEmbedAsOpenType = false);
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override;
  std::int32_t VariantID() const override;
  void CreateMessages() override;
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  void InterpretEntry(GOVOldEntry& entry) override;
  bool HasSwitches() const { return type_ == Type::kType1 || type_ == Type::kTrueType; }
  bool IsWanted(const GOFontResource& font) const;

  static inline const GText kName{410450, "Check font type"};
  static inline const GText kDescription{410451, "Check for %1 font"};
  static inline const GText kFinding{4301127, "Font %[]FontName% is %FontType%"};

  Type type_;
  bool ignoreDoubleByte_, ignoreEmbedAsOpenType_;
};

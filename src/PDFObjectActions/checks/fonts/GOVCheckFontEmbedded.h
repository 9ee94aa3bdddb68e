#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports texts whose font is not embedded, or those whose font is.
class GOVCheckFontEmbedded final : public GOVClass<GOVCheckFontEmbedded, GOVFontCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // The wording speaks of emulation when both are alike; the owner then puts a selector of such fonts in front.
  explicit GOVCheckFontEmbedded(bool mustBeEmbedded = true, bool emulationWording = false);
  GString GetDescription() const override { return kDescription.Format(mustBeEmbedded_ ? kNothing : kNot); }

 private:
  void Fields(GOVFields& f) override { f("MustBeEmbedded", 1, mustBeEmbedded_); }
  void FieldsChanged() override;
  std::int32_t VariantID() const override;
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{410445, "Check font embedding"};
  static inline const GText kDescription{410446, "Check font is %1 embedded"};
  static inline const GText kNot{410447, "not "};
  static inline const GText kNothing{410449, ""};

  bool mustBeEmbedded_;
};

// Reports texts whose embedded font is no OpenType file, or those whose font is one.
class GOVCheckOpenTypeEmbedded final : public GOVClass<GOVCheckOpenTypeEmbedded, GOVFontCheck>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckOpenTypeEmbedded(bool mustBeOpenType = true);
  GString GetDescription() const override { return kDescription.Format(mustBeOpenType_ ? kNothing : kNot); }

 private:
  void Fields(GOVFields& f) override { f("MustBeOpenTypeEmbedded", 1, mustBeOpenType_); }
  void FieldsChanged() override;
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{493020, "Check embedded font is OpenType"};
  static inline const GText kDescription{493021, "Check embedded font is %1OpenType"};
  static inline const GText kNot{493022, "not "};
  static inline const GText kNothing{493028, ""};
  static inline const GText kIsOpenType{4309200, "Embedded font %[]FontName% is OpenType"};
  static inline const GText kIsNotOpenType{4309201, "Embedded font %[]FontName% is not OpenType"};
  static inline const GText kOldIsOpenType{309200, "Embedded font %1 is OpenType"};
  static inline const GText kOldIsNotOpenType{309201, "Embedded font %1 is not OpenType"};

  bool mustBeOpenType_;
};

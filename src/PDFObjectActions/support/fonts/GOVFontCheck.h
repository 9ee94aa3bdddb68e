#pragma once

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// The base of the checks that judge texts, clipping ones too, by their fonts. As it stands it reports what the selector
// has picked under the card's message, and reads old entries by the card's `readout` with the font's name for "%1".
// These checks all share walks; unless their card says otherwise they certify fonts and enter every content.
class GOVFontCheck : public GOVDefaultCheck {
 public:
  void CheckTextBase(GOTextBase& text) final;

 protected:
  explicit GOVFontCheck(GOVIdentity card);
  // Texts without a font don't come here.
  virtual void CheckFontOfText(GOTextBase&, GOFontResource& font) { Report(font); }
  void InterpretEntry(GOVOldEntry& entry) override;

  // A finding with the value "FontName".
  void Report(const GOFontResource& font) { Finding().Value("FontName", NameOf(font)); }
  void Report(const GText& message, const GOFontResource& font) { Finding(message).Value("FontName", NameOf(font)); }
  const GString& NameOf(const GOFontResource& font);

 private:
  GOVWork<GOVFontMemo<GString>> names_;
};

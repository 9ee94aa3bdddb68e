#pragma once

#include "FontLayer/encodings/GFEncodingNormalizerPDF.h"
#include "PDFObjectLayer/core/GPtrTable.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

class GODocument;

// Makes texts for one document, which outlives it, from strings and font programs. The programs are embedded, and
// texts that fit one encoding share one font. Size, colour and place are left to the caller.
class GOVTextCreator final : private GFEncodingNormalizerPDF {
 public:
  explicit GOVTextCreator(GODocument& document);
  // Appends the text; false when the font can't show it, or can't be put into the document.
  bool CreateText(const GString& text, const GFFont& font, GPtrTable<GOText>& texts);

 private:
  bool OnNormalized(const GBuffer& codes, const GSharedObject<const GFEncoding>& encoding, bool isChanged) override;
  GSharedObject<GOFontResource> GetFontResource(const GSharedObject<const GFEncoding>& encoding, bool isChanged);

  GODocument& document_;
  GDict<GSharedObject<const GFEncoding>, GSharedObject<GOFontResource>> fonts_;
  std::unique_ptr<GOText> made_;
};

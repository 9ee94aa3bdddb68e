#pragma once

#include <vector>

#include "FontLayer/encodings/GFEncodingNormalizerPDF.h"
#include "PDFObjectActions/support/fonts/GOVFontReplacer.h"
#include "PDFObjectLayer/elements/GOTextImp.h"

// Finds or makes, for each text, an encoding of the new font that has its characters. The texts of a document that end
// with the same encoding share one font resource, which grows with it.
class GOVSmartFontReplacer final : public GOVFontReplacer, private GFEncodingNormalizerPDF {
 public:
  GOVSmartFontReplacer(const GString& name, const GFFont& font, bool embed, Encodings encodings, bool checkMetrics,
                       bool keepWidth);
  // A text of the same document takes this very font where that has its characters.
  GOVSmartFontReplacer(const GSharedObject<GOFontResource>& source, bool eitherKind, bool checkMetrics, bool keepWidth);

  bool NeedsReplacement(const GOTextBase& text) const override;
  bool ReplaceFont(GOTextBase& text, GString& message) override;

 private:
  struct Made {
    GSharedObject<const GFEncoding> encoding;
    GSharedObject<GOFontResource> font;
  };

  bool TakeSource();
  bool OnNormalized(const GBuffer& codes, const GSharedObject<const GFEncoding>& encoding, bool isChanged) override;
  void OnNormalizeFailed() override;
  GOTextImp CutLikeText(const GTable<GCharCode>& codes, const GFEncoding& encoding) const;
  double MeasureAdvance(const GOTextImp& strings, const GFEncoding& encoding) const;
  GSharedObject<GOFontResource> GetOrCreateFontResource(const GSharedObject<const GFEncoding>& encoding,
                                                        const GADoc& doc);

  GString name_;
  GFFont program_;
  GSharedObject<GOFontResource> source_;
  bool embed_;
  std::vector<Made> made_;

  // Of the call under way.
  GOTextBase* text_ = nullptr;
  GString message_;
  bool isReplaced_ = false;
};

/*
 * Turns a string and a font program into a text object with an embedded font. CreateText starts
 * the normalizer of the base class, which hands codes and their encoding to OnNormalized, and
 * made_ carries the text from there back to the caller's table. The font resources are kept by
 * encoding in fonts_, so a later text can reuse one.
 */
#include "PDFObjectActions/support/text/GOVTextCreator.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

GOVTextCreator::GOVTextCreator(GODocument& document)
    : GFEncodingNormalizerPDF(kAutomatic, GOGetFontModuleState()->Top()), document_(document) {}

bool GOVTextCreator::CreateText(const GString& text, const GFFont& font, GPtrTable<GOText>& texts) {
  // A step that failed after OnNormalized may have left a text here, which this call must not
  // append as its own.
  made_.reset();
  if (!GOTryFontStep([&] { NormalizeString(text, font, true); }) || !made_) return false;
  texts.Append(std::move(made_));
  return true;
}

bool GOVTextCreator::OnNormalized(const GBuffer& codes, const GSharedObject<const GFEncoding>& encoding,
                                  bool isChanged) {
  made_ = std::make_unique<GOText>(codes.View(), GetFontResource(encoding, isChanged));
  return true;
}

GSharedObject<GOFontResource> GOVTextCreator::GetFontResource(const GSharedObject<const GFEncoding>& encoding,
                                                              bool isChanged) {
  if (const GSharedObject<GOFontResource>* known = fonts_.Find(encoding)) {
    // The font resource holds a clone, so a changed encoding has to be handed over again before
    // the new text uses it.
    if (isChanged) (*known)->SetEncoding(encoding->Clone(), true);
    return *known;
  }
  std::string name;
  encoding->GetFont().GetPostScriptName(name);
  const GSharedObject<GOFontResource> font = GOObjectFactory::GetInstance()->CreateFontResourceForEncoding(
      GString::FromUTF8(name), *encoding, document_.GetGADocRef(), GOEmbeddingMode::kEmbedded);
  // Thrown before made_ is assigned, so CreateText has no text without a font to append.
  if (!font) throw GOException(GException::kGeneral);
  return fonts_.Put(encoding, font);
}

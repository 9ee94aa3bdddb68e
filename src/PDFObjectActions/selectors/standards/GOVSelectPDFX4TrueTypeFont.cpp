/*
 * Judges whether the encoding of a TrueType font breaks the rules of the chosen standard; true
 * means that it does. Nonsymbolic fonts are judged by their Encoding entry, symbolic ones by the
 * absence of that entry and by the cmap table of the embedded program. kPDFA2 is treated more
 * leniently in both cases.
 */
#include "PDFObjectActions/selectors/standards/GOVSelectPDFX4TrueTypeFont.h"

#include "FontLayer/fonts/GFFont.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVSelectPDFX4TrueTypeFont::GOVSelectPDFX4TrueTypeFont(GOPDFXSupport::StandardCode standard)
    : GOVClass({.id = 4378, .name = kName}), standard_(standard) {
  Ready();
}

bool GOVSelectPDFX4TrueTypeFont::Judge(const GOFontResource& font) const {
  constexpr std::int32_t kMicrosoftPlatform = 3, kSymbolEncoding = 0;
  if (standard_ < GOPDFXSupport::kPDFX4 || font.GetFontKind() != GOFontResource::kTrueType) return false;
  const bool isLenient = standard_ == GOPDFXSupport::kPDFA2;
  const GAObject encoding = font.GetDictionary().Get("Encoding"_name);
  if (!font.HasFlags(GOFontResource::kSymbolic)) {
    // Encoding may be a name or a dictionary; in a dictionary the name stands under BaseEncoding.
    const GAObject base = encoding.Is(kGADict) ? GOGetFontEntry(encoding, "BaseEncoding"_name) : encoding;
    if (!GAIsName(base, "MacRomanEncoding"_name) && !GAIsName(base, "WinAnsiEncoding"_name)) return true;
    return !isLenient && GOGetFontEntry(encoding, "Differences"_name).Is(kGAArray);
  }
  if (!encoding.IsNull()) return true;
  GFFont program;
  // A program that is absent or can't be read as TrueType gives no evidence, so the font isn't
  // selected.
  if (!font.IsEmbedded() || !font.GetFont(program) || !GFFontTrueType::CanHold(program)) return false;
  const GFFontTrueType trueType(program);
  // A single subtable leaves no choice and passes. Two, one of them (3, 0), pass for kPDFA2 but
  // not for kPDFX4.
  return trueType.GetCmapSubtableCount() != 1 &&
         !(isLenient && trueType.HasCmapSubtable(kMicrosoftPlatform, kSymbolEncoding));
}

const GOVRegistration<GOVSelectPDFX4TrueTypeFont> kRegisterSelectPDFX4TrueTypeFont;

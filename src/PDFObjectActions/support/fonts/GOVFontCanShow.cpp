/*
 * Converts a text to the bytes of a font's encoding, cuts these into codes and looks up their
 * glyphs; the first step that fails decides the answer.
 */
#include "PDFObjectActions/support/fonts/GOVFontCanShow.h"

#include "PDFObjectLayer/fonts/GOFontResource.h"

GOVShowing GOVFontCanShow(const GOFontResource& font, const GString& text, GBuffer* codes) {
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  GBuffer bytes;
  GTable<GCharCode> split;
  const bool isEncoded = text.IsEmpty() || (text.ConvertTo(bytes, encoding.Get()) == GEncoding::kComplete &&
                                            encoding->SplitCodes(bytes, split));
  // Set before the verdict, so the caller's buffer is overwritten on failure too.
  if (codes) *codes = bytes;
  if (!isEncoded) return GOVShowing::kNotEncoded;
  for (const GCharCode& code : split) {
    if (encoding->CheckGlyph(code) == GFEncoding::kGlyphMissing) return GOVShowing::kGlyphMissing;
  }
  return GOVShowing::kShown;
}

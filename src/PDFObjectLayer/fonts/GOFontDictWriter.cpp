/*
 * Builds new font dictionaries from a font program or from an encoding that holds one.
 * GOCreateFontDict sets up a simple or composite encoding for the requested text, and
 * GOCreateFontDictForEncoding then picks the writer by the class of that encoding. The simple
 * writer fills one dictionary; the composite one makes a CIDFont first and wraps it in a Type 0
 * font. The caller decides between the two, normally by asking GONeedsCompositeFont beforehand.
 * Standard fonts take a path of their own, without descriptor or widths.
 */
#include "PDFObjectLayer/fonts/GOFontDictWriter.h"

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "FontLayer/encodings/GFCompositeSetup.h"
#include "FontLayer/encodings/GFSimpleSetup.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "pdf-core/objects/GADoc.h"

namespace {

bool CanEncodeWholeText(const GString& text, const GEncoding& encoding) {
  GBuffer codes;
  // The empty text passes with any encoding, so a request without text is never turned down here.
  return text.IsEmpty() || text.ConvertTo(codes, &encoding) == GEncoding::kComplete;
}

GADict CreateNamedFontDict(const GInternedName& subtype, const GString& name, const GADoc& doc) {
  const GADict font(doc, kGAIndirect);
  font.Put("Type"_name, GAName(doc, "Font"_name));
  font.Put("Subtype"_name, GAName(doc, subtype));
  font.Put("BaseFont"_name, GAName(doc, GOEncodeFontName(name)));
  return font;
}

GADict GOCreateCIDFontDict(const GString& name, const GFEncodingComposite& encoding, GOEmbeddingMode mode,
                           const GADoc& doc) {
  // The choice between the two CIDFont types rests on the program alone: TrueType outlines make
  // type 2, all others type 0.
  const bool isTrueType = GFFontTrueType::CanHold(encoding.GetFont());
  const GADict font = CreateNamedFontDict(isTrueType ? "CIDFontType2"_name : "CIDFontType0"_name, name, doc);
  GOWriteCIDSystemInfo(font, encoding);
  GOWriteCIDWidths(font, encoding);
  GOSetFontEntry(font, "CIDToGIDMap"_name, GOCreateCIDToGIDMap(doc, encoding));
  const GADict descriptor(doc, kGAIndirect);
  GOFillCIDFontDescriptor(name, descriptor, encoding, mode);
  font.Put("FontDescriptor"_name, descriptor);
  return font;
}

}  // namespace

// Vertical writing always needs a Type 0 font. TrueType needs one when embedded, or when neither
// WinAnsi nor MacRoman holds the whole text by itself; a text that needs some characters from each
// is composite. A CFF font needs one if it has a character collection, or when it is embedded with
// 256 glyphs or more, so 255 still make a simple font. Other formats stay simple.
bool GONeedsCompositeFont(const GFFont& font, bool embedding, const GString& text, std::int32_t writingMode) {
  if (writingMode != 0) return true;
  if (GFFontTrueType::CanHold(font)) {
    return embedding || !(CanEncodeWholeText(text, *GWinAnsiEncoding::GetInstance()) ||
                          CanEncodeWholeText(text, *GMacRomanEncoding::GetInstance()));
  }
  return GFFontCFF::CanHold(font) &&
         (GFFontCFF(font).GetCharacterCollection() || (embedding && font.GetGlyphCount() >= 256));
}

GOFontResourceKind GOGetCreatedFontKind(const GFFont& font, bool embedding, const GString& text,
                                        std::int32_t writingMode) {
  const bool composite = GONeedsCompositeFont(font, embedding, text, writingMode);
  if (GFFontTrueType::CanHold(font))
    return composite ? GOFontResourceKind::kCIDFontType2 : GOFontResourceKind::kTrueType;
  return composite ? GOFontResourceKind::kCIDFontType0 : GOFontResourceKind::kType1;
}

GADict GOCreateFontDict(const GFFont& font, const GADoc& doc, bool composite, const GOFontRequest& request,
                        const GString& name) {
  // Mode 0 goes with both kinds of font, mode 1 only with a composite one, and any other mode
  // yields the empty handle.
  if (font.IsEmpty() || (request.writingMode != 0 && !(composite && request.writingMode == 1))) return {};
  const bool embedding = request.mode != GOEmbeddingMode::kNotEmbedded;
  GSharedObject<GFEncoding> encoding;  // a text may take a handle on it
  if (composite) {
    const auto made = GMakeShared<GFEncodingComposite>();
    GFConfigureCompositeEncodingForFontWithDefaults(GOGetFontModuleState()->Top(), font, embedding, request.text,
                                                    request.writingMode, *made);
    encoding = made;
  } else {
    const auto made = GMakeShared<GFEncodingSimple>();
    GFBuildSimpleEncodingForFont(font, embedding, request.text, *made);
    encoding = made;
  }
  // Can be asked only now, when the encoding has been set up for the text. It comes before any
  // dictionary is made, so a refusal leaves nothing behind in the document.
  if (request.isStrict && !CanEncodeWholeText(request.text, *encoding)) return {};
  return GOCreateFontDictForEncoding(*encoding, doc, request.mode, name);
}

GADict GOCreateFontDictForEncoding(const GFEncoding& encoding, const GADoc& doc, GOEmbeddingMode mode,
                                   const GString& name) {
  std::string ownName;
  encoding.GetFont().GetPostScriptName(ownName);
  const GString chosen = name.IsEmpty() ? GODecodeFontName(GBuffer::FromStdString(ownName)) : name;
  // The class of the encoding decides, not a flag; an encoding of neither class gives the empty
  // handle.
  if (const auto* simple = dynamic_cast<const GFEncodingSimple*>(&encoding))
    return GOCreateSimpleFontDict(chosen, *simple, mode, doc);
  const auto* composite = dynamic_cast<const GFEncodingComposite*>(&encoding);
  return composite ? GOCreateType0FontDict(chosen, *composite, mode, doc) : GADict();
}

GADict GOCreateSimpleFontDict(const GString& name, const GFEncodingSimple& encoding, GOEmbeddingMode mode,
                              const GADoc& doc) {
  const GFFont& program = encoding.GetFont();
  const GADict font = CreateNamedFontDict(GFFontTrueType::CanHold(program) ? "TrueType"_name : "Type1"_name, name, doc);
  const GADict descriptor(doc, kGAIndirect);
  GOFillFontDescriptor(name, descriptor, program, mode, GOIsSymbolicEncoding(encoding));
  font.Put("FontDescriptor"_name, descriptor);
  GOWriteSimpleWidths(font, encoding);
  GOWriteSimpleEncoding(font, encoding);
  return font;
}

GADict GOCreateType0FontDict(const GString& name, const GFEncodingComposite& encoding, GOEmbeddingMode mode,
                             const GADoc& doc) {
  const GAArray descendants(doc);
  // The CIDFont carries the descriptor, widths and program; the Type 0 font around it has only the
  // name, the encoding and this array of one.
  descendants.Append(GOCreateCIDFontDict(name, encoding, mode, doc));
  const GADict font = CreateNamedFontDict("Type0"_name, name, doc);
  font.Put("DescendantFonts"_name, descendants);
  GOWriteCompositeEncoding(font, encoding, mode != GOEmbeddingMode::kNotEmbedded);
  return font;
}

GADict GOCreateStandardFontDict(const GString& name, const GEncoding* encoding, const GADoc& doc) {
  if (!GOIsStandardFontName(name)) return {};
  const GADict font = CreateNamedFontDict("Type1"_name, name, doc);
  // Without an encoding the entry is left out, and a reader then uses the font's built-in one.
  if (encoding) font.Put("Encoding"_name, GAName(doc, encoding->GetName()));
  return font;
}

#pragma once

#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "pdf-core/objects/GAContainers.h"

class GFEncoding;
class GFEncodingComposite;
class GFEncodingSimple;
class GFFont;

// New font dictionaries for font programs, complete with descriptor, widths and encoding. Nothing in the document
// refers to them yet. The handle is empty when none can be made; the empty name is the font's PostScript name. The
// object factory makes resources of them.

// Whether the font can show the text only as a Type 0 font, and the kind of font that it becomes.
bool GONeedsCompositeFont(const GFFont& font, bool embedding, const GString& text, std::int32_t writingMode);
GOFontResourceKind GOGetCreatedFontKind(const GFFont& font, bool embedding, const GString& text,
                                        std::int32_t writingMode);

// With an encoding that is chosen for the request's text; its allowed kinds don't count here.
GADict GOCreateFontDict(const GFFont& font, const GADoc& doc, bool composite, const GOFontRequest& request,
                        const GString& name);
// For a simple or composite encoding and its font; 700021 when it has none.
GADict GOCreateFontDictForEncoding(const GFEncoding& encoding, const GADoc& doc, GOEmbeddingMode mode,
                                   const GString& name);
GADict GOCreateSimpleFontDict(const GString& name, const GFEncodingSimple& encoding, GOEmbeddingMode mode,
                              const GADoc& doc);
GADict GOCreateType0FontDict(const GString& name, const GFEncodingComposite& encoding, GOEmbeddingMode mode,
                             const GADoc& doc);
// Nothing but the name of one of the 14 standard fonts, and that of the encoding where one is given.
GADict GOCreateStandardFontDict(const GString& name, const GEncoding* encoding, const GADoc& doc);

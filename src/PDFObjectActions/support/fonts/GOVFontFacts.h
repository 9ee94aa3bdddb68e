#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

class GOTextBase;
class GOVOldEntry;

// What the selectors, checks and fixes of fonts ask alike.

// Where they find texts: in every content, and as clips.
constexpr GOObjectTypeSet kGOVAllTexts = GOVKinds::kAllContents | GOVKinds::kClipText;

// For reports: without subset tags, and empty for a font that has none.
inline GString GOVGetFontName(const GOFontResource& font) { return font.FindFontName(); }
// The one that its program goes by: the name of a composite font may end in that of its CMap.
inline GString GOVGetProgramName(const GOFontResource& font) {
  return font.GetFontKind() == GOFontResource::kType0 ? font.GetDisplayName() : GOVGetFontName(font);
}
// That which an entry of an old report is about.
GString GOVGetOldFontName(const GOVOldEntry& entry);

// The kind of a font; of a composite one that of its descendant: kType1, kTrueType or kNoKind.
GOFontResource::FontKind GOVGetBaseFontKind(const GOFontResource& font);
// "Type 1", "Composite"; no message for kNoKind.
GText GOVGetFontKindName(GOFontResource::FontKind kind);

// A composite font whose CMap was not found: its strings can't be cut into codes.
bool GOVHasLostCMap(const GOFontResource& font);
inline const GText kGOVCMapNotFound{4310090, "CMap not found"};

// A simple font whose codes mean something only with the very program that is embedded.
bool GOVIsEncodedByProgram(const GOFontResource& font);

// Whether the dictionary and the program give a code widths that are too far apart; false for a code without a glyph.
bool GOVHasWrongWidth(const GOFontResource& font, const GCharCode& code);

// Whether a Type 1 or a composite font lists a glyph that its program does not have.
bool GOVListsMissingGlyph(const GOFontResource& font);

// Whether the program that stands for the text's font lacks a character that the text shows; or another program, which
// the encoding has in its place.
bool GOVLacksCharacters(const GOTextBase& text);
bool GOVLacksCharacters(const GOTextBase& text, const GFEncoding& encoding);
inline const GText kGOVFontLacksCharacters{4310098, "the installed font lacks characters of the text"};

// A font that can be changed without harm to the original: it has its own dictionary, descendant and descriptor, and
// shares the streams.
GSharedObject<GOFontResource> GOVCopyFont(const GOFontResource& font);
// One that can hold the program, as far as its codes allow.
GSharedObject<GOFontResource> GOVCopyFontFor(const GOFontResource& font, const GFFont& program);

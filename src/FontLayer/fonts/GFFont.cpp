/*
 * Answers questions about a font by passing them from a handle to the GFFontImp that it shares
 * with other handles. The handles add no data of their own: GetFontImp yields the implementation,
 * which supplies the glyph finder, the SFNT tables, the FreeType face and the style. For family
 * names, notices and permissions the SFNT tables are asked before FreeType's own records. The
 * constructors check the kind of font, and the static cast in GetFontImp rests on that check.
 */
#include "FontLayer/fonts/GFFont.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "FontLayer/GFException.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/fonts/GFFontNames.h"
#include "FontLayer/fonts/GFGlyphFinder.h"

#include FT_TYPE1_TABLES_H

namespace {

// Reads the stream to its end, because GFFontImp keeps the whole program as one shared buffer.
// Open reports unusable data with an empty result, which becomes an exception here, so a font
// handle is never made from it.
GSharedObject<GFParsedStreamImp> ParseFont(GInStream& data, std::int32_t marks) {
  GBuffer bytes;
  GInStreamReadAll(data, bytes);
  GSharedObject<GFFontImp> font = GFFontImp::Open(std::make_shared<const GBuffer>(std::move(bytes)));
  if (!font) throw GFException(GFErrorCode::kFontFormat);
  // The marks sit on the implementation, so handles that share the font report the same ones.
  font->SetMarks(marks);
  return font;
}

// What fonts without an OS/2 table state about themselves, converted as their makers wrote it.
bool GetFontInfo(FT_Face face, PS_FontInfoRec& info) {
  // Zeroed so that a text which FreeType leaves unset reads as null; ToUTF8 turns that into an
  // empty string.
  std::memset(&info, 0, sizeof info);
  return FT_Get_PS_Font_Info(face, &info) == 0;
}

// Keeps the order in which names first turn up, which is what leaves the PostScript name in front
// in GetFontNames. Empty names and repeats are dropped.
void AddName(std::vector<std::string>& names, const std::string& name) {
  if (!name.empty() && std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
}

// Dashes and brackets, and the first of the characters that these have in a row for vertical text.
constexpr std::pair<std::u16string_view, std::uint16_t> kVerticalCharacters[] = {
    {u"\u3016\u3017\u2026", 0xFE17},
    {u"\u2025\u2014\u2013\uFF3F", 0xFE30},
    {u"\u2015", 0xFE31},
    {u"\uFF08\uFF09\uFF5B\uFF5D\u3014\u3015\u3010\u3011\u300A\u300B\u3008\u3009\u300C\u300D\u300E\u300F", 0xFE35},
    {u"\uFF3B\uFF3D", 0xFE47}};

// 0 for others.
std::uint16_t GetVerticalCharacter(std::uint32_t character) {
  for (const auto& [characters, first] : kVerticalCharacters) {
    // Without the range test the cast would cut U+12014 down to U+2014 and take it for a dash.
    const std::size_t place =
        character > UINT16_MAX ? characters.npos : characters.find(static_cast<char16_t>(character));
    // The place in the row is the distance from its first vertical character: U+2014 is at place 1
    // of the row that starts at 0xFE30, so its form is 0xFE31.
    if (place != characters.npos) return static_cast<std::uint16_t>(first + place);
  }
  return 0;
}

// The way back through the same rows. 0xFE31 fits both the row from 0xFE30 and the one of U+2015;
// the earlier row wins, so it gives U+2014.
std::uint16_t GetHorizontalCharacter(std::uint32_t character) {
  for (const auto& [characters, first] : kVerticalCharacters) {
    // The first comparison keeps the unsigned difference from wrapping around for characters below
    // the row.
    if (character >= first && character - first < characters.size()) return characters[character - first];
  }
  return 0;
}

// Many fonts have the forms of dashes, and some those of brackets, as characters alone. -1 for none.
std::int32_t FindOtherForm(const GFFont& font, std::int32_t gid, std::uint16_t (*getForm)(std::uint32_t)) {
  // Goes from glyph to character, from that to its other form, and back to a glyph. Each step can
  // fail: no character for the glyph, no row for the character, or no glyph for the form; all of
  // these end in -1.
  GCharCode character;
  std::int32_t form;
  const std::uint16_t other = font.GetUnicodeForGlyph(gid, 0, character) ? getForm(character.ToNumber()) : 0;
  return other != 0 && font.GetGlyphIndexForUnicode(GCharCode(other), 0, form) ? form : -1;
}

std::string ToUTF8(const char* text) {
  return text ? GString(GBuffer(text), GWinAnsiEncoding::GetInstance()).ToUTF8() : std::string();
}

// Type 1 programs have texts as PostScript writes them: "\\050c\\051" is "(c)".
std::string ReadPostScriptText(std::string_view text) {
  std::string read;
  for (std::size_t at = 0; at < text.size(); ++at) {
    // A backslash at the very end has nothing to escape and is kept as it is.
    if (text[at] != '\\' || at + 1 == text.size()) {
      read += text[at];
      continue;
    }
    // An escape has at most three octal digits. When only digits follow, find_first_not_of gives
    // npos, and the other two limits take over.
    const std::size_t begin = at + 1,
                      end = std::min({text.find_first_not_of("01234567", begin), begin + 3, text.size()});
    int code = 0;
    if (end > begin) std::from_chars(text.data() + begin, text.data() + end, code, 8);
    // With no octal digit, the character after the backslash stands for itself, so an escaped
    // bracket becomes a plain one.
    read += end > begin ? static_cast<char>(code) : text[begin];
    // Stops on the last character used, as the loop then adds one. For "\\050c" begin is 1 and end
    // is 4, so the loop goes on at 4 with the "c". Without digits end equals begin, and begin + 1
    // makes sure that the escaped character is passed over.
    at = std::max(end, begin + 1) - 1;
  }
  return read;
}

}  // namespace

GFFont::GFFont(GInStream& data, std::int32_t marks) : GFParsedStream(ParseFont(data, marks)) {}

GFFont::GFFont(const GFParsedStream& other) : GFFont(other, "Font"_name, GFErrorCode::kFontFormat) {}

// The base class takes over the implementation first, since CheckKind has to look at it.
GFFont::GFFont(const GFParsedStream& other, const GInternedName& tag, std::int32_t error) : GFParsedStream(other) {
  CheckKind(tag, error);
}

// Lets a caller test a handle before converting it, without an exception. An empty handle passes.
bool GFFont::CanHold(const GFParsedStream& other) { return other.IsEmpty() || other.IsKindOf("Font"_name); }

// The cast holds because the constructors let in only what answers to "Font", as
// GFFontImp::IsKindOf does.
GFFontImp& GFFont::GetFontImp() const { return static_cast<GFFontImp&>(GetCheckedImp()); }

std::int32_t GFFont::GetGlyphCount() const { return GetFontImp().GetGlyphCount(); }

GFGlyphRef GFFont::GetGlyph(std::int32_t gid) const {
  GFFontImp& font = GetFontImp();
  // The record belongs to the implementation, so the reference is given that along with it.
  return GFGlyphRef(GetImp(), font.GetGlyph(gid));
}

void GFFont::CheckGlyphTime() const { GetFontImp().CheckGlyphTime(); }

bool GFFont::HasGlyphName(const GBuffer& name) const {
  std::int32_t gid;
  // Mode 2 tries both ways of finding a glyph in TrueType programs; only the success counts, and
  // the index is dropped.
  return GetGlyphIDByName(name, 2, gid);
}

bool GFFont::GetGlyphIDByName(const GBuffer& name, std::int32_t mode, std::int32_t& gid) const {
  return GetFontImp().GetFinder().FindByName(name, mode, gid);
}

bool GFFont::GetGlyphNameForGID(std::int32_t gid, std::int32_t mode, GBuffer& name) const {
  return GetFontImp().GetFinder().GetName(gid, mode, name);
}

bool GFFont::GetUnicodeForGlyph(std::int32_t gid, std::int32_t mode, GCharCode& utf16) const {
  return GetFontImp().GetFinder().GetUnicode(gid, mode, utf16);
}

bool GFFont::GetGlyphIndexForUnicode(const GCharCode& code, std::int32_t mode, std::int32_t& gid) const {
  return GetFontImp().GetFinder().FindByUnicode(code, mode, gid);
}

bool GFFont::GetBuiltInEncodingGlyphs(std::int32_t (&gids)[256]) const {
  return GetFontImp().GetFinder().GetBuiltInEncoding(gids);
}

std::int32_t GFFont::GetCMapKind() const { return GetFontImp().GetFinder().GetCMapKind(); }

// The table numbers glyphs by their places, as FreeType does.
std::int32_t GFFont::GetVerticalGlyph(std::int32_t gid) const {
  GFFontImp& font = GetFontImp();
  // Outside this class the glyphs of CID-keyed OpenType fonts are numbered by CID, but the
  // substitution table knows only places in the face. The number is converted on the way in and
  // back on the way out.
  const auto place = static_cast<std::int32_t>(font.GetFaceIndex(gid));
  const std::int32_t form = font.GetVerticalForms().GetVerticalGlyph(place);
  // The table gives back the same place when it has no substitute. Only then are the characters
  // tried, so the font's own substitution goes first.
  if (form != place) return font.GetGlyphIndex(static_cast<unsigned>(form));
  const std::int32_t own = FindOtherForm(*this, gid, GetVerticalCharacter);
  return own < 0 ? gid : own;
}

std::int32_t GFFont::GetHorizontalGlyph(std::int32_t gid) const {
  GFFontImp& font = GetFontImp();
  const std::int32_t source =
      font.GetVerticalForms().GetHorizontalGlyph(static_cast<std::int32_t>(font.GetFaceIndex(gid)));
  // Here a negative answer means that the table has no source, and the characters decide, down to
  // the final -1.
  return source < 0 ? FindOtherForm(*this, gid, GetHorizontalCharacter)
                    : font.GetGlyphIndex(static_cast<unsigned>(source));
}

void GFFont::GetPostScriptName(std::string& name) const {
  const char* text = FT_Get_Postscript_Name(GetFontImp().GetFace());
  name = text ? text : "";
}

bool GFFont::GetFamilyName(std::string& name) const {
  const GFFontImp& font = GetFontImp();
  // Name 16 is the typographic family and name 1 the older one, which may have part of the style
  // in it, so 16 goes first. Programs without these names fall back on what FreeType read.
  if (font.GetSFNT().GetName(16, name) || font.GetSFNT().GetName(1, name)) return true;
  const char* family = font.GetFace()->family_name;
  if (family && *family) name = ToUTF8(family);
  return family && *family;
}

void GFFont::GetFontNames(std::vector<std::string>& names) const {
  const GFFontImp& font = GetFontImp();
  names.clear();
  std::string name, style;
  GetPostScriptName(name);
  AddName(names, name);
  std::vector<std::string> texts;
  font.GetSFNT().GetNames(4, texts);
  font.GetSFNT().GetNames(6, texts);
  for (const std::string& text : texts) AddName(names, text);
  PS_FontInfoRec info;
  // The PostScript record is only asked when the name table gave neither full names nor PostScript
  // names.
  if (texts.empty() && GetFontInfo(font.GetFace(), info)) AddName(names, ToUTF8(info.full_name));

  // Without a family no further name can be put together; those found so far stay.
  if (!GetFamilyName(name)) return;
  // Names 17 and 2 are the styles that go with the families 16 and 1.
  if (!font.GetSFNT().GetName(17, style) && !font.GetSFNT().GetName(2, style)) {
    style = ToUTF8(font.GetFace()->style_name);
  }
  // A regular font is also known by its family alone: "Foo" with "Regular" adds "Foo" and "Foo
  // Regular", while "Bold" adds just "Foo Bold".
  if (style == "Regular" || style == "Normal") AddName(names, name);
  if (!style.empty()) AddName(names, name + " " + style);
}

bool GFFont::GetNotice(std::string& text) const {
  const GFFontImp& font = GetFontImp();
  if (font.GetSFNT().GetName(0, text)) return true;
  PS_FontInfoRec info;
  if (!GetFontInfo(font.GetFace(), info) || !info.notice || !*info.notice) return false;
  text = ToUTF8(ReadPostScriptText(info.notice).c_str());
  return true;
}

bool GFFont::GetCopyrightNotice(std::string& text) const { return GetNotice(text); }

bool GFFont::GetManufacturer(std::string& text) const { return GetFontImp().GetSFNT().GetName(8, text); }

bool GFFont::GetDesigner(std::string& text) const { return GetFontImp().GetSFNT().GetName(9, text); }

bool GFFont::GetVendorName(std::string& text) const {
  // The four bytes at offset 58 are the vendor's tag. The text is left alone when no name is known
  // for it.
  const char* name = GFGetVendorName(GetFontImp().GetSFNT().GetTable("OS/2").Slice(58, 4));
  if (name) text = name;
  return name != nullptr;
}

// FreeType states the box in font units. With 2048 units to the em the scale is 1000 / 2048, so an
// edge at 1024 comes out as 500.
void GFFont::GetFontBBox(double (&box)[4]) const {
  const FT_BBox& bounds = GetFontImp().GetFace()->bbox;
  const double scale = GetFontImp().GetScale();
  box[0] = bounds.xMin * scale;
  box[1] = bounds.yMin * scale;
  box[2] = bounds.xMax * scale;
  box[3] = bounds.yMax * scale;
}

double GFFont::GetItalicAngle() const { return GetFontImp().GetStyle().italicAngle; }

double GFFont::GetAscent() const { return GetFontImp().GetFace()->ascender * GetFontImp().GetScale(); }

double GFFont::GetDescent() const { return GetFontImp().GetFace()->descender * GetFontImp().GetScale(); }

double GFFont::GetStemV() const { return GetFontImp().GetStyle().stemV; }

double GFFont::GetStemH() const { return GetFontImp().GetStyle().stemH; }

double GFFont::GetMaxWidth() const { return GetFontImp().GetFace()->max_advance_width * GetFontImp().GetScale(); }

double GFFont::GetLeading() const {
  // The line gap is at offset 8 of this table.
  return GetFontImp().GetSFNT().GetTable("hhea").GetInt16(8) * GetFontImp().GetScale();
}

bool GFFont::IsFixedPitch() const { return FT_IS_FIXED_WIDTH(GetFontImp().GetFace()); }

bool GFFont::IsSerif() const {
  const GFTableReader table = GetFontImp().GetSFNT().GetTable("OS/2");
  const std::uint32_t family = table.GetByte(30), panoseFamily = table.GetByte(32), panoseSerif = table.GetByte(33);
  // A family class, when given, settles the matter: classes 1 to 5 and 7 have serifs, and class 8
  // gives false whatever PANOSE says. PANOSE is only consulted for class 0, and its serif styles 2
  // to 10 count for Latin text alone.
  if (family != 0) return (family >= 1 && family <= 5) || family == 7;
  return panoseFamily == 2 && panoseSerif >= 2 && panoseSerif <= 10;
}

bool GFFont::IsScript() const {
  const GFTableReader table = GetFontImp().GetSFNT().GetTable("OS/2");
  // Unlike in IsSerif, either statement is enough: class 10 or the PANOSE family for handwriting.
  return table.GetByte(30) == 10 || table.GetByte(32) == 3;
}

bool GFFont::IsItalic() const {
  // Either sign will do, as a slanted program may state an angle without carrying the style flag.
  return (GetFontImp().GetFace()->style_flags & FT_STYLE_FLAG_ITALIC) != 0 || GetItalicAngle() != 0;
}

bool GFFont::IsSmallCap() const {  // no kind of program says so but in its name
  std::string name;
  GetPostScriptName(name);
  return GFNormalizeFontNameUTF8(name).find("smallcap") != name.npos;
}

bool GFFont::IsForceBold() const { return GetFontImp().GetStyle().forceBold; }

std::unique_ptr<GInStream> GFFont::GetFontProgram(GInternedName& kind) const {
  kind = GetFontImp().GetTypeTag();
  return GetFontImp().GetProgram();
}

bool GFFont::GetEmbeddingFlags(std::uint16_t& flags) const {
  const GFFontImp& font = GetFontImp();
  if (font.GetSFNT().HasTable("OS/2")) {
    // The table's bits are passed on even when they are 0, which is a statement too.
    flags = static_cast<std::uint16_t>(font.GetSFNT().GetTable("OS/2").GetUInt16(8));
    return true;
  }
  if (font.GetSFNT().IsValid()) return false;
  flags = FT_Get_FSType_Flags(font.GetFace());
  // For programs without SFNT tables, 0 counts as no statement.
  return flags != 0;
}

bool GFFont::IsEmbeddingAllowed(std::int32_t use) const {
  constexpr std::uint32_t kRestricted = 2, kPreview = 4, kEditable = 8, kNoSubset = 0x100, kBitmapOnly = 0x200;
  std::uint16_t raw;
  // Only an OS/2 table can refuse. Bits that GetEmbeddingFlags finds in other programs have no say
  // here.
  if (!GetFontImp().GetSFNT().HasTable("OS/2") || !GetEmbeddingFlags(raw)) return true;
  std::uint32_t flags = raw;
  if (flags != kRestricted) flags &= ~kRestricted;  // the most permissive bit counts
  if (flags & kEditable) flags &= ~(kRestricted | kPreview);
  // The bits that rule out the wanted use are gathered and compared with those left. With 0x108,
  // viewing (1) is refused by 0x202 and so allowed, but a subset for viewing (3) is also refused
  // by 0x100 and fails.
  std::uint32_t refused = 0;
  if (use >= 1 && use <= 4) refused = kRestricted | kBitmapOnly;
  if (use == 2 || use == 4) refused |= kPreview;
  if (use == 3 || use == 4) refused |= kNoSubset;
  return (flags & refused) == 0;
}

bool GFFont::HasOriginMark() const { return (GetFontImp().GetMarks() & kOwnOrigin) != 0; }

bool GFFont::IsPurchased() const { return (GetFontImp().GetMarks() & kPurchased) != 0; }

bool GFFont::IsDownloadPending() const { return (GetFontImp().GetMarks() & kDownloadPending) != 0; }

GFFontCFF::GFFontCFF(const GFParsedStream& other) : GFFont(other, "FontCFF"_name, GFErrorCode::kNotCFF) {}

GFFontCFF::GFFontCFF(GInStream& data) {
  GFParsedStream parsed(data);
  // Another kind of font leaves the handle empty instead of raising an exception, as the
  // conversion is not tried.
  if (CanHold(parsed)) *this = GFFontCFF(parsed);
}

bool GFFontCFF::CanHold(const GFParsedStream& other) { return other.IsEmpty() || other.IsKindOf("FontCFF"_name); }

bool GFFontCFF::GetCharacterCollection() const {
  std::string registry, ordering;
  std::int32_t supplement;
  // The texts are thrown away; the question is only whether the program has a collection at all.
  return GetCIDSystemInfo(registry, ordering, supplement);
}

bool GFFontCFF::GetCIDSystemInfo(std::string& registry, std::string& ordering, std::int32_t& supplement) const {
  return GetFontImp().GetCollection(registry, ordering, supplement);
}

// The base class checks first, so a TrueType font raises kNotCFF, and only a bare CFF program gets
// as far as kNotOpenTypeCFF.
GFFontOTFCFF::GFFontOTFCFF(const GFParsedStream& other) : GFFontCFF(other) {
  CheckKind("FontOTFCFF"_name, GFErrorCode::kNotOpenTypeCFF);
}

bool GFFontOTFCFF::CanHold(const GFParsedStream& other) { return other.IsEmpty() || other.IsKindOf("FontOTFCFF"_name); }

std::unique_ptr<GInStream> GFFontOTFCFF::GetCFFStream() const {
  if (!GetFontImp().GetSFNT().IsValid()) throw GFException(GFErrorCode::kNotOpenType);
  return std::make_unique<GMemoryInStream>(GBuffer(GetFontImp().GetCFF()));
}

GFFontTrueType::GFFontTrueType(const GFParsedStream& other)
    : GFFont(other, "FontTrueType"_name, GFErrorCode::kNotTrueType) {}

bool GFFontTrueType::CanHold(const GFParsedStream& other) {
  return other.IsEmpty() || other.IsKindOf("FontTrueType"_name);
}

// Counts only the substitution table. GetVerticalGlyph may still find forms by character when this
// is false.
bool GFFontTrueType::HasVerticalGlyphs() const { return !GetFontImp().GetVerticalForms().IsEmpty(); }

std::int32_t GFFontTrueType::GetCmapSubtableCount() const {
  const GFTableReader table = GetFontImp().GetSFNT().GetTable("cmap");
  // This is the number that the table claims, which may be more than it has room for.
  return table.GetLength() < 4 || table.GetUInt16(0) != 0 ? 0 : static_cast<std::int32_t>(table.GetUInt16(2));
}

bool GFFontTrueType::HasCmapSubtable(std::int32_t platform, std::int32_t encoding) const {
  const GFTableReader table = GetFontImp().GetSFNT().GetTable("cmap");
  for (std::int32_t i = 0; i < GetCmapSubtableCount(); ++i) {
    const std::size_t entry = 4 + 8 * static_cast<std::size_t>(i);
    // Records of 8 bytes follow a header of 4, so record 2 starts at 20. A count that is too high
    // ends the search here.
    if (entry + 8 > table.GetLength()) break;
    if (table.GetInt16(entry) == platform && table.GetInt16(entry + 2) == encoding) return true;
  }
  return false;
}

// Multiple master and CID-keyed Type 1 programs pass as well, since IsKindOf counts them as
// "FontType1".
GFFontType1::GFFontType1(const GFParsedStream& other) : GFFont(other, "FontType1"_name, GFErrorCode::kNotType1) {}

bool GFFontType1::CanHold(const GFParsedStream& other) { return other.IsEmpty() || other.IsKindOf("FontType1"_name); }

bool GFFontType1::GetCharacterCollection() const {
  std::string registry, ordering;
  std::int32_t supplement;
  return GetCIDSystemInfo(registry, ordering, supplement);
}

bool GFFontType1::GetCIDSystemInfo(std::string& registry, std::string& ordering, std::int32_t& supplement) const {
  return GetFontImp().GetCollection(registry, ordering, supplement);
}

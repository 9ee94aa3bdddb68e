/*
 * Finds glyphs for characters, names and codes, and characters and names for glyphs, from the
 * charmaps and glyph names of one face. The constructor picks the maps: one for Unicode, and
 * beside it a symbol and a Mac map in TrueType programs or an Adobe map in others. Lookups lead to
 * FreeType's index, 0 for none, which GFFontImp turns into the PDF number, -1 for none. Tables for
 * the way back are made when first needed and kept. The face has one selected charmap, which
 * lookups change, so a walk through one map can't be mixed with lookups in another.
 */
#include "FontLayer/fonts/GFGlyphFinder.h"

#include <algorithm>
#include <charconv>
#include <cstdio>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/fonts/GFFontNames.h"

#include FT_TRUETYPE_IDS_H

namespace {

// Symbol maps commonly keep their bytes in this part of the private use area: byte 0x41 at 0xF041.
constexpr std::uint32_t kSymbolArea = 0xF000;
constexpr std::uint32_t kEuro = 0x20AC;
constexpr int kEuroInMacRoman = 219;

// 0 for a code that is no character.
std::uint32_t ToCharacter(const GCharCode& utf16) {
  const std::uint32_t value = utf16.ToNumber();
  // Four bytes count as a surrogate pair: D83D DE00 gives 0x3D << 10 | 0x200, plus 0x10000, which
  // is 0x1F600. Two separate characters, as a ligature has them, give 0.
  if (utf16.GetLength() != 4) return value;
  const std::uint32_t high = value >> 16, low = value & 0xFFFF;
  if (high < 0xD800 || high > 0xDBFF || low < 0xDC00 || low > 0xDFFF) return 0;
  return 0x10000 + ((high & 0x3FF) << 10 | (low & 0x3FF));
}

// The way back: 0x1F600 less 0x10000 is 0xF600, whose upper bits 0x3D and lower ten bits 0x200
// make D83D DE00.
GCharCode ToUTF16(std::uint32_t character) {
  if (character < 0x10000) return GCharCode(static_cast<std::uint16_t>(character));
  character -= 0x10000;
  return GCharCode((0xD800 | character >> 10) << 16 | 0xDC00 | (character & 0x3FF), 4);
}

std::uint32_t GetMacRomanCharacter(int code) { return code == kEuroInMacRoman ? kEuro : GGetMacRomanCodeTable()[code]; }

// What the Mac character set has beyond MacRomanEncoding. No code of that means these signs, but their names do.
constexpr struct MacSign {
  std::uint8_t code;
  std::uint16_t character;
  const char* name;
} kMacSigns[] = {{173, 0x2260, "notequal"},     {176, 0x221E, "infinity"},    {178, 0x2264, "lessequal"},
                 {179, 0x2265, "greaterequal"}, {182, 0x2202, "partialdiff"}, {183, 0x2211, "summation"},
                 {184, 0x220F, "product"},      {185, 0x03C0, "pi"},          {186, 0x222B, "integral"},
                 {189, 0x2126, "Omega"},        {195, 0x221A, "radical"},     {197, 0x2248, "approxequal"},
                 {198, 0x2206, "Delta"},        {215, 0x25CA, "lozenge"},     {240, 0xF8FF, "apple"}};

// Hexadecimal digits behind "uni" or "u"; false when the name is built differently.
bool AppendNumberedCharacters(std::string_view name, GBuffer& bytes) {
  // "uni" takes groups of four digits, one character each, so "uni00660069" is "f" and "i"; "u"
  // takes a single number of four to six digits, as in "u1F600". When a later group fails, the
  // characters before it are already in the bytes, so the caller must drop them on false.
  const bool isList = name.starts_with("uni");
  const std::string_view digits = name.substr(std::min<std::size_t>(isList ? 3 : 1, name.size()));
  if (isList ? digits.empty() || digits.size() % 4 != 0 : digits.size() < 4 || digits.size() > 6) return false;
  const std::size_t step = isList ? 4 : digits.size();
  for (std::size_t at = 0; at < digits.size(); at += step) {
    std::uint32_t character = 0;
    const auto end = std::from_chars(digits.data() + at, digits.data() + at + step, character, 16).ptr;
    if (end != digits.data() + at + step || character == 0 || character > 0x10FFFF) return false;
    bytes.AppendView(ToUTF16(character).View());
  }
  return true;
}

// -1 when the set lacks the character.
template <class GetCharacter>
int FindByte(std::uint32_t character, GetCharacter getCharacter) {
  // The lowest code wins where several show the same character. Callers keep 0 out, because free
  // codes can answer 0 and would be taken for a match.
  for (int code = 0; code < 256; ++code) {
    if (getCharacter(code) == character) return code;
  }
  return -1;
}

// The codes of a symbol map stand for the bytes that Windows writes for the characters on the keys. WinAnsiEncoding
// shows a bullet for those that Windows leaves free as well, but fonts have it in its own place alone.
std::uint32_t GetWindowsCharacter(int byte) {
  constexpr std::uint32_t kBullet = 0x2022;
  constexpr int kBulletInWindows = 0x95;
  const std::uint32_t character = GGetWinAnsiCodeTable()[byte];
  return character == kBullet && byte != kBulletInWindows ? 0 : character;
}

// Of the characters that share a glyph, text means the one of the lowest rank: an ideograph and not the radical that
// looks like it.
int GetRank(std::uint32_t character) {
  // Rare signs that East Asian fonts draw with their quotation mark, space, middle dot, accent, slash and brackets.
  constexpr std::uint32_t kRareSigns[] = {0x02BB, 0x2003, 0x2027, 0x2035, 0x2215, 0x2329, 0x232A};
  const auto isIn = [&](std::uint32_t first, std::uint32_t last) { return character >= first && character <= last; };
  // U+2F00 has rank 2 and U+4E00 rank 0, so a glyph that both share reads as U+4E00. At equal rank
  // GetCharacters keeps the one it met first.
  if (isIn(0x3400, 0x4DBF)) return 1;                        // rare ideographs
  if (isIn(0x2E80, 0x2FDF)) return 2;                        // radicals
  if (isIn(0xE000, 0xFAFF) || character > 0xFFFF) return 2;  // private use, doubles of ideographs, the rarest
  // The list must stay sorted for this search.
  return std::binary_search(std::begin(kRareSigns), std::end(kRareSigns), character) ? 2 : 0;
}

// Many subsets number their glyphs from 1, or by their places in the whole font, and the codes of texts with them.
// Glyphs in places of control characters give them away: fonts have but empty ones there, and the space.
template <class LookUp>
bool GivesNumbers(LookUp lookUp) {
  // In a subset whose codes 1 to 40 give glyphs 1 to 40, code 1 leads to a glyph that neither the
  // listed controls nor the codes from 32 on reach, so the codes are mere numbers. Glyph 0 is in
  // the set from the start, so that codes without a glyph prove nothing.
  constexpr std::uint32_t kControlsInFonts[] = {0, 8, 9, 10, 13, 29};
  std::set<unsigned> glyphs{0};
  for (const std::uint32_t code : kControlsInFonts) glyphs.insert(lookUp(code));
  for (std::uint32_t code = ' '; code < 256; ++code) glyphs.insert(lookUp(code));
  for (std::uint32_t code = 1; code < ' '; ++code) {
    if (!glyphs.contains(lookUp(code))) return true;
  }
  return false;
}

}  // namespace

// The suffix behind the first dot is cut off and the rest split at underscores: "f_f_i.alt" gives
// three characters. One part without a meaning makes the whole result empty, as half a ligature
// would be wrong text. ".notdef" is empty after the cut and gives nothing.
GCharCode GFGetCharactersOfName(std::string_view name, bool inDingbats) {
  GBuffer bytes;
  name = name.substr(0, name.find('.'));
  while (!name.empty()) {
    const std::string_view part = name.substr(0, name.find('_'));
    name.remove_prefix(std::min(part.size() + 1, name.size()));
    GCharCode code;
    // Outside Dingbats fonts a name like "a10" is a mere number, so it isn't looked up and the
    // name ends up without characters.
    if (inDingbats || !GFIsDingbatName(part)) GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(GBuffer(part), code);
    if (!code.IsEmpty()) {
      bytes.AppendView(code.View());
    } else if (part.empty() || part[0] != 'u' || !AppendNumberedCharacters(part, bytes)) {
      return GCharCode();
    }
  }
  return GCharCode(bytes);
}

bool GFGetMacSignName(std::uint8_t code, GBuffer& name) {
  const auto sign = std::ranges::find(kMacSigns, code, &MacSign::code);
  if (sign == std::end(kMacSigns)) return false;
  name.AssignCString(sign->name);
  return true;
}

// Gives "uni20AC" for U+20AC and "u1F600" for U+1F600, both of which AppendNumberedCharacters can
// read.
GBuffer GFMakeNumberedName(std::uint32_t character) {
  char name[16];
  std::snprintf(name, sizeof name, character > 0xFFFF ? "u%X" : "uni%04X", character);
  return GBuffer::FromCString(name);
}

GFGlyphFinder::GFGlyphFinder(const GFFontImp& font)
    : font_(font), face_(font.GetFace()), isTrueType_(font.GetKind() == GFFontImp::kTrueType) {
  const char* const ownName = FT_Get_Postscript_Name(face_);
  // This must be known before HasFalseMap runs below, since the reading of glyph names depends on
  // it.
  isDingbats_ = ownName && GFIsNameOfDingbats(ownName);
  // The first map found stays. Windows maps go before those of platform 0, and on each platform
  // the encodings with the wider range of characters are asked for first.
  for (const int encoding : {10, 1}) {
    if (!unicode_) unicode_ = FindMap(3, encoding);
  }
  for (const int encoding : {6, 4, 3, 2, 1, 0}) {
    if (!unicode_) unicode_ = FindMap(0, encoding);
  }
  if (isTrueType_) {
    symbol_ = FindMap(3, 0);
    macRoman_ = FindMap(1, 0);
    return;
  }
  if (unicode_ && HasFalseMap()) unicode_ = nullptr;
  for (const int encoding : {TT_ADOBE_ID_CUSTOM, TT_ADOBE_ID_STANDARD, TT_ADOBE_ID_EXPERT, TT_ADOBE_ID_LATIN_1}) {
    if (!postScript_) postScript_ = FindMap(TT_PLATFORM_ADOBE, encoding);
  }
}

// Fonts of symbols may give out the codes of their own encoding as Unicode: "a" is a glyph called "alpha" there.
bool GFGlyphFinder::HasFalseMap() const {
  // With "alpha" at the code of "a" the character is U+03B1, above 0xFF, and the map is dropped.
  // "Asmall" is U+F761 in the private area and leaves it in use, as does a glyph without a
  // readable name.
  GBuffer name;
  const std::int32_t gid = font_.GetGlyphIndex(LookUp(unicode_, 'a'));
  const std::uint32_t character =
      gid > 0 && GetOwnName(gid, name) ? ToCharacter(GFGetCharactersOfName(name.View(), isDingbats_)) : 0;
  const bool isPrivate = character >= 0xE000 && character <= 0xF8FF;  // small capitals have names there
  return character > 0xFF && !isPrivate;
}

FT_CharMap GFGlyphFinder::FindMap(int platform, int encoding) const {
  for (int i = 0; i < face_->num_charmaps; ++i) {
    const FT_CharMap map = face_->charmaps[i];
    if (map->platform_id == platform && map->encoding_id == encoding) return map;
  }
  return nullptr;
}

// Selects the map in the face and leaves it selected. A missing map counts as one without the
// code, so callers needn't test for null.
unsigned GFGlyphFinder::LookUp(FT_CharMap map, std::uint32_t code) const {
  if (!map || (face_->charmap != map && FT_Set_Charmap(face_, map) != 0)) return 0;
  return FT_Get_Char_Index(face_, code);
}

unsigned GFGlyphFinder::LookUpSymbol(std::uint32_t byte) const {
  // Byte 0x41 is tried at 0xF041, 0x0041, 0xF141 and 0xF241, and the first glyph found counts.
  for (const std::uint32_t area : {kSymbolArea, 0u, 0xF100u, 0xF200u}) {
    if (const unsigned index = LookUp(symbol_, area + byte)) return index;
  }
  return 0;
}

// These maps are keyed by bytes, so the character is first turned back into the byte that stands
// for it. The Euro sign is byte 0x80 for a symbol map, tried at 0xF080 first, and byte 219 for a
// Mac map. A symbol map shuts out the Mac map even when it has no glyph.
unsigned GFGlyphFinder::LookUpBuiltIn(std::uint32_t character) const {
  if (symbol_) {
    if (character >= kSymbolArea) return LookUp(symbol_, character);
    const int byte = FindByte(character, GetWindowsCharacter);
    return byte < 0 ? 0 : LookUpSymbol(static_cast<std::uint32_t>(byte));
  }
  if (!macRoman_) return 0;
  const int byte = FindByte(character, GetMacRomanCharacter);
  return byte < 0 ? 0 : LookUp(macRoman_, static_cast<std::uint32_t>(byte));
}

// Unlike LookUpBuiltIn, this asks the Mac map even beside a symbol map and also knows the signs in
// kMacSigns: U+2260 is looked up as code 173.
unsigned GFGlyphFinder::LookUpInMacSet(std::uint32_t character) const {
  const auto sign = std::ranges::find(kMacSigns, character, &MacSign::character);
  const int byte = sign == std::end(kMacSigns) ? FindByte(character, GetMacRomanCharacter) : sign->code;
  return byte < 0 ? 0 : LookUp(macRoman_, static_cast<std::uint32_t>(byte));
}

// For TrueType programs mode 0 means the Unicode map alone, 1 the built-in maps alone, and other
// values Unicode first and then the built-in ones. Other programs use their Unicode map whatever
// the mode.
unsigned GFGlyphFinder::LookUpCharacter(std::uint32_t character, std::int32_t mode) const {
  if (character == 0) return 0;
  unsigned index = 0;
  if (!isTrueType_ || mode != 1) index = LookUp(unicode_, character);
  if (index == 0 && isTrueType_ && mode != 0) index = LookUpBuiltIn(character);
  return index;
}

const std::unordered_map<GBuffer, std::int32_t>& GFGlyphFinder::GetNames() const {
  // The flag, and not an empty table, tells that the names were read, so a font without names is
  // gone through once. Of glyphs with the same name the first is kept.
  if (hasNames_) return names_;
  hasNames_ = true;
  GBuffer name;
  for (std::int32_t gid = 0; gid < font_.GetGlyphCount(); ++gid) {
    if (GetOwnName(gid, name)) names_.emplace(name, gid);
  }
  return names_;
}

bool GFGlyphFinder::GetOwnName(std::int32_t gid, GBuffer& name) const {
  char text[256];
  if (!FT_HAS_GLYPH_NAMES(face_) || FT_IS_CID_KEYED(face_)) return false;
  if (FT_Get_Glyph_Name(face_, font_.GetFaceIndex(gid), text, sizeof text) != 0 || !text[0]) return false;
  // What TrueType programs without a name for a glyph answer.
  if (gid > 0 && std::string_view(text) == ".notdef") return false;
  name.AssignCString(text);
  return true;
}

bool GFGlyphFinder::FindByName(const GBuffer& name, std::int32_t mode, std::int32_t& gid) const {
  const auto findOwn = [&] {
    const auto found = GetNames().find(name);
    if (found == GetNames().end()) return false;
    gid = found->second;
    return true;
  };
  if (name == ".notdef") {
    gid = 0;
    return true;
  }
  // Other programs are searched by their own names alone, and the mode has no say.
  if (!isTrueType_) return findOwn();
  const std::uint32_t character = ToCharacter(GFGetCharactersOfName(name.View(), isDingbats_));
  const auto take = [&](unsigned index) {
    if (index == 0) return false;
    gid = font_.GetGlyphIndex(index);
    return gid >= 0;
  };
  // The Unicode map goes before the program's own names. Modes other than 0 go on to the built-in
  // maps, which need a single character: a ligature name such as "f_f_i" can match there no more.
  if (mode != 1 && (take(LookUpCharacter(character, 0)) || findOwn())) return true;
  return mode != 0 && character != 0 && (take(LookUpBuiltIn(character)) || take(LookUpInMacSet(character)));
}

bool GFGlyphFinder::FindByUnicode(const GCharCode& code, std::int32_t mode, std::int32_t& gid) const {
  gid = -1;
  const std::uint32_t character = ToCharacter(code);
  // A glyph in the map settles the matter: when it has no PDF number the answer is false, and
  // names aren't tried.
  if (const unsigned index = LookUpCharacter(character, mode)) {
    gid = font_.GetGlyphIndex(index);
    return gid >= 0;
  }
  if (character == 0 || (isTrueType_ && mode == 1)) return false;
  GTable<GBuffer> names;
  GUnicodeEncoding::GetInstance()->GetGlyphNames(code, names);
  // The numbered form comes last, so that a usual name such as "Euro" is preferred to "uni20AC".
  names.Append(GFMakeNumberedName(character));
  for (const GBuffer& name : names) {
    if (!isDingbats_ && GFIsDingbatName(name.View())) continue;
    const auto found = GetNames().find(name);
    if (found == GetNames().end()) continue;
    gid = found->second;
    return true;
  }
  return false;
}

const GFGlyphFinder::Characters& GFGlyphFinder::GetCharacters() const {
  if (!characters_.empty()) return characters_;
  // Indexed by FreeType's glyph number and not by the PDF one; 0 means that no character is known.
  characters_.resize(static_cast<std::size_t>(face_->num_glyphs));
  if (!unicode_ || FT_Set_Charmap(face_, unicode_) != 0) return characters_;
  FT_UInt index = 0;
  // Asks for the first code above 0xFF. Index 0 says that there is none, so the map may hold bytes
  // or bare numbers instead of characters.
  FT_Get_Next_Char(face_, 0xFF, &index);
  const bool isByteMap = isTrueType_ && index == 0;
  if (isByteMap && GivesNumbers([this](std::uint32_t code) { return LookUp(unicode_, code); })) return characters_;
  // The walk reads the selected charmap. The lookups in GivesNumbers go to unicode_ too, so it is
  // still the right one here.
  for (FT_ULong code = FT_Get_First_Char(face_, &index); index != 0 && code <= 0x10FFFF;
       code = FT_Get_Next_Char(face_, code, &index)) {
    // A map may name glyphs beyond the face's count.
    if (index >= characters_.size()) continue;
    const std::uint32_t character = static_cast<std::uint32_t>(code);
    std::uint32_t& known = characters_[index];
    if (known == 0 || GetRank(character) < GetRank(known)) known = character;
  }
  return characters_;
}

unsigned GFGlyphFinder::LookUpByte(std::uint32_t byte) const {
  return symbol_ ? LookUpSymbol(byte) : LookUp(macRoman_, byte);
}

const GFGlyphFinder::Characters& GFGlyphFinder::GetBuiltInCharacters() const {
  if (!builtInCharacters_.empty()) return builtInCharacters_;
  builtInCharacters_.resize(static_cast<std::size_t>(face_->num_glyphs));
  // When the codes are mere numbers the table stays all zeros, and no text is made up from them.
  if (GivesNumbers([this](std::uint32_t byte) { return LookUpByte(byte); })) return builtInCharacters_;
  for (int byte = 0; byte < 256; ++byte) {
    const std::uint32_t character = symbol_ ? GetWindowsCharacter(byte) : GetMacRomanCharacter(byte);
    const unsigned index = LookUpByte(static_cast<std::uint32_t>(byte));
    // The lowest byte that gives a character wins. A free byte of a symbol map puts in 0, which
    // leaves the place open for a later one.
    if (index > 0 && index < builtInCharacters_.size() && builtInCharacters_[index] == 0) {
      builtInCharacters_[index] = character;
    }
  }
  return builtInCharacters_;
}

bool GFGlyphFinder::GetUnicode(std::int32_t gid, std::int32_t mode, GCharCode& utf16) const {
  const unsigned index = font_.GetFaceIndex(gid);
  if (index == 0) return false;
  const auto take = [&](const Characters& characters) {
    if (characters[index] == 0) return false;
    utf16 = ToUTF16(characters[index]);
    return true;
  };
  const auto takeName = [&] {
    GBuffer name;
    if (!GetOwnName(gid, name)) return false;
    utf16 = GFGetCharactersOfName(name.View(), isDingbats_);
    return !utf16.IsEmpty();
  };
  // Names tell more where the map was made from them: ligatures are several characters.
  if (!isTrueType_ && !font_.GetSFNT().IsValid()) return takeName() || take(GetCharacters());
  // Here the map goes before the names, and mode 1 skips both for TrueType programs. The built-in
  // maps are asked last, and not at all in mode 0.
  if ((!isTrueType_ || mode != 1) && (take(GetCharacters()) || takeName())) return true;
  return isTrueType_ && mode != 0 && take(GetBuiltInCharacters());
}

// A glyph without a name of its own gets the usual name of its character, so the mode matters in
// that case alone.
bool GFGlyphFinder::GetName(std::int32_t gid, std::int32_t mode, GBuffer& name) const {
  if (GetOwnName(gid, name)) return true;
  GCharCode code;
  return GetUnicode(gid, mode, code) && GUnicodeEncoding::GetInstance()->GetGlyphName(code, name) && !name.IsEmpty();
}

bool GFGlyphFinder::GetBuiltInEncoding(std::int32_t (&gids)[256]) const {
  std::fill(std::begin(gids), std::end(gids), -1);
  FT_CharMap map = postScript_;
  if (isTrueType_ && !symbol_) {
    // Viewers also show simple fonts whose only map is of another kind.
    map = macRoman_ ? macRoman_ : unicode_;
  }
  // No map at all gives false with -1 in all places. With a map, -1 marks the bytes that have no
  // glyph. A null map from here on means the symbol map.
  if (!map && !symbol_) return false;
  for (std::uint32_t byte = 0; byte < 256; ++byte) {
    unsigned index = map ? LookUp(map, byte) : LookUpSymbol(byte);
    // A Unicode map that stands in for the missing ones may keep its bytes in the symbol area:
    // byte 0x41 without a glyph is tried again at 0xF041.
    if (index == 0 && isTrueType_ && map == unicode_) index = LookUp(map, kSymbolArea + byte);
    if (index > 0) gids[byte] = font_.GetGlyphIndex(index);
  }
  return true;
}

void GFGlyphFinder::AddGlyph(unsigned index, std::set<std::int32_t>& gids) const {
  // Leaves out glyph 0 as well as -1, so failed lookups can be passed in unchecked.
  if (const std::int32_t gid = font_.GetGlyphIndex(index); gid > 0) gids.insert(gid);
}

// Collects the glyphs from every map instead of stopping at the first hit, so the set can hold
// several glyphs for one byte.
void GFGlyphFinder::AddGlyphsOfCode(std::uint8_t byte, std::set<std::int32_t>& gids) const {
  for (const FT_CharMap map : {unicode_, macRoman_, postScript_}) AddGlyph(LookUp(map, byte), gids);
  AddGlyph(LookUpSymbol(byte), gids);
  AddGlyph(LookUp(unicode_, kSymbolArea + byte), gids);
}

// Gathers by name and through each map regardless of a mode. A name that means several characters,
// or none, adds just the glyph that bears it.
void GFGlyphFinder::AddGlyphsOfName(const GBuffer& name, std::set<std::int32_t>& gids) const {
  if (const auto own = GetNames().find(name); own != GetNames().end()) gids.insert(own->second);
  const std::uint32_t character = ToCharacter(GFGetCharactersOfName(name.View(), isDingbats_));
  if (character == 0) return;
  AddGlyph(LookUp(unicode_, character), gids);
  AddGlyph(LookUpBuiltIn(character), gids);
  AddGlyph(LookUpInMacSet(character), gids);
}

// Gives 0 for a TrueType program with neither a symbol nor a Mac map, 2 when it has one of these
// but no Unicode map in its own table, and 1 otherwise.
std::int32_t GFGlyphFinder::GetCMapKind() const {
  if (!isTrueType_) return 1;
  if (!symbol_ && !macRoman_) return 0;
  // A map that FreeType made from glyph names is none of the program's.
  const GFTableReader table = font_.GetSFNT().GetTable("cmap");
  // The records of eight bytes start at 4, so the second has its platform at 12 and its encoding
  // at 14. The count comes from the file, and the table's length ends the loop when the count is
  // too high.
  for (std::size_t i = 0; i < table.GetUInt16(2) && 4 + 8 * i < table.GetLength(); ++i) {
    const std::uint32_t platform = table.GetUInt16(4 + 8 * i), encoding = table.GetUInt16(6 + 8 * i);
    if (platform == 0 || (platform == 3 && (encoding == 1 || encoding == 10))) return 1;
  }
  return 2;
}

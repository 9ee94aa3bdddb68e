/*
 * Sets up simple encodings in two ways: from the font entries of a PDF, or afresh for a font that
 * is to write text. The first way picks a base encoding by font type, flags and embedding, and for
 * TrueType fonts also a lookup mode and sometimes a delegate that finds the glyphs. The second
 * compares how much of a sample each base covers for TrueType fonts, and gives the glyph names of
 * other fonts codes through differences. Both begin with Reset and work in a fixed order, because
 * later steps read the base and the differences set by earlier ones.
 */
#include "FontLayer/encodings/GFSimpleSetup.h"

#include <algorithm>
#include <bitset>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/encodings/GFCompositeSetup.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "FontLayer/fonts/GFFontNames.h"

namespace {

constexpr std::string_view kStandard = "StandardEncoding";
constexpr std::string_view kWinAnsi = "WinAnsiEncoding";
constexpr std::string_view kMacRoman = "MacRomanEncoding";
constexpr std::string_view kMacExpert = "MacExpertEncoding";
constexpr std::string_view kNone = "NoEncoding";

std::string_view GetPostScriptBase(std::string_view name, bool isSymbolic, bool isEmbedded) {
  if (name.empty()) return isSymbolic ? kBuiltInEncodingName : kStandard;
  // Not among the names that PDF has, but written and read all the same. Readers differ where there is a program.
  if (name == kStandard && !isSymbolic && !isEmbedded) return kStandard;
  // Whatever is left means the font's own encoding: an unknown name, but also "StandardEncoding"
  // when the font is symbolic or embedded.
  return name == kWinAnsi || name == kMacRoman || name == kMacExpert ? name : kBuiltInEncodingName;
}

// Whether the codes of a PostScript program that encodes itself show what StandardEncoding says.
bool IsEncodedAsStandard(const GFFont& font) {
  constexpr std::int32_t kByAnyMap = 2;
  std::int32_t own[256];
  // Without a table of its own the program contradicts nothing, so it counts as standard and the
  // flags decide.
  if (!font.GetBuiltInEncodingGlyphs(own)) return true;
  GBuffer name;
  for (int i = 0; i <= UINT8_MAX; ++i) {
    std::int32_t gid = 0;
    if (own[i] <= 0) continue;
    // One deviating code is enough. If code 65 shows the glyph named "B", the standard name "A"
    // leads to another glyph and the answer is false. Codes without a glyph were skipped above.
    if (!GStandardEncoding::GetInstance()->GetGlyphName(GCharCode(static_cast<std::uint8_t>(i)), name) ||
        !font.GetGlyphIDByName(name, kByAnyMap, gid) || gid != own[i])
      return false;
  }
  return true;
}

std::string_view GetNonsymbolicTrueTypeBase(std::string_view name) {
  // MacExpertEncoding gives no base at all here, while an empty or unknown name gives the standard
  // one.
  if (name == kMacExpert) return kNone;
  return name == kWinAnsi || name == kMacRoman ? name : kStandard;
}

// Sets both encodings of a symbolic TrueType font; the second finds the glyphs where it differs.
void SetSymbolicTrueTypeBases(std::string_view name, bool hasSymbolMapOnly, GFEncodingSimple& encoding) {
  const auto delegate = GMakeShared<GFEncodingSimple>();
  // `own` tells names and texts, `other` finds glyphs. MacRomanEncoding gives MacRoman and
  // WinAnsi; no name gives WinAnsi for both; an unknown name without differences leaves both
  // built-in.
  std::string_view own = kBuiltInEncodingName, other = kBuiltInEncodingName;
  if (name == kWinAnsi || name == kMacRoman) {
    own = name;
    other = kWinAnsi;
  } else if (name.empty() || name == kMacExpert || encoding.HasDifferences()) {
    own = other = kWinAnsi;
  }
  // Glyphs then come from the font's own map, even where the names follow WinAnsi.
  if (hasSymbolMapOnly) other = kBuiltInEncodingName;
  encoding.SetBaseEncodingName(GBuffer(own));
  delegate->SetBaseEncodingName(GBuffer(other));
  // The differences are not copied to the delegate. So even with equal bases it is needed once
  // there are some: they then change the names but not the glyphs found.
  if (own != other || encoding.HasDifferences()) encoding.SetDelegate(delegate);
}

void SetLookupMode(const GString& fontName, bool isSymbolic, bool isEmbedded, GFEncodingSimple& encoding) {
  const GSharedObject<GFEncodingSimple> delegate = encoding.GetDelegate();
  // The encoding that finds the glyphs decides, yet both get the same mode.
  const GFEncodingSimple& decisive = delegate ? *delegate : encoding;
  std::int32_t mode = 2;
  // A built-in base keeps mode 2, as do embedded fonts with other names than "Symbol".
  if (decisive.GetBaseEncodingName() != kBuiltInEncodingName) {
    if (!isEmbedded) {
      mode = 0;
    } else if (fontName == GString("Symbol")) {
      mode = isSymbolic ? 0 : 1;
    }
  }
  encoding.SetGlyphLookupMode(mode);
  if (delegate) delegate->SetGlyphLookupMode(mode);
}

std::string_view ChooseTrueTypeBase(const GFFont& font, bool acceptBuiltIn, const GString& text) {
  const bool hasOwnMap = font.GetCMapKind() != 0;
  // An accepted map of the font's own wins without counting.
  if (acceptBuiltIn && hasOwnMap) return kBuiltInEncodingName;
  GBuffer sample;
  GFBuildSampleText(text, font, sample);
  const std::int32_t win = GFCountEncodableUnits(sample, *GWinAnsiEncoding::GetInstance());
  const std::int32_t mac = GFCountEncodableUnits(sample, *GMacRomanEncoding::GetInstance());
  // The font's own map must cover more than twice as much as the better named encoding: with 40
  // units for WinAnsi and 35 for MacRoman it needs at least 81. A tie between those two goes to
  // WinAnsi.
  if (hasOwnMap && GFCountBuiltInEncodingGlyphs(sample, font) > 2 * std::max(win, mac)) return kBuiltInEncodingName;
  return win < mac ? kMacRoman : kWinAnsi;
}

// With the two fixed codes this makes the 256 codes that one byte has.
constexpr std::size_t kMostNames = 254;  // besides those of the two fixed codes
constexpr struct {
  std::uint8_t code;
  std::string_view name;
} kFixedCodes[] = {{0, ".notdef"}, {32, "space"}};

std::vector<GBuffer> GetSortedGlyphNames(const GFFont& font) {
  std::vector<GBuffer> names;
  GBuffer name;
  for (std::int32_t gid = 0; gid < font.GetGlyphCount(); ++gid) {
    if (font.GetGlyphNameForGID(gid, 2, name)) names.push_back(name);
  }
  // Takes out one entry of each fixed name, since GiveNamesCodes places those itself.
  for (const auto& fixed : kFixedCodes) {
    const auto found = std::find(names.begin(), names.end(), fixed.name);
    if (found != names.end()) names.erase(found);
  }
  // LimitNames and GiveNamesCodes both work from the end of the list, so the sorting makes their
  // outcome independent of the glyph order in the font.
  std::sort(names.begin(), names.end());
  return names;
}

// Takes names away until all have room: from the end, and neither those of WinAnsi nor those of the text.
void LimitNames(const GFFont& font, const GString& text, std::vector<GBuffer>& names) {
  if (names.size() <= kMostNames) return;
  // Holds the usual names of the text's characters and the names that the font itself gives their
  // glyphs, as either may stand in the list.
  std::unordered_set<GBuffer> needed;
  const GBuffer units = text.ToUnicodeBuffer();
  for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) {
    const GCharCode character(units.GetUnit(i));
    GTable<GBuffer> glyphNames;
    GUnicodeEncoding::GetInstance()->GetGlyphNames(character, glyphNames);
    needed.insert(glyphNames.begin(), glyphNames.end());
    std::int32_t gid;
    GBuffer name;  // fonts have names of their own for some characters
    if (font.GetGlyphIndexForUnicode(character, 2, gid) && font.GetGlyphNameForGID(gid, 2, name)) needed.insert(name);
  }
  // Names are only emptied in the loop and erased together after it, so `count` tracks what
  // remains. Of 300 names, 46 have to go. If fewer can be spared, the list stays longer than 254
  // and GiveNamesCodes leaves the surplus without codes.
  std::size_t count = names.size();
  GCharCode code;
  for (std::size_t i = names.size(); i-- > 0 && count > kMostNames;) {
    GWinAnsiEncoding::GetInstance()->GetCodeForGlyphName(names[i], code);
    if (!code.IsEmpty() || needed.contains(names[i])) continue;
    names[i].Clear();
    --count;
  }
  std::erase_if(names, [](const GBuffer& name) { return name.IsEmpty(); });
}

void GiveNamesCodes(const std::vector<GBuffer>& names, GFEncodingSimple& encoding) {
  // Without names the encoding stays as it is, with no difference even for the fixed codes.
  if (names.empty()) return;
  std::bitset<256> used;
  GBuffer current;
  for (const auto& fixed : kFixedCodes) {
    used.set(fixed.code);
    // A difference is set only where the encoding says something else; under WinAnsi code 32 is
    // "space" already.
    if (!encoding.GetGlyphNameForByte(fixed.code, current) || current != fixed.name) {
      encoding.SetDifference(fixed.code, GBuffer(fixed.name));
    }
  }
  // Points into `names`, which must not change until the last loop is done.
  std::vector<const GBuffer*> waiting;
  GCharCode code;
  // All names that the encoding already knows must claim their codes before free ones are given
  // out, or a new name could take the code of a known one.
  for (const GBuffer& name : names) {
    encoding.GetCodeForGlyphName(name, code);
    if (code.GetLength() == 1) {
      used.set(code.ToNumber());
    } else {
      waiting.push_back(&name);
    }
  }
  // The last name gets the highest free code: with 255 taken and "alpha" and "beta" waiting,
  // "beta" gets 254 and "alpha" 253. A code whose usual glyph the font lacks counts as free, and
  // its old name is replaced.
  for (int free = 255; free >= 0 && !waiting.empty(); --free) {
    if (used[static_cast<std::size_t>(free)]) continue;
    encoding.SetDifference(static_cast<std::uint8_t>(free), *waiting.back());
    waiting.pop_back();
  }
}

// Whether some code shows a character that its glyph name does not tell.
bool NeedsToUnicode(const GFEncodingSimple& encoding) {
  GBuffer name, byte, units;
  for (int i = 0; i < 256; ++i) {
    const std::uint8_t code = static_cast<std::uint8_t>(i);
    // Fresh for each code, so it stays empty when the name is missing or skipped.
    GCharCode character;
    // Readers know the numbers of signs only in fonts that are called Dingbats.
    if (encoding.GetGlyphNameForByte(code, name) && !name.IsEmpty() && !GFIsDingbatName(name.View())) {
      GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, character);
    }
    if (!character.IsEmpty()) continue;
    byte.Clear();
    byte.AppendByte(code);
    // A code without a telling name matters only if the encoding still knows its text; otherwise
    // there is nothing that a ToUnicode CMap could add.
    if (encoding.ToUnicode(byte, units) == GEncoding::kComplete && !units.IsEmpty()) return true;
  }
  return false;
}

}  // namespace

void GFConfigureSimpleEncoding(const GString& fontName, bool isTrueType, bool hasSymbolMapOnly, bool isSymbolic,
                               bool isNonsymbolic, bool isEmbedded, const GBuffer& baseName,
                               const GFEncodingSimple::Differences& differences, const GFCMapUnicode& toUnicode,
                               GFEncodingSimple& encoding) {
  encoding.Reset();
  encoding.SetNamesDingbats(GFIsNameOfDingbats(fontName.ToUTF8()));
  // The differences have to be in place before a base is chosen, because SetSymbolicTrueTypeBases
  // asks whether there are some.
  for (const auto& difference : differences) encoding.SetDifference(difference.key, difference.value);
  if (!toUnicode.IsEmpty()) encoding.SetToUnicodeCMap(toUnicode);
  if (!isTrueType) {
    encoding.SetBaseEncodingName(GBuffer(GetPostScriptBase(baseName.View(), isSymbolic, isEmbedded)));
    // Fonts that are not TrueType get neither a delegate nor a lookup mode here.
    return;
  }
  // ISO 32000-1, 9.6.6.4: where a font names no encoding, the map of its program counts, whatever the flags say.
  const bool goesByProgram = !isNonsymbolic || (isEmbedded && !isSymbolic);
  // The flag speaks of a program. Where viewers take another one, the encoding counts, but for fonts without letters.
  const bool isMislabelled = !isEmbedded && !hasSymbolMapOnly && !GFIsNameOfSymbols(fontName.ToUTF8());
  // An embedded font flagged as nonsymbolic that names nothing lands here, while the same font
  // without its program goes on to the next case and gets StandardEncoding.
  if (goesByProgram && baseName.IsEmpty() && differences.IsEmpty()) {
    encoding.SetBaseEncodingName(GBuffer(kBuiltInEncodingName));
  } else if (!isSymbolic || isMislabelled) {
    encoding.SetBaseEncodingName(GBuffer(GetNonsymbolicTrueTypeBase(baseName.View())));
  } else {
    // What remains is flagged as symbolic and is embedded, has only a symbol map, or bears the
    // name of a symbol font.
    SetSymbolicTrueTypeBases(baseName.View(), hasSymbolMapOnly, encoding);
  }
  // Has to come last, since it reads the base name and the delegate chosen above.
  SetLookupMode(fontName, isSymbolic, isEmbedded, encoding);
}

void GFConfigureSimpleEncodingForName(const GString& fontName, bool isTrueType, bool isSymbolic, bool isNonsymbolic,
                                      bool isEmbedded, const GBuffer& baseName,
                                      const GFEncodingSimple::Differences& differences, const GFCMapUnicode& toUnicode,
                                      GFEncodingSimple& encoding) {
  // A name alone tells nothing about the maps of a program, so no symbol map is assumed.
  GFConfigureSimpleEncoding(fontName, isTrueType, false, isSymbolic, isNonsymbolic, isEmbedded, baseName, differences,
                            toUnicode, encoding);
}

void GFConfigureSimpleEncodingForFont(const GFFont& font, bool isSymbolic, bool isNonsymbolic, bool isEmbedded,
                                      const GBuffer& baseName, const GFEncodingSimple::Differences& differences,
                                      const GFCMapUnicode& toUnicode, GFEncodingSimple& encoding) {
  std::string name;
  font.GetPostScriptName(name);
  const bool isTrueType = GFFontTrueType::CanHold(font);
  // ISO 32000-1, table 114: an embedded program's own encoding is the base where none is named, whatever the flags say.
  const bool encodesItself =
      !isTrueType && isEmbedded && baseName.IsEmpty() && !isSymbolic && !IsEncodedAsStandard(font);
  // Passing a self-encoding program as symbolic makes GetPostScriptBase choose the built-in
  // encoding for the empty base name.
  GFConfigureSimpleEncoding(GString::FromUTF8(name), isTrueType, font.GetCMapKind() == 2, isSymbolic || encodesItself,
                            isNonsymbolic, isEmbedded, baseName, differences, toUnicode, encoding);
  encoding.SetFont(font);
}

std::int32_t GFCountEncodableUnits(const GBuffer& sample, const GEncoding& encoding) {
  std::int32_t count = 0;
  GBuffer unit, bytes;
  for (std::int32_t i = 0; i < sample.GetUnitCount(); ++i) {
    // Each unit is converted alone, so one that cannot be encoded does not spoil the count of the
    // others. Repeated characters count each time.
    unit.Clear();
    unit.AppendUInt16(sample.GetUnit(i));
    if (encoding.ConvertFrom(unit, *GUnicodeEncoding::GetInstance(), bytes) == GEncoding::kComplete) ++count;
  }
  return count;
}

std::int32_t GFCountBuiltInEncodingGlyphs(const GBuffer& sample, const GFFont& font) {
  std::int32_t gids[256];
  // A count of 0 can never exceed twice another count, so ChooseTrueTypeBase then takes a named
  // encoding.
  if (!font.GetBuiltInEncodingGlyphs(gids)) return 0;
  const std::unordered_set<std::int32_t> encoded(std::begin(gids), std::end(gids));
  std::int32_t count = 0, gid;
  for (std::int32_t i = 0; i < sample.GetUnitCount(); ++i) {
    // Repeated units count each time, as in GFCountEncodableUnits, which keeps the two counts
    // comparable.
    if (font.GetGlyphIndexForUnicode(GCharCode(sample.GetUnit(i)), 1, gid) && encoded.contains(gid)) ++count;
  }
  return count;
}

void GFBuildSimpleEncodingForFont(const GFFont& font, bool acceptBuiltIn, const GString& text,
                                  GFEncodingSimple& encoding) {
  encoding.Reset();
  encoding.SetFont(font);
  if (GFFontTrueType::CanHold(font)) {
    encoding.SetBaseEncodingName(GBuffer(ChooseTrueTypeBase(font, acceptBuiltIn, text)));
  } else {
    // Set before the names are given codes, so that those WinAnsi knows keep their usual places.
    // `acceptBuiltIn` has no influence on these fonts.
    encoding.SetBaseEncodingName(GBuffer(kWinAnsi));
    std::vector<GBuffer> names = GetSortedGlyphNames(font);
    LimitNames(font, text, names);
    GiveNamesCodes(names, encoding);
  }
  // Comes last, because the base and the differences decide which names tell their text.
  if (NeedsToUnicode(encoding)) GFCreateToUnicodeCMap(encoding);
}

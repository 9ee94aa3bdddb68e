/*
 * Takes names out of font dictionaries, strips subset tags, converts between bytes and text, and
 * relates names to the standard fonts. Two small tests around the seventh byte serve the functions
 * that deal with tags. The questions about standard names and aliases go to one table, which is
 * built at first use and not changed afterwards; its keys are normalized, so a name has to be
 * normalized the same way before the lookup. GOFindNearestStandardFont does without the table and
 * judges by words and descriptor flags.
 */
#include "PDFObjectLayer/fonts/GOFontNames.h"

#include <algorithm>
#include <map>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "FontLayer/fonts/GFFontNames.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr std::int32_t kSubsetTagLetters = 6;

// The length is tested first, so that index 6 exists. What the six bytes before the plus are is
// not looked at here; GOStripSubsetPrefix tests for capitals itself.
bool HasPlusAfterTag(const GBuffer& name) {
  return name.GetLength() > kSubsetTagLetters && name[kSubsetTagLetters] == '+';
}
// Takes at least eight bytes: "ABCDEF+" passes the test above but fails this one, and so is not
// stripped down to nothing.
bool HasNameAfterTag(const GBuffer& name) { return HasPlusAfterTag(name) && name.GetLength() > kSubsetTagLetters + 1; }

// Null for a name that is no standard one.
const std::vector<std::string>* FindStandardFontAliases(const std::string& name) {
  using Table = std::map<std::string, std::vector<std::string>>;
  // Built once, at the first call; C++ guards the initialization of a static local against several
  // threads. The aliases keep their spelling and order, and just the keys are normalized.
  static const Table table = [] {
    const Table rows = {
        {"Times-Roman",
         {"TimesNewRoman", "TimesNewRomanPS", "TimesNewRomanPSMT", "NimbusRomanNo9L-Regular", "NorvaneSerif"}},
        {"Times-Bold",
         {"TimesNewRoman-Bold", "TimesNewRoman,Bold", "TimesNewRomanPS-Bold", "TimesNewRomanPS-BoldMT",
          "NimbusRomanNo9L-Medium", "NorvaneSerif-Bold"}},
        {"Times-Italic",
         {"TimesNewRoman,Italic", "TimesNewRoman-Italic", "TimesNewRomanPS-Italic", "TimesNewRomanPS-ItalicMT",
          "NimbusRomanNo9L-RegularItalic", "NorvaneSerif-Italic"}},
        {"Times-BoldItalic",
         {"TimesNewRoman-BoldItalic", "TimesNewRoman,BoldItalic", "TimesNewRomanPS-BoldItalic",
          "TimesNewRomanPS-BoldItalicMT", "NimbusRomanNo9L-MediumItalic", "NorvaneSerif-BoldItalic"}},
        {"Helvetica", {"Arial", "ArialMT", "NimbusSansL-Regular", "NorvaneSans"}},
        {"Helvetica-Bold",
         {"Helvetica,Bold", "Arial-Bold", "Arial,Bold", "Arial-BoldMT", "NimbusSansL-Bold", "NorvaneSans-Bold"}},
        {"Helvetica-Oblique",
         {"Helvetica-Italic", "Helvetica,Italic", "Arial-Italic", "Arial,Italic", "Arial-ItalicMT",
          "NimbusSansL-RegularItalic", "NorvaneSans-Oblique"}},
        {"Helvetica-BoldOblique",
         {"Helvetica-BoldItalic", "Helvetica,BoldItalic", "Arial-BoldItalic", "Arial,BoldItalic", "Arial-BoldItalicMT",
          "NimbusSansL-BoldItalic", "NorvaneSans-BoldOblique"}},
        {"Courier", {"CourierNew", "CourierNewPSMT", "NimbusMonoL-Regular", "NorvaneSansMono"}},
        {"Courier-Bold",
         {"Courier,Bold", "CourierNew-Bold", "CourierNew,Bold", "CourierNewPS-BoldMT", "NimbusMonoL-Bold",
          "NorvaneSansMono-Bold"}},
        {"Courier-Oblique",
         {"Courier,Italic", "CourierNew-Italic", "CourierNew,Italic", "CourierNewPS-ItalicMT",
          "NimbusMonoL-RegularOblique", "NorvaneSansMono-Oblique"}},
        {"Courier-BoldOblique",
         {"Courier,BoldItalic", "CourierNew-BoldItalic", "CourierNew,BoldItalic", "CourierNewPS-BoldItalicMT",
          "NimbusMonoL-BoldOblique", "NorvaneSansMono-BoldOblique"}},
        {"ZapfDingbats", {"ZapfDingbatsItcL", "NorvaneZapf"}},
        {"Symbol", {"StandardSymbolsL", "NorvaneSym"}}};
    Table normalized;
    for (const auto& [standard, aliases] : rows) normalized.emplace(GFNormalizeFontNameUTF8(standard), aliases);
    return normalized;
  }();
  const auto found = table.find(GFNormalizeFontNameUTF8(name));
  // Points into the static table, so the caller doesn't own it.
  return found == table.end() ? nullptr : &found->second;
}

}  // namespace

GBuffer& GOStripSubsetPrefix(GBuffer& name) {
  const auto isCapital = [](std::uint8_t byte) { return byte >= 'A' && byte <= 'Z'; };
  // Tags can be stacked: "ABCDEF+GHIJKL+Arial" loses seven bytes twice and ends as "Arial".
  // "Abcdef+Arial" stays, because its first six bytes are not all capitals.
  while (HasNameAfterTag(name) && std::all_of(name.begin(), name.begin() + kSubsetTagLetters, isCapital)) {
    name.Remove(0, kSubsetTagLetters + 1);
  }
  return name;
}

bool GOHasSubsetTag(const GAObject& name) {
  // An object of another type has no tag and is no failure, so callers can pass an entry without
  // looking at its type. An empty name does throw.
  if (!name.Is(kGAName)) return false;
  const GBuffer& bytes = GAName::FromObject(name).GetName().GetText();
  if (bytes.IsEmpty()) throw GOSimpleException(GOCode::kFontHasNoName);
  return HasPlusAfterTag(bytes);
}

bool GOGetFontDictName(const GADict& font, GBuffer& name, bool stripSubsetPrefix) {
  name.Clear();
  try {
    if (GAIsName(font.Get("Subtype"_name), "Type3"_name)) {
      const GAObject given = font.Get("Name"_name);
      if (given.Is(kGAName)) GAName::FromObject(given).GetString(name);
      if (given.Is(kGAString)) GAString::FromObject(given).GetText().ConvertTo(name, GPDFDocEncoding::GetInstance());
      // A Type 3 font is done here: its name is not searched for a tag, even when stripping is
      // asked for. With neither a name nor a string it stays empty, as cleared above.
      return false;
    }
    font.GetName("BaseFont"_name).GetString(name);
  } catch (const GAException&) {
    throw GOSimpleException(GOCode::kFontHasNoName);
  }
  // The form is tested before the stripping, because the plus at the seventh byte is gone
  // afterwards.
  if (!stripSubsetPrefix || !HasNameAfterTag(name)) return false;
  GOStripSubsetPrefix(name);
  return true;
}

GString GODecodeFontName(const GBuffer& bytes) {
  GString language, text;
  GetCurrentLanguage(language);
  // This comes before the UTF-8 test, so with Japanese as the language, bytes that would fit both
  // are read as Mac Japanese.
  if (language == GString("jaJA") &&
      GString::FromBytesDetectEncoding(bytes, text, {GPlatformEncoding::GetMacJapaneseEncoding()})) {
    return text;
  }
  // Bytes beyond ASCII are hardly ever valid UTF-8 by chance, and every 8-bit encoding would take them.
  const bool isASCII = std::all_of(bytes.begin(), bytes.end(), [](std::uint8_t byte) { return byte < 0x80; });
  // The bytes C3 A9 are one é in UTF-8, but two characters in PDFDocEncoding. ASCII reads the same
  // in UTF-8, so the attempt is left out for it, and for an empty name as well.
  if (!isASCII && GString::FromBytesDetectEncoding(bytes, text, {GUTF8Encoding::GetInstance()})) return text;
  if (GString::FromBytesDetectEncoding(bytes, text, {})) return text;
  return GString(bytes, GPDFDocEncoding::GetInstance());
}

GBuffer GOEncodeFontName(const GString& name) {
  GBuffer bytes;
  if (name.ConvertToFirstEncoding(bytes,
                                  {GPDFDocEncoding::GetInstance(), GPlatformEncoding::GetMacJapaneseEncoding()})) {
    return bytes;
  }
  // UTF-8 has a form for each Unicode character, so this last resort needs no test.
  return GBuffer::FromStdString(name.ToUTF8());
}

// The table has just the standard names as keys: "Arial" is not one, although it is listed as an
// alias of Helvetica.
bool GOIsStandardFontName(const GString& name) { return FindStandardFontAliases(name.ToUTF8()) != nullptr; }

std::vector<GString> GOGetStandardFontAliases(const GString& name) {
  std::vector<GString> aliases;
  for (const std::string& alias : GOGetStandardFontAliasesUTF8(name.ToUTF8())) aliases.emplace_back(alias.c_str());
  return aliases;
}

// Gives a copy, so callers can change the list without touching the table.
std::vector<std::string> GOGetStandardFontAliasesUTF8(const std::string& name) {
  const std::vector<std::string>* aliases = FindStandardFontAliases(name);
  return aliases ? *aliases : std::vector<std::string>();
}

GString GOFindNearestStandardFont(const GString& name, std::uint32_t descriptorFlags) {
  const std::string words = GFNormalizeFontNameUTF8(name.ToUTF8());
  // Names of dingbats and symbols are settled first, and bold or italic makes no difference to
  // them.
  if (GFIsNameOfDingbats(words)) return GString("ZapfDingbats");
  if (GFIsNameOfSymbols(words)) return GString("Symbol");
  // A flag or a word is enough. The signs are sought anywhere in the normalized name, so "bold" is
  // also found in "SemiBold"; they have to be written in lower case for that.
  const auto is = [&](std::uint32_t flag, std::initializer_list<std::string_view> signs) {
    return (descriptorFlags & flag) != 0 ||
           std::any_of(signs.begin(), signs.end(), [&](auto sign) { return words.find(sign) != words.npos; });
  };
  const bool isFixed = is(GOFontResource::kFixedPitch, {"courier", "mono"});
  // Fixed pitch goes before serif, so a font with both flags becomes a Courier.
  const bool isSerif = !isFixed && is(GOFontResource::kSerif, {"times"});
  const bool isBold = is(GOFontResource::kForceBold, {"bold", "black", "heavy"});
  const bool isItalic = is(GOFontResource::kItalic, {"italic", "oblique"});
  // Puts together one of twelve names. Flags 66, which are serif and italic, give Times-Italic;
  // the words mono and bold give Courier-Bold; no flag and no sign give Helvetica. Times alone
  // takes -Roman when it has no style, and says Italic where the other two say Oblique.
  std::string found = isFixed ? "Courier" : isSerif ? "Times" : "Helvetica";
  if (isBold || isItalic) {
    found += '-';
    if (isBold) found += "Bold";
    if (isItalic) found += isSerif ? "Italic" : "Oblique";
  } else if (isSerif) {
    found += "-Roman";
  }
  return GString(found.c_str());
}

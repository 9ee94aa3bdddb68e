/*
 * Turns the standard CFF texts into numbers and back, and lists the glyph names of the predefined
 * charsets. The texts stand in one literal, separated by spaces, and the number of a text is its
 * position there, so .notdef is 0 and space is 1. GetStrings splits the literal on first use; the
 * lookup by number reads that vector, and the lookup by text uses a hash map built from it. The
 * charsets are ranges of the same numbers, so moving a text would change them too.
 */
#include "FontLayer/subsetting/GFCFFStandardStrings.h"

#include <span>
#include <unordered_map>

#include "FontLayer/fonts/GFTableReader.h"

namespace {

// Each piece but the last must end with a space, since adjacent literals are joined without one: a
// lost space would merge two names and move every later number down by one. The count must stay
// equal to kCFFStandardStringCount, because numbers from there on belong to a font's own texts.
constexpr std::string_view kStrings =
    ".notdef space exclam quotedbl numbersign dollar percent ampersand quoteright parenleft parenright asterisk "
    "plus comma hyphen period slash zero one two three four five six seven eight nine colon semicolon less equal "
    "greater question at A B C D E F G H I J K L M N O P Q R S T U V W X Y Z bracketleft backslash bracketright "
    "asciicircum underscore quoteleft a b c d e f g h i j k l m n o p q r s t u v w x y z braceleft bar braceright "
    "asciitilde exclamdown cent sterling fraction yen florin section currency quotesingle quotedblleft "
    "guillemotleft guilsinglleft guilsinglright fi fl endash dagger daggerdbl periodcentered paragraph bullet "
    "quotesinglbase quotedblbase quotedblright guillemotright ellipsis perthousand questiondown grave acute "
    "circumflex tilde macron breve dotaccent dieresis ring cedilla hungarumlaut ogonek caron emdash AE ordfeminine "
    "Lslash Oslash OE ordmasculine ae dotlessi lslash oslash oe germandbls onesuperior logicalnot mu trademark Eth "
    "onehalf plusminus Thorn onequarter divide brokenbar degree thorn threequarters twosuperior registered minus "
    "eth multiply threesuperior copyright Aacute Acircumflex Adieresis Agrave Aring Atilde Ccedilla Eacute "
    "Ecircumflex Edieresis Egrave Iacute Icircumflex Idieresis Igrave Ntilde Oacute Ocircumflex Odieresis Ograve "
    "Otilde Scaron Uacute Ucircumflex Udieresis Ugrave Yacute Ydieresis Zcaron aacute acircumflex adieresis agrave "
    "aring atilde ccedilla eacute ecircumflex edieresis egrave iacute icircumflex idieresis igrave ntilde oacute "
    "ocircumflex odieresis ograve otilde scaron uacute ucircumflex udieresis ugrave yacute ydieresis zcaron "
    "exclamsmall Hungarumlautsmall dollaroldstyle dollarsuperior ampersandsmall Acutesmall parenleftsuperior "
    "parenrightsuperior twodotenleader onedotenleader zerooldstyle oneoldstyle twooldstyle threeoldstyle "
    "fouroldstyle fiveoldstyle sixoldstyle sevenoldstyle eightoldstyle nineoldstyle commasuperior "
    "threequartersemdash periodsuperior questionsmall asuperior bsuperior centsuperior dsuperior esuperior "
    "isuperior lsuperior msuperior nsuperior osuperior rsuperior ssuperior tsuperior ff ffi ffl parenleftinferior "
    "parenrightinferior Circumflexsmall hyphensuperior Gravesmall Asmall Bsmall Csmall Dsmall Esmall Fsmall Gsmall "
    "Hsmall Ismall Jsmall Ksmall Lsmall Msmall Nsmall Osmall Psmall Qsmall Rsmall Ssmall Tsmall Usmall Vsmall "
    "Wsmall Xsmall Ysmall Zsmall colonmonetary onefitted rupiah Tildesmall exclamdownsmall centoldstyle Lslashsmall "
    "Scaronsmall Zcaronsmall Dieresissmall Brevesmall Caronsmall Dotaccentsmall Macronsmall figuredash "
    "hypheninferior Ogoneksmall Ringsmall Cedillasmall questiondownsmall oneeighth threeeighths fiveeighths "
    "seveneighths onethird twothirds zerosuperior foursuperior fivesuperior sixsuperior sevensuperior eightsuperior "
    "ninesuperior zeroinferior oneinferior twoinferior threeinferior fourinferior fiveinferior sixinferior "
    "seveninferior eightinferior nineinferior centinferior dollarinferior periodinferior commainferior Agravesmall "
    "Aacutesmall Acircumflexsmall Atildesmall Adieresissmall Aringsmall AEsmall Ccedillasmall Egravesmall "
    "Eacutesmall Ecircumflexsmall Edieresissmall Igravesmall Iacutesmall Icircumflexsmall Idieresissmall Ethsmall "
    "Ntildesmall Ogravesmall Oacutesmall Ocircumflexsmall Otildesmall Odieresissmall OEsmall Oslashsmall "
    "Ugravesmall Uacutesmall Ucircumflexsmall Udieresissmall Yacutesmall Thornsmall Ydieresissmall 001.000 001.001 "
    "001.002 001.003 Black Bold Book Light Medium Regular Roman Semibold";

// Both ends belong to the range: {13, 15} stands for three glyphs, {99, 99} for one.
struct Range {
  std::uint16_t first, last;
};
constexpr Range kISOAdobe[] = {{0, 228}};
// The ranges follow glyph order and must not be sorted: glyphs 0 and 1 have the names 0 and 1,
// glyphs 2 to 11 the names 229 to 238, and glyph 12 the name 13.
constexpr Range kExpert[] = {{0, 1},     {229, 238}, {13, 15},   {99, 99},   {239, 248}, {27, 28},
                             {249, 266}, {109, 110}, {267, 318}, {158, 158}, {155, 155}, {163, 163},
                             {319, 326}, {150, 150}, {164, 164}, {169, 169}, {327, 378}};
// In glyph order as well: glyph 2 has the name 231 and glyph 4 the name 235.
constexpr Range kExpertSubset[] = {{0, 1},     {231, 232}, {235, 238}, {13, 15},   {99, 99},   {239, 248},
                                   {27, 28},   {249, 251}, {253, 266}, {109, 110}, {267, 270}, {272, 272},
                                   {300, 302}, {305, 305}, {314, 315}, {158, 158}, {155, 155}, {163, 163},
                                   {320, 326}, {150, 150}, {164, 164}, {169, 169}, {327, 346}};

// The views point into kStrings, which lives as long as the program, so callers may keep them.
const std::vector<std::string_view>& GetStrings() {
  static const std::vector<std::string_view> strings = [] {
    std::vector<std::string_view> result;
    for (std::size_t at = 0; at < kStrings.size();) {
      // For the last text find returns npos, which min cuts to the length of the literal; the next
      // position then lies past the end and stops the loop.
      const std::size_t end = std::min(kStrings.find(' ', at), kStrings.size());
      result.push_back(kStrings.substr(at, end - at));
      at = end + 1;
    }
    return result;
  }();
  return strings;
}

}  // namespace

// A number of 391 or more gives an empty view, not an error.
std::string_view GFGetCFFStandardString(std::size_t number) {
  return number < GetStrings().size() ? GetStrings()[number] : std::string_view();
}

// The map is filled once, on the first call, and its keys are views into kStrings. The comparison
// is exact, so case matters: "A" and "a" have different numbers.
int GFFindCFFStandardString(std::string_view text) {
  static const std::unordered_map<std::string_view, int> numbers = [] {
    std::unordered_map<std::string_view, int> result;
    for (std::size_t i = 0; i < GetStrings().size(); ++i) result.emplace(GetStrings()[i], static_cast<int>(i));
    return result;
  }();
  const auto found = numbers.find(text);
  return found == numbers.end() ? -1 : found->second;
}

// The entry at index i is the name of glyph i, with .notdef at index 0. A number other than 0, 1
// and 2 gives an empty list.
std::vector<std::uint16_t> GFGetCFFPredefinedCharset(int number) {
  std::vector<std::uint16_t> glyphs;
  const auto add = [&](std::span<const Range> ranges) {
    for (const Range& range : ranges) {
      // The counter is wider than the bounds, so that even a range up to 65535 would end; a
      // counter of 16 bits would wrap to 0 there.
      for (std::uint32_t i = range.first; i <= range.last; ++i) glyphs.push_back(static_cast<std::uint16_t>(i));
    }
  };
  if (number == 0) add(kISOAdobe);
  if (number == 1) add(kExpert);
  if (number == 2) add(kExpertSubset);
  return glyphs;
}

/*
 * Gives the readable name of a font vendor for the four-character mark in the table OS/2. The
 * marks lie in a constant table whose order is checked while compiling, and the lookup is a binary
 * search that relies on this order. An unknown mark gives null, so callers must be ready for that.
 */
#include <algorithm>
#include <iterator>

#include "FontLayer/fonts/GFSFNT.h"

namespace {

// Marks shorter than four characters are filled up with spaces, as in "HP  ". The names are string
// literals, so a pointer to one stays valid as long as the program runs.
struct Vendor {
  std::string_view mark;
  const char* name;
};

// Sorted by the mark, as registered for the table OS/2.
constexpr Vendor kVendors[] = {
    {"1ASC", "Ascender Corporation"},
    {"2REB", "2Rebels"},
    {"3IP ", "Three Islands Press"},
    {"ADBE", "Adobe"},
    {"AGFA", "Monotype Imaging (Agfa)"},
    {"ALTS", "Altsys"},
    {"APPL", "Apple"},
    {"ARPH", "Arphic Technology"},
    {"ATEC", "Alltype"},
    {"ATF ", "American Type Founders"},
    {"AZLS", "Azalea Software"},
    {"B&H ", "Bigelow & Holmes"},
    {"BARS", "CIA (Bar Codes) UK"},
    {"BERT", "Berthold"},
    {"BITM", "Bitmap Software"},
    {"BITS", "Bitstream"},
    {"CANO", "Canon"},
    {"CASL", "H.W. Caslon & Company"},
    {"COOL", "Cool Fonts"},
    {"DAMA", "Dalton Maag"},
    {"DTC ", "Digital Typeface Corporation"},
    {"DTL ", "Dutch Type Library"},
    {"DYNA", "DynaComware"},
    {"EFF ", "Electronic Font Foundry"},
    {"ELSE", "Elseware Corporation"},
    {"EMGR", "Emigre"},
    {"EPSN", "Epson"},
    {"ERIK", "E-Signature"},
    {"FONT", "Font Source"},
    {"FSI ", "FSI FontShop International"},
    {"FTFT", "FontFont"},
    {"FTH ", "FontHaus"},
    {"GARO", "Garoglio"},
    {"GLYF", "Glyph Systems"},
    {"GOOG", "Google"},
    {"GPI ", "Gamma Productions"},
    {"H&FJ", "Hoefler & Frere-Jones"},
    {"HP  ", "Hewlett-Packard"},
    {"HY  ", "HanYang Information & Communication"},
    {"IBM ", "IBM"},
    {"IDEE", "IDEE TYPOGRAPHICA"},
    {"IMPR", "Impress"},
    {"ITC ", "International Typeface Corporation"},
    {"ITF ", "International TypeFounders"},
    {"JPTT", "Jeremy Tankard Typography"},
    {"KLIM", "Klim Typographic Design"},
    {"LANS", "Lanston Type Company"},
    {"LARA", "Larabiefonts"},
    {"LEAF", "Interleaf"},
    {"LETR", "Letraset"},
    {"LGX ", "Logix Research Institute"},
    {"LING", "Linguist's Software"},
    {"LINO", "Linotype"},
    {"LP  ", "LetterPerfect Fonts"},
    {"LTRX", "Lighttracks"},
    {"MACR", "Macromedia"},
    {"MONO", "Monotype Imaging"},
    {"MS  ", "Microsoft"},
    {"MT  ", "Monotype Imaging"},
    {"NEC ", "NEC Corporation"},
    {"P22 ", "P22"},
    {"PARA", "ParaType"},
    {"PTF ", "Porchez Typofonderie"},
    {"PYRS", "Fontlab"},
    {"PfEd", "FontForge"},
    {"RICO", "Ricoh"},
    {"SAX ", "s.a.x. Software"},
    {"SIL ", "SIL International"},
    {"SKZ ", "Celtic Lady's Fonts"},
    {"STF ", "Brian Sooy & Co + Sooy Type Foundry"},
    {"STOR", "Storm Type Foundry"},
    {"SWFT", "Swfte International"},
    {"TILD", "SIA Tilde"},
    {"TIRO", "Tiro Typeworks"},
    {"TYPA", "Typadelic"},
    {"TYPR", "Type Project"},
    {"URW ", "URW"},
    {"VKP ", "Vijay K. Patel"},
    {"WM  ", "Webmakers India"},
    {"XFC ", "Xerox Font Services"},
    {"Y&Y ", "Y&Y"},
    {"ZSFT", "ZSoft"},
};
// The order is that of the bytes: digits come before capitals and capitals before small letters,
// which is why "PYRS" stands before "PfEd". A row added in the wrong place stops the build here;
// otherwise the binary search could miss marks that are in the table.
static_assert(std::is_sorted(std::begin(kVendors), std::end(kVendors),
                             [](const Vendor& a, const Vendor& b) { return a.mark < b.mark; }));

}  // namespace

// The search ends at the first mark that isn't less than the wanted one, which needn't be equal.
// "HP" without its spaces ends at "HP  " and gives null; "ZZZZ" runs past the last row, so the end
// is tested before the mark is read.
const char* GFGetVendorName(std::string_view mark) {
  const auto found =
      std::lower_bound(std::begin(kVendors), std::end(kVendors), mark,
                       [](const Vendor& vendor, std::string_view wanted) { return vendor.mark < wanted; });
  return found != std::end(kVendors) && found->mark == mark ? found->name : nullptr;
}

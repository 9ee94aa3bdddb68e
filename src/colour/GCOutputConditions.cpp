/*
 * Publishes a table of printing conditions as numbered message texts and answers questions about
 * them from those texts. Registration spreads each row over five number blocks, three in the
 * neutral message table and two in the English one. The later functions read the message tables
 * and not the array, so registration has to come first. The neutral identifiers decide what is a
 * row, for the English texts too. Conditions in the second, shorter list have no number and can
 * only be recognised by name.
 */
#include "colour/GCOutputConditions.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

// The bases lie 100 apart, so a block has room for 100 rows before its numbers run into the next
// block. The table below fills 71 of them, 0 to 70. Row 36, FOGRA27, has its identifier at 500036,
// its registry name at 500136, its shown name at 500236, its information at 500336 and its colour
// space at 500436.
constexpr std::int32_t kIdentifiers = 500000;
constexpr std::int32_t kRegistryNames = 500100;
constexpr std::int32_t kShownNames = 500200;
constexpr std::int32_t kInformation = 500300;
constexpr std::int32_t kColorSpaces = 500400;

struct Condition {
  const char* identifier;
  const char* information;  // null: nothing more is known than the identifier
};

// The position of a row is its number in all five blocks. Moving or removing a row would make the
// numbers behind it mean other conditions, and an empty identifier would end the count there and
// hide the rows that follow.
const Condition kConditions[] = {
    {"CGATS TR 001", "CGATS TR 001 \nSWOP (Publication) printing in USA"},
    {"OF-COM-PO-P1-F60",
     "Commercial offset, positive plates, paper type 1 (gloss-coated, wood-free), screen frequency 60/cm"},
    {"OF-COM-PO-P2-F60",
     "Commercial offset, positive plates, paper type 2 (matte-coated, wood-free), screen frequency 60/cm"},
    {"OF-COM-PO-P3-F60",
     "Commercial offset, positive plates, paper type 3 (gloss-coated, web), screen frequency 60/cm"},
    {"OF-COM-PO-P4-F60", "Commercial offset, positive plates, paper type 4 (uncoated, white), screen frequency 60/cm"},
    {"OF-COM-NE-P1-F60",
     "Commercial offset, negative plates, paper type 1 (gloss-coated, wood-free), screen frequency 60/cm"},
    {"OF-COM-NE-P2-F60",
     "Commercial offset, negative plates, paper type 2 (matte-coated, wood-free), screen frequency 60/cm"},
    {"OF-COM-NE-P3-F60",
     "Commercial offset, negative plates, paper type 3 (gloss-coated, web), screen frequency 60/cm"},
    {"OF-COM-NE-P4-F60", "Commercial offset, negative plates, paper type 4 (uncoated, white), screen frequency 60/cm"},
    {"SC-GC2-CO-F30", nullptr},
    {"NW-NE F40", "Newspaper printing, negative plates, screen frequency 40/cm"},
    {"FOGRA1", nullptr},
    {"FOGRA2", nullptr},
    {"FOGRA3", nullptr},
    {"FOGRA4", nullptr},
    {"FOGRA5", nullptr},
    {"FOGRA6", nullptr},
    {"FOGRA7", nullptr},
    {"FOGRA8", nullptr},
    {"FOGRA9", nullptr},
    {"FOGRA11", nullptr},
    {"FOGRA12", nullptr},
    {"FOGRA13", nullptr},
    {"FOGRA14", nullptr},
    {"FOGRA15", nullptr},
    {"FOGRA16", nullptr},
    {"FOGRA17", nullptr},
    {"FOGRA18", nullptr},
    {"FOGRA19", nullptr},
    {"FOGRA20", nullptr},
    {"FOGRA21", nullptr},
    {"FOGRA22", nullptr},
    {"FOGRA23", nullptr},
    {"FOGRA24", nullptr},
    {"FOGRA25", nullptr},
    {"FOGRA26", nullptr},
    {"FOGRA27",
     "Offset commercial and specialty printing according to ISO 12647-2, paper type 1 or 2 (gloss or matte coated "
     "offset, 115 g/m2), screen frequency 60/cm"},
    {"FOGRA28",
     "Offset commercial and specialty printing according to ISO 12647-2, paper type 3 (gloss coated web), screen "
     "frequency 60/cm"},
    {"FOGRA29",
     "Offset commercial and specialty printing according to ISO 12647-2, paper type 4 (uncoated white offset), screen "
     "frequency 60/cm"},
    {"FOGRA30",
     "Offset commercial and specialty printing according to ISO 12647-2, paper type 5 (uncoated yellowish offset), "
     "screen frequency 60/cm"},
    {"FOGRA31", "Continuous forms printing, coated paper"},
    {"FOGRA32", "Continuous forms printing, uncoated paper"},
    {"FOGRA33", nullptr},
    {"FOGRA34", nullptr},
    {"FOGRA35", nullptr},
    {"FOGRA36", nullptr},
    {"FOGRA37", nullptr},
    {"FOGRA38", nullptr},
    {"IFRA22", "Newspaper printing according to ISO 12647-3, tone value increase 22 %, screen frequency 40/cm"},
    {"IFRA28", "Newspaper printing according to ISO 12647-3, tone value increase 28 %, screen frequency 40/cm"},
    {"IFRA26", "Newspaper printing according to ISO 12647-3, tone value increase 26 %, screen frequency 40/cm"},
    {"IFRA30", "Newspaper printing according to ISO 12647-3, tone value increase 30 %, screen frequency 40/cm"},
    {"JC200103", "Japan Color 2001, sheet-fed offset printing on coated paper"},
    {"JC200104", "Japan Color 2001, sheet-fed offset printing on uncoated paper"},
    {"JCN2002", "Japan Color 2002, newspaper printing"},
    {"JCW2003", "Japan Web Coated 2003, web offset printing of advertisements on coated paper"},
    {"FOGRA39",
     "OFCOM. ISO 12647-2:2004 / Amd 1, Offset commercial and specialty printing according to ISO 12647-2, paper type 1 "
     "or 2 (gloss or matte coated offset, 115 g/m2), screen frequency 60/cm."},
    {"FOGRA40",
     "Offset commercial and specialty printing according to ISO 12647-2, super-calendered paper, screen frequency "
     "60/cm"},
    {"EUROSB104", nullptr},
    {"EUROSB204", nullptr},
    {"CGATS TR 006", "ANSI CGATS/SWOP TR 006-2007\nGRACoL® proofing and printing on U.S. Grade 1 coated paper"},
    {"CGATS TR 003",
     "ANSI CGATS/SWOP TR 003-2007\nSWOP® proofing and printing on U.S. Grade 3 coated publication paper"},
    {"CGATS TR 005",
     "ANSI CGATS/SWOP TR 005-2007\nSWOP® proofing and printing on U.S. Grade 5 coated publication paper"},
    {"CGATS TR 002", "CGATS TR 002\nSNAP coldset offset printing on newsprint in USA"},
    {"FOGRA41",
     "Offset commercial and specialty printing according to ISO 12647-2, machine-finished coated paper, screen "
     "frequency 60/cm"},
    {"FOGRA42",
     "Offset commercial and specialty printing according to ISO 12647-2, standard newsprint, heatset web offset, "
     "screen "
     "frequency 60/cm"},
    {"FOGRA43",
     "Offset commercial and specialty printing according to ISO 12647-2, paper type 1 or 2 (gloss or matte coated "
     "offset, 115 g/m2), non-periodic screen"},
    {"FOGRA44",
     "Offset commercial and specialty printing according to ISO 12647-2, paper type 4 (uncoated white offset), "
     "non-periodic screen"},
    {"FOGRA45",
     "Offset commercial and specialty printing according to ISO 12647-2, improved light-weight coated paper, screen "
     "frequency 60/cm"},
    {"FOGRA46",
     "Offset commercial and specialty printing according to ISO 12647-2, standard light-weight coated paper, screen "
     "frequency 60/cm"},
    {"FOGRA47",
     "Offset commercial and specialty printing according to ISO 12647-2, paper type 4 (uncoated white offset), screen "
     "frequency 60/cm"},
};

// Registered since. They are no rows, since stored settings mean a condition of one's own by a number behind the last.
constexpr std::string_view kNewerConditions[] = {
    "FOGRA48",       "FOGRA49",       "FOGRA50",       "FOGRA51",       "FOGRA52",       "FOGRA53",
    "FOGRA54",       "FOGRA56",       "FOGRA57",       "FOGRA59",       "FOGRA60",       "CGATS21_CRPC1",
    "CGATS21_CRPC2", "CGATS21_CRPC3", "CGATS21_CRPC4", "CGATS21_CRPC5", "CGATS21_CRPC6", "CGATS21_CRPC7"};

// The callers that walk the rows take an empty text as the sign that the number is not in use.
const GString& GetNeutralText(std::int32_t number) {
  static const GString neutral("Neutral");
  return LookupMessageForLanguage(neutral, static_cast<std::uint32_t>(number));
}

// Counts the registered identifiers anew on each call, except for a negative index, which is
// refused before the count.
bool IsRow(std::int32_t index) { return index >= 0 && index < GCCountNeutralTextsFrom500000(); }

// -1 is tested first, since it stands for no condition at all and must not give the other text.
// With 71 rows, index 36 gives the text at base + 36, while 71 and -2 give the other text.
GString GetText(std::int32_t base, std::int32_t index, const GString& other) {
  if (index == -1) return GString();
  return IsRow(index) ? GetNeutralText(base + index) : other;
}

}  // namespace

void GCRegisterOutputConditions() {
  struct Texts {
    std::vector<std::string> information;
    std::vector<GMessageRecord> neutral;
    std::vector<GMessageRecord> english;
  };
  // Built on the first call only; a later call registers the same arrays again.
  static const Texts texts = [] {  // the message tables borrow them
    Texts made;
    // The English records keep c_str() pointers into these strings. Growing the vector would move
    // the strings, and a short one may hold its characters inside the object, so its pointer would
    // dangle. With the room reserved, no push_back moves them.
    made.information.reserve(std::size(kConditions));
    for (std::int32_t i = 0; i < static_cast<std::int32_t>(std::size(kConditions)); ++i) {
      const Condition& row = kConditions[i];
      // A row without information gets its identifier, a space and a line break, so FOGRA1 becomes
      // "FOGRA1 \n" and no information text is empty.
      made.information.push_back(row.information ? row.information : std::string(row.identifier) + " \n");
      // Texts that must compare equal in every language go to the neutral table, the two that are
      // shown to the English one. 71 rows make 213 neutral and 142 English records.
      made.neutral.push_back({kIdentifiers + i, row.identifier});
      made.neutral.push_back({kRegistryNames + i, kGCICCRegistry});
      made.neutral.push_back({kColorSpaces + i, "CMYK"});
      made.english.push_back({kShownNames + i, row.identifier});
      made.english.push_back({kInformation + i, made.information.back().c_str()});
    }
    // Leaving the lambda doesn't disturb the pointers: the vector is built in place or moved, and
    // a move hands over its buffer with the strings where they are.
    return made;
  }();
  RegisterMessageTable("Neutral", "UTF8Encoding", texts.neutral.data(),
                       static_cast<std::int32_t>(texts.neutral.size()));
  RegisterMessageTable("enUS", "UTF8Encoding", texts.english.data(), static_cast<std::int32_t>(texts.english.size()));
}

// Looks the identifiers up one by one from 500000 and stops at the first empty one; with rows 0 to
// 70 registered that is 500071, and the answer is 71.
std::int32_t GCCountNeutralTextsFrom500000() {
  std::int32_t count = 0;
  while (!GetNeutralText(kIdentifiers + count).IsEmpty()) ++count;
  return count;
}

std::int32_t GCFindOutputCondition(const GString& identifier, const GString& registryName) {
  for (std::int32_t i = 0;; ++i) {
    const GString& text = GetNeutralText(kIdentifiers + i);
    // The end is tested before the comparison, so an empty identifier is never found but gives -1.
    if (text.IsEmpty()) return -1;
    // A row with the right identifier under another registry name is passed over, and the search
    // goes on.
    if (text == identifier && GetNeutralText(kRegistryNames + i) == registryName) return i;
  }
}

// The identifier must match an entry exactly. Under the ICC's registry name FOGRA51 gives true,
// but FOGRA39 gives false, because it is a row and not in this list.
bool GCIsNewerOutputCondition(const GString& identifier, const GString& registryName) {
  return registryName == GString(kGCICCRegistry) && std::ranges::count(kNewerConditions, identifier.ToUTF8()) > 0;
}

GString GCGetRegisteredIdentifier(std::int32_t index, const GString& other) {
  return GetText(kIdentifiers, index, other);
}

GString GCGetRegisteredRegistryName(std::int32_t index, const GString& other) {
  return GetText(kRegistryNames, index, other);
}

GString GCGetRegisteredColorSpace(std::int32_t index, const GString& other) {
  return GetText(kColorSpaces, index, other);
}

// Shown names are not in the neutral table, so a row's name comes from LookupMessage, which is
// given no language here. Whether the index is a row is still judged by the neutral identifiers.
// GetText is left with the cases that are no row: empty for -1, else the other text.
GString GCGetRegisteredShownName(std::int32_t index, const GString& other) {
  return IsRow(index) ? LookupMessage(kShownNames + index) : GetText(kShownNames, index, other);
}

// Chosen in the same way as the shown name. The text can contain line breaks, as that of row 0
// does between the identifier and the description.
GString GCGetRegisteredInformation(std::int32_t index, const GString& other) {
  return IsRow(index) ? LookupMessage(kInformation + index) : GetText(kInformation, index, other);
}

/*
 * Looks up which numbers a parameter of a selector may take and puts them into words. The lookup
 * compares the parameter's name with the words of each row and prefers a row for the selector's
 * own ID to a general one. The row it finds can then write out its numbers in the order of the
 * table. The tables are built on the first call and don't change afterwards, so a pointer from the
 * lookup stays good.
 */
#include "tools/profile-text/SelectorNumbers.h"

#include <algorithm>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

// Three meanings give "fill (1), stroke (2) or either (3)", a single one stands alone and an empty
// list gives an empty text. The last one is known by its address, so the loop has to take
// references: with copies, "or" would never appear.
std::string SelectorNumber::Show() const {
  std::string shown;
  for (const Meaning& meaning : meanings) {
    if (!shown.empty()) shown += &meaning == &meanings.back() ? " or " : ", ";
    shown.append(meaning.text) += " (" + std::to_string(meaning.number) + ')';
  }
  return shown;
}

// The texts are views of string literals. One put together at run time must not go in here, as the
// view would outlive it.
const std::vector<SelectorNumber>& GetSelectorNumbers() {
  using Meanings = std::vector<SelectorNumber::Meaning>;
  static const Meanings kBoxes = {{1, "media"}, {2, "crop"}, {3, "art"}, {4, "trim"}, {5, "bleed box"}};
  // Some texts read on from the one before, since Show() keeps this order: "middle of the left
  // (5), of the upper (6), of the right (7) or of the lower edge (8)". Sorting them would break
  // the phrase.
  static const Meanings kPlaces = {{0, "middle"},       {1, "lower left"},         {2, "upper left"},
                                   {3, "lower right"},  {4, "upper right corner"}, {5, "middle of the left"},
                                   {6, "of the upper"}, {7, "of the right"},       {8, "of the lower edge"}};
  static const Meanings kOrder = {{1, "smaller"},   {2, "at most"},  {3, "equal"},
                                  {4, "not equal"}, {5, "at least"}, {6, "larger"}};
  // The same comparisons under other numbers: 2 is "at most" above, "larger" here and "smaller" in
  // the next list. A row with the wrong list would explain its numbers wrongly.
  static const Meanings kOtherOrder = {{1, "smaller"}, {2, "larger"},    {3, "at most"},
                                       {4, "equal"},   {5, "not equal"}, {6, "at least"}};
  static const Meanings kRelations = {{0, "not equal"}, {1, "equal"},  {2, "smaller"},
                                      {3, "at most"},   {4, "larger"}, {5, "at least"}};
  static const Meanings kOutside = {{0, "nothing else"}, {1, "all that lies elsewhere, too"}};
  static const Meanings kSources = {{0, "what was changed last"}, {1, "XMP"}, {2, "Info"}, {3, "both"}, {4, "any"}};
  static const Meanings kFamilies = {{0, "gray"},           {1, "RGB"},      {2, "CMYK"},        {3, "calibrated gray"},
                                     {4, "calibrated RGB"}, {5, "Lab"},      {6, "ICC profile"}, {7, "DeviceN"},
                                     {8, "spot color"},     {9, "NChannel"}, {10, "palette"},    {11, "gradient"}};
  // 4335 shares its keys with 2104 but not the numbers: 3 is "Lab" here and "calibrated gray"
  // among the families.
  static const Meanings kProfiles = {{0, "gray"}, {1, "RGB"}, {2, "CMYK"}, {3, "Lab"}};
  static const std::vector<SelectorNumber> kNumbers = {
      {0, "Operator CompareOperator CompareOperation", kOrder},
      {0, "PageBox PageBox2 PageBoxType PageBoxType1 PageBoxType2 BoxType ReferenceBox", kBoxes},
      {1227, "ImageType", {{1, "1 bit"}, {2, "gray"}, {3, "color"}, {4, "stencil mask"}, {5, "palette"}}},
      {1229, "CheckWhat", {{1, "fill"}, {2, "stroke"}, {3, "either"}}},
      {1229,
       "ColorSpaceType",
       {{520, "gray"},
        {513, "RGB"},
        {514, "CMYK"},
        {1032, "calibrated gray"},
        {1025, "calibrated RGB"},
        {1152, "CMYK with an ICC profile"},
        {32, "spot color"},
        {64, "DeviceN"}}},
      {1231,
       "SpecialPageType",
       {{1, "first"}, {2, "last"}, {3, "all, even or odd pages"}, {4, "a range"}, {5, "all by their number"}}},
      {2004, "AreaAnchor ReferenceBoxAnchor", kPlaces},
      {2004,
       "HitType",
       {{0, "inside"}, {1, "inside or across the edge"}, {2, "outside"}, {3, "not inside"}, {4, "covering"}}},
      {2004, "Use", {{0, "PageBox"}, {1, "bleed, art or trim box"}, {2, "Rect"}, {3, "Area"}, {4, "art or trim box"}}},
      {2053, "Direction", {{1, "width"}, {2, "height"}}},
      {2091,
       "Type",
       {{0, "none"}, {1, "halftone that PDF/X forbids"}, {2, "transfer function"}, {3, "halftone phase"}}},
      {2104, "PopupTextFill PopupTextStroke PopupImageFill", kFamilies},
      {3100,
       "InfoType",
       {{1, "title"}, {2, "subject"}, {3, "author"}, {4, "keywords"}, {5, "producer"}, {6, "creator"}}},
      {3100,
       "Operation",
       {{1, "equals"}, {2, "does not equal"}, {3, "is empty"}, {4, "contains"}, {5, "does not contain"}}},
      {3100, "ReadFrom", kSources},
      {3109, "ReadFrom", kSources},
      {3109, "TrappedFlagCondition", {{1, "unknown"}, {2, "trapped"}, {3, "not trapped"}}},
      {3118,
       "SelectOption",
       {{666, "defined or not"}, {667, "defined and different"}, {668, "too large"}, {669, "distance of the bleed"}}},
      {3142, "Operator", kOtherOrder},
      {3206,
       "Version",
       {{5, "PDF 1.1"},
        {6, "1.2"},
        {7, "1.3"},
        {8, "1.4"},
        {9, "1.5"},
        {11, "1.6"},
        {13, "1.7"},
        {1, "that of Acrobat 2.1"},
        {2, "3"},
        {3, "4"},
        {4, "5"},
        {10, "6"},
        {12, "7"},
        {14, "8"}}},
      {4211,
       "Action",
       {{0, "upright"}, {1, "landscape"}, {2, "unlike the first page"}, {3, "like most"}, {4, "all if alike"}}},
      {4212, "SelectType", {{0, "another size"}, {1, "the same size"}}},
      {4220, "SelectTypeWidth SelectTypeHeight", kRelations},
      {4229, "ArtificialType", {{1, "bold"}, {2, "italic"}, {3, "outline"}}},
      {4334, "CompareOperator", kOtherOrder},
      {4335, "PopupTextFill PopupTextStroke PopupImageFill", kProfiles},
      {4360,
       "SelectType",
       {{1, "in layers"}, {2, "in none"}, {4, "shown"}, {8, "hidden"}, {16, "also shown"}, {32, "also hidden"}}},
      {4376, "DeviceNType", {{1, "DeviceN"}, {2, "NChannel"}, {3, "both"}}},
      {4390, "BlendModeValues", {{0, "in one of these modes"}, {1, "in another"}}},
      {4521, "CheckType", {{0, "tagged"}, {1, "tagged with ICCSpace"}, {2, "not tagged"}}},
      {4521, "FillStrokeType", {{0, "fill"}, {1, "stroke"}, {2, "both"}}},
      {4733, "CheckWhat", {{1, "fill"}, {2, "stroke"}, {3, "either"}}},
      {4754, "SelectAction", kOutside},
      {4760, "ThinObjectType", {{0, "lines"}, {1, "filled rectangles"}}},
      {4769, "SelectAction", {{0, "selects the contents"}, {1, "leaves them out"}}},
      {4814, "SelectAction", kOutside},
      {4825,
       "Group",
       {{0, "structural"},
        {1, "dimensions"},
        {2, "braille"},
        {3, "legend"},
        {4, "positions"},
        {5, "white"},
        {6, "varnish"}}}};
  return kNumbers;
}

// A row with the visitor's ID wins wherever it stands. For CompareOperator of 4334 the general row
// is found first and its own replaces it later; a general row counts only while nothing is found.
const SelectorNumber* FindSelectorNumber(const GOVisitorBase& visitor, std::string_view key) {
  // This has to come first, since the general rows match by key alone and would be found for other
  // visitors, too.
  if (visitor.GetVisitorFamily() != GOVFamily::kSelect) return nullptr;
  const SelectorNumber* found = nullptr;
  for (const SelectorNumber& row : GetSelectorNumbers()) {
    if (IsAmong(row.keys, key) && (row.selector == visitor.GetVisitorID() || (row.selector == 0 && !found)))
      found = &row;
  }
  return found;
}

// The blanks around both make only whole words match, the first and last included: "PageBox" isn't
// found in "PageBoxType1". Case matters. An empty word is refused up front, as its two blanks
// would be found in an empty list.
bool IsAmong(std::string_view words, std::string_view word) {
  return !word.empty() && (' ' + std::string(words) + ' ').find(' ' + std::string(word) + ' ') != std::string::npos;
}

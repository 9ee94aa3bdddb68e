/*
 * Translates the old keys for colours into steps that check colour types and ink coverage or
 * convert colours. The conversion to CMYK is split: one row without keys of its own gathers the
 * families of all items that are on and converts them together, and further rows with the same
 * keys then deal with the colour spaces of transparency groups. Templates bind a colour type or a
 * set of allowed colours to a function, as a row can hold no further arguments.
 */
#include <optional>

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckCMYKInkCoverage.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckInkCoverage.h"

namespace {

enum OldColorSection : std::int32_t { kOtherColors = 1007, kColors = 1008 };

using Type = GOVSelectColorType;

template <Type::ColorType... kTypes>
void CheckUse(GmtOldKeys&, GpetList& list) {
  (list.Check<GOVCheckColorType>(Type::kAnyObject, kTypes), ...);
}
// As the blending space of a transparency group, too.
template <Type::ColorType... kTypes>
void CheckUseEverywhere(GmtOldKeys& keys, GpetList& list) {
  // Objects come first, then groups, with one check per type: two types, as for item 11001, make
  // four checks.
  CheckUse<kTypes...>(keys, list);
  (list.Check<GOVCheckColorType>(Type::kTransparencyGroups, kTypes), ...);
}

// Does the work of CheckUseEverywhere for RGB, written out because each of its two checks has to
// be told by 40103 whether ICC colours count as well.
void CheckRGB(GmtOldKeys& keys, GpetList& list) {
  for (const auto elements : {Type::kAnyObject, Type::kTransparencyGroups}) {
    list.Check<GOVCheckColorType>(elements, Type::kRGB).SetSpecialColorRangeIncludesICC(keys.On(40103));
  }
}

template <Type::ColorType kType>
void CheckImpure(GmtOldKeys&, GpetList& list) {
  GpetCheckImpure(list, kType);
}

template <GpetAllowedColors kAllowed>
void CheckOtherColors(GmtOldKeys&, GpetList& list) {
  // One check for each colour that the allowed set leaves out. ConvertOtherColors starts from the
  // same set, so the check and the fix of an item agree on what is unwanted.
  for (const auto type : GpetGetOtherColors(kAllowed)) list.Check<GOVCheckColorType>(Type::kAnyObject, type);
}
template <GpetAllowedColors kAllowed>
void ConvertOtherColors(GmtOldKeys&, GpetList& list) {
  GpetConvertOtherColors(list, kAllowed);
}

// Appends one of two checks: with 40101 set for the page, the coverage of the page, otherwise that
// of the CMYK colours of single objects. The limit in 11005 serves both.
void CheckInkCoverage(GmtOldKeys& keys, GpetList& list) {
  const bool onPage = keys.Map(40101, {false, true}), onlyInBox = keys.On(11006);
  // The box in 11007 counts only with 11006 on. Otherwise the page check gets the media box, and
  // the check of objects selects everything and needs no box.
  const GOPage::PageBoxType box = onlyInBox ? keys.Box(11007) : GOPage::kMediaBox;
  const std::int32_t limit = keys.Long(11005);
  if (onPage) {
    list.All();
    list.Check<GOVCheckInkCoverage>(limit, GComparatorBase::Greater, keys.Real(40102), box)
        .SetFailureMode(list.GetLogging().mode);
    return;
  }
  if (onlyInBox) {
    GpetSelectPartlyInside(list, box, /*withAnnotations=*/false, /*withClips=*/false);
  } else {
    list.All();
  }
  // 36001 is read only if 36000 is on; otherwise the check gets 0 along with the flag that turns
  // the area off.
  const bool withArea = keys.On(36000);
  list.Check<GOVCheckCMYKInkCoverage>(limit, GOVCheckCMYKInkCoverage::Selector::kGreater, withArea,
                                      withArea ? keys.Real(36001) : 0);
}

// All in one table: what one rule has made is no matter for the others.
void ConvertToCMYK(GmtOldKeys& keys, GpetList& list) {
  using Rule = GOVColorRemapData;
  // The two keys are those of an item and its fix, and both must be on for the family to be
  // converted.
  struct Conversion {
    std::int32_t item, fix;
    Rule::Family family;
    std::optional<Type::ColorType> groups;  // that change, too
  };
  // Item 11001 stands for two families, so with 11001 and 11201 on both kCalRGB and kCalGray are
  // converted. Lab has no group type, and accordingly no row for group spaces in kColorFixRows.
  constexpr Conversion kConversions[] = {{11000, 11200, Rule::kDeviceRGB, Type::kRGB},
                                         {11001, 11201, Rule::kCalRGB, Type::kCalibratedRGB},
                                         {11001, 11201, Rule::kCalGray, Type::kCalibratedGray},
                                         {11002, 11202, Rule::kLab, std::nullopt},
                                         {11003, 11203, Rule::kICCBased, Type::kICCBased}};
  std::vector<Rule::Family> families;
  for (const Conversion& each : kConversions) {
    // The row of this function has no keys, so nothing else has asked for them.
    if (!keys.On(each.item) || !keys.On(each.fix)) continue;
    families.push_back(each.family);
    // The last argument is true just for device RGB with 40103 on; the other families ignore that
    // key.
    if (each.groups) GpetKeepLightBlends(list, *each.groups, each.family == Rule::kDeviceRGB && keys.On(40103));
  }
  GpetConvertToCMYK(list, families);
}

using enum GmtOldRow::Shape;
using enum GpetScope;

constexpr GmtOldRow kOtherColorFixRows[] = {
    {kFix, kOtherColors, 10000, 10200, kOwn, ConvertOtherColors<GpetAllowedColors::kGrayAndRGB>},
    {kFix, kOtherColors, 10001, 10201, kOwn, ConvertOtherColors<GpetAllowedColors::kCalibrated>},
};

// The rows for 11000, 11001 and 11003 repeat keys that ConvertToCMYK reads itself. They add what
// its table of families does not cover, above all the spaces of groups.
constexpr GmtOldRow kColorFixRows[] = {
    {kFix, kColors, 11011, 11205, kOwn, [](GmtOldKeys&, GpetList& list) { GpetFixImpureBlack(list); }},
    {kFix, kColors, 11010, 11204, kOwn, [](GmtOldKeys&, GpetList& list) { GpetFixImpureGray(list); }},
    {kFreeFix, kColors, kNoOldKey, kNoOldKey, kAll, ConvertToCMYK},
    {kFix, kColors, 11000, 11200, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // With ICC colours counted as RGB, tagged RGB is converted too. As the scope is kOwn,
       // everything has to be selected for it first.
       if (keys.On(40103)) {
         list.All();
         GpetConvertTaggedRGB(list);
       }
       GpetConvertGroupSpaces(list, Type::kRGB, keys.On(40103));
     }},
    {kFix, kColors, 11001, 11201, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       GpetConvertGroupSpaces(list, Type::kCalibratedGray);
       GpetConvertGroupSpaces(list, Type::kCalibratedRGB);
     }},
    {kFix, kColors, 11003, 11203, kOwn,
     [](GmtOldKeys&, GpetList& list) { GpetConvertGroupSpaces(list, Type::kICCBased); }},
};

constexpr GmtOldRow kColorCheckRows[] = {
    {kCheck, kColors, 11000, kNoOldKey, kAll, CheckRGB},
    {kCheck, kColors, 11001, kNoOldKey, kAll, CheckUseEverywhere<Type::kCalibratedGray, Type::kCalibratedRGB>},
    {kCheck, kColors, 11002, kNoOldKey, kAll, CheckUse<Type::kLab>},
    {kCheck, kColors, 11003, kNoOldKey, kAll, CheckUseEverywhere<Type::kICCBased>},
    {kCheck, kColors, 11008, kNoOldKey, kAll, CheckUse<Type::kPatternOrShading>},
    {kCheck, kColors, 11009, kNoOldKey, kAll, CheckUse<Type::kIndexed>},
    {kCheck, kColors, 11010, kNoOldKey, kOwn, CheckImpure<Type::kImpureGray>},
    {kCheck, kColors, 11011, kNoOldKey, kOwn, CheckImpure<Type::kImpureBlack>},
    {kCheck, kColors, 11004, kNoOldKey, kOwn, CheckInkCoverage},
    {kCheck, kOtherColors, 10000, kNoOldKey, kAll, CheckOtherColors<GpetAllowedColors::kGrayAndRGB>},
    {kCheck, kOtherColors, 10001, kNoOldKey, kAll, CheckOtherColors<GpetAllowedColors::kCalibrated>},
};

}  // namespace

// Fixes of the two sections are handed out apart, while kGmtColorChecks has the checks of both.
constinit const GmtOldRows kGmtOtherColorFixes = kOtherColorFixRows;
constinit const GmtOldRows kGmtColorFixes = kColorFixRows;
constinit const GmtOldRows kGmtColorChecks = kColorCheckRows;

/*
 * Turns the settings for spot colours, sets of colours and ICC profiles of objects into checks and
 * fixes. Tables tie old keys to functions that read their details from GmtOldKeys and fill a
 * GpetList; ConvertVersion2 appends the rows in the order of GmtGetOldRows. Check and fix of a
 * setting mostly share a helper for the selection or the values, so that the fix works on what the
 * check reports. Tagging with output profiles also depends on the colour management of the profile
 * and can make the whole conversion lossy.
 */
#include <algorithm>

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorSet.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"
#include "PDFObjectActions/checks/spots/GOVCheckNumSeparations.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotAltSpace.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotSuffix.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorSet.h"
#include "PDFObjectActions/fixes/colour/GOVChangeDefaultColors.h"
#include "PDFObjectActions/fixes/spots/GOVChangeConvertAltToCMYK.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemapSpot.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemoveNChannel.h"
#include "PDFObjectActions/fixes/spots/GOVChangeSpotSuffix.h"

// Spot colours, sets of colours and ICC profiles of objects.
namespace {

enum OldSpotSection : std::int32_t {
  kColorsOfSpotSection = 1008,
  kSpots = 1009,
  kTags = 1010,
  kColorSet = 1011,
  kSpotNames = 1012,
  kNChannel = 1032
};

// Four spot colours, each with what it is to become.
constexpr std::int32_t kSpotNameCount = 4, kFirstSpotName = 15000, kFirstNewSpot = 15200, kNewSpotKeys = 8;

void CheckSpotNames(GmtOldKeys& keys, GpetList& list) {
  for (std::int32_t i = 0; i < kSpotNameCount; ++i) {
    // Two keys for a name, the switch and then the text: the third spot colour has 15004 and
    // 15005.
    const std::int32_t item = kFirstSpotName + 2 * i;
    if (!keys.On(item)) continue;
    // Four settings share this row, and each has its own logging. That is why the row is free and
    // has no key, and why the switch is tested here.
    GpetList checks = list.With(keys.GetLogging(item));
    GpetCheckSpotColor(checks, keys.Text(item + 1));
  }
}

void RemapSpots(GmtOldKeys& keys, GpetList& list) {
  using Fix = GOVChangeRemapSpot;
  constexpr std::int32_t kGivenColor = 1;
  for (std::int32_t i = 0; i < kSpotNameCount; ++i) {
    // Eight keys for a new colour. For the third spot colour (i = 2) the fix is switched by 15216,
    // 15217 chooses the kind of target, 15218 to 15221 hold the inks, 15222 says whether it stays
    // a spot colour, and 15223 is its new name.
    const std::int32_t item = kFirstSpotName + 2 * i, fix = kFirstNewSpot + kNewSpotKeys * i;
    if (!keys.On(item) || !keys.On(fix)) continue;
    // Any choice but 1 gives the CMYK equivalent. Only for a given colour does fix + 6 decide
    // between a spot colour and plain CMYK.
    const Fix::Target target = keys.Long(fix + 1) != kGivenColor ? Fix::kEquivalentCMYK
                               : keys.On(fix + 6)                ? Fix::kSpotColor
                                                                 : Fix::kCMYK;
    list.Fix<Fix>(keys.Text(item + 1), target,
                  Fix::Inks{keys.Real(fix + 2), keys.Real(fix + 3), keys.Real(fix + 4), keys.Real(fix + 5)},
                  keys.Text(fix + 7));
  }
}

// All of it, or what lies in a box.
void SelectForSpots(GmtOldKeys& keys, GpetList& list, std::int32_t onlyInBox, std::int32_t box) {
  if (keys.On(onlyInBox)) {
    GpetSelectPartlyInside(list, keys.Box(box), /*withAnnotations=*/false, /*withClips=*/false);
  } else {
    // The rows that call this are kOwn and must bring a selection, so the case without a box asks
    // for everything explicitly.
    list.All();
  }
}

void CheckSeparations(GmtOldKeys& keys, GpetList& list) {
  using C = GOVCheckNumSeparations;
  constexpr std::int32_t kFirstNames = 12013, kMoreNames = 12018;
  C::Exceptions exceptions;
  exceptions.process = keys.On(12010);
  exceptions.withoutInk = keys.On(38015);
  exceptions.all = keys.On(12011);
  GString names = keys.Text(kFirstNames);
  names.TrimRight();
  // The names are spread over several texts: first 12013, then 12018, 12019 and so on, as the keys
  // between belong to other settings. The first empty text ends the loop, so nothing behind a gap
  // is read. With 12012 off the list of names stays empty.
  for (std::int32_t next = kMoreNames; keys.On(12012) && !names.IsEmpty(); names = keys.Text(next++)) {
    GpetAppendSpotNames(names, exceptions.names);
  }
  SelectForSpots(keys, list, 12014, 12015);
  // The number in 12008 picks the comparison by its place in this list, so the order must stay as
  // it is. The count to compare with is in 12009.
  list.Check<C>(keys.Map(12008, {C::kAtLeast, C::kMore, C::kNotEqual, C::kEqual, C::kAtMost, C::kLess}),
                keys.Long(12009), exceptions);
}

// Two settings in one check, as strict as the stricter one.
void CheckDefaultSpaces(GmtOldKeys& keys, GpetList& list) {
  // Starts from the mildest logging, so that a setting can only make it stricter. The row has no
  // keys of its own, hence section and item are tested in the loop.
  GpetLogging logging{GrWarningLevel::kIgnore, GrAllowSignOff::kYes};
  for (const auto& [section, item] : {std::pair(kColorsOfSpotSection, 11003), {kTags, 35001}}) {
    if (!keys.On(section) || !keys.On(item)) continue;
    const GpetLogging own = keys.GetLogging(item);
    logging.mode = std::max(logging.mode, own.mode);
    // Mode and sign-off are merged apart from each other: if 11003 has the higher mode and 35001
    // forbids the sign-off, the check gets both.
    if (own.signOff == GrAllowSignOff::kNo) logging.signOff = GrAllowSignOff::kNo;
  }
  // Neither setting is on, or both are ignored. Leaving before the selection keeps the list empty.
  if (logging.mode == GrWarningLevel::kIgnore) return;
  GpetSelectICCBased(list);
  list.With(logging).Check<GOVCheckDefaultColors>();
}

GOVRequiredColors GetColorSet(GmtOldKeys& keys) {
  constexpr std::int32_t kFirstColor = 14002, kColorsEnd = 14037, kColorKeys = 7;
  GOVRequiredColors set;
  set.allowBlack = keys.On(14001);
  set.images = keys.Long(14038);
  // Five colours of seven keys each, at 14002, 14009, 14016, 14023 and 14030. The last one ends
  // with 14036; 14037 is already the switch for images.
  for (std::int32_t color = kFirstColor; color < kColorsEnd; color += kColorKeys) {
    if (!keys.On(color)) continue;
    // Inks are stored in percent: 50 under 14010 becomes 0.5 as the first ink of the second
    // colour. Its name counts only if 14014 is on, and is then read from 14015.
    const auto getInk = [&](std::int32_t place) { return keys.Real(color + place) / 100; };
    GrSnapColor& entry = set.colors.Append(GrSnapColor({getInk(1), getInk(2), getInk(3), getInk(4)}));
    if (keys.On(color + 5)) entry.SetName(GBuffer(keys.Text(color + 6).ToUTF8()));
  }
  if (!keys.On(14037)) set.LeaveImagesOut();
  return set;
}

void SelectForColorSet(const GmtOldKeys& keys, GpetList& list) {
  // Must agree with LeaveImagesOut in GetColorSet, which depends on the same key. With 14037 off,
  // the images are selected and the selection is then turned round, which leaves all other
  // objects.
  if (keys.On(14037)) return list.All();
  GpetSelectImages(list);
  list.Not();
}

void CheckColorSet(GmtOldKeys& keys, GpetList& list) {
  SelectForColorSet(keys, list);
  const GOVRequiredColors set = GetColorSet(keys);
  list.Check<GOVCheckColorSet>(set);
  if (set.IsLimited()) GpetCheckGroupsOfFewInks(list);
}

void FixColorSet(GmtOldKeys& keys, GpetList& list) {
  GOVRequiredColors set = GetColorSet(keys);
  // With images left out and no colour given, this replaces what GetColorSet has put into the set
  // for images.
  if (!keys.On(14037) && set.colors.IsEmpty()) set.images = GOVRequiredColors::kGrayImages;
  // The order matters, since a fix sees what those before it have made: first the marks, then the
  // colours of the selected objects, and the groups last.
  if (set.IsLimited()) GpetPutMarksOnAllPlates(list);
  SelectForColorSet(keys, list);
  list.Fix<GOVChangeColorSet>(set);
  if (set.IsLimited()) GpetFixGroupsOfFewInks(list);
}

// Colours can only be tagged with output profiles, or be compared to them, when there is a colour management.
template <bool kForImages>
GpetOutputProfiles GetOutputProfiles(GmtOldKeys& keys) {
  constexpr std::int32_t kConverts = GpetColorTags::kEnabled + (kForImages ? GpetColorTags::kForImages : 0);
  const auto resolve = [&](std::int32_t key) { return GmtRemapOldItemKey(keys.GetProfile(), key); };
  // A lossy conversion ends in kLossy, and GmtConvertProfileByVersion then adds no visitors to the
  // table. For images the switch is looked up under its remapped key, like the profiles below.
  if (!keys.On(kForImages ? resolve(kConverts) : kConverts)) keys.SetLossy();
  return GpetGetOutputProfiles(kForImages, [&](std::int32_t key) { return keys.ICCProfile(resolve(key)); });
}

template <bool kForImages>
bool WantsOutputProfile(const GmtOldKeys& keys) {
  // Any other value is satisfied by whatever profile an object has.
  constexpr std::int32_t kOutputProfile = 1;
  return keys.Long(kForImages ? 13003 : 13001) == kOutputProfile;
}

template <bool kForImages>
void CheckWantedTags(GmtOldKeys& keys, GpetList& list) {
  // Output profiles are fetched only when they are compared. A check for just any profile
  // therefore works without colour management and does not make the conversion lossy.
  if (WantsOutputProfile<kForImages>(keys)) {
    GpetCheckOutputTags(list, kForImages, GetOutputProfiles<kForImages>(keys));
  } else {
    GpetCheckTags(list, kForImages, /*mustHaveOne=*/true);
  }
}
template <bool kForImages>
void SetWantedTags(GmtOldKeys& keys, GpetList& list) {
  // Unlike the check, this needs the output profiles in both cases, because they are what objects
  // are tagged with. Without colour management it is lossy even if any profile would do.
  GpetSetOutputTags(list, kForImages, GetOutputProfiles<kForImages>(keys), WantsOutputProfile<kForImages>(keys));
}
template <bool kForImages>
void CheckUnwantedTags(GmtOldKeys&, GpetList& list) {
  GpetCheckTags(list, kForImages, /*mustHaveOne=*/false);
}
template <bool kForImages>
void RemoveUnwantedTags(GmtOldKeys&, GpetList& list) {
  GpetRemoveTags(list, kForImages);
}

// The stored number is taken as the enumerator itself, so the values of GOVSpotSuffix are tied to
// the old format.
GOVSpotSuffix GetSuffix(const GmtOldKeys& keys) { return static_cast<GOVSpotSuffix>(keys.Long(40100)); }

using enum GmtOldRow::Shape;
using enum GpetScope;

// Remapping by name comes first: once 12000 has converted the spot colours, a name to look for
// might be gone.
constexpr GmtOldRow kSpotFixRows[] = {
    {kFreeFix, kSpotNames, kNoOldKey, kNoOldKey, kAll, RemapSpots},
    {kFix, kSpots, 12003, 12201, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetRemoveRegistrationColor(list, keys.Box(12004)); }},
    {kFix, kSpots, 12000, 12200, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       SelectForSpots(keys, list, 12001, 12002);
       GpetConvertSpotColors(list);
     }},
    {kFix, kSpots, 12005, 12202, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Fix<GOVChangeSpotSuffix>(GetSuffix(keys)); }},
    {kFix, kSpots, 12017, 12203, kAll, GmtFix<GOVChangeConvertAltToCMYK, /*ignoreGray=*/true>},
    {kFix, kTags, 13004, 13202, kOwn, RemoveUnwantedTags<false>},
    {kFix, kTags, 13005, 13203, kOwn, RemoveUnwantedTags<true>},
    {kFix, kTags, 35001, 35003, kAll, GmtFix<GOVChangeDefaultColors>},
    {kFix, kColorSet, 14000, 14200, kOwn, FixColorSet},
    {kFix, kNChannel, 34002, 34200, kAll, GmtFix<GOVChangeRemoveNChannel>},
};

// Kept apart from kSpotFixRows because the conversion of colours runs between the two tables:
// unwanted profiles are removed before it, wanted ones are set after it.
constexpr GmtOldRow kTagFixRows[] = {
    {kFix, kTags, 13000, 13200, kOwn, SetWantedTags<false>},
    {kFix, kTags, 13002, 13201, kOwn, SetWantedTags<true>},
};

// 35001 has a fix row but no check row, as CheckDefaultSpaces reports it together with 11003. A
// row of its own would report it twice.
constexpr GmtOldRow kSpotCheckRows[] = {
    {kFreeCheck, kSpotNames, kNoOldKey, kNoOldKey, kAll, CheckSpotNames},
    {kCheck, kSpots, 12003, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetCheckRegistrationColor(list, keys.Box(12004)); }},
    {kCheck, kSpots, 12000, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       SelectForSpots(keys, list, 12001, 12002);
       list.Check<GOVCheckColorType>(GOVSelectColorType::kAnyObject, GOVSelectColorType::kSpotColor);
     }},
    {kCheck, kSpots, 12005, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckSpotSuffix>(GetSuffix(keys)); }},
    {kCheck, kSpots, 12016, kNoOldKey, kAll, [](GmtOldKeys&, GpetList& list) { GpetCheckAmbiguousSpotColors(list); }},
    {kCheck, kSpots, 12017, kNoOldKey, kAll, GmtCheck<GOVCheckSpotAltSpace>},
    {kCheck, kSpots, 12007, kNoOldKey, kOwn, CheckSeparations},
    {kCheck, kTags, 13000, kNoOldKey, kOwn, CheckWantedTags<false>},
    {kCheck, kTags, 13004, kNoOldKey, kOwn, CheckUnwantedTags<false>},
    {kCheck, kTags, 13002, kNoOldKey, kOwn, CheckWantedTags<true>},
    {kCheck, kTags, 13005, kNoOldKey, kOwn, CheckUnwantedTags<true>},
    {kFreeCheck, kNoOldKey, kNoOldKey, kNoOldKey, kOwn, CheckDefaultSpaces},
    {kCheck, kColorSet, 14000, kNoOldKey, kOwn, CheckColorSet},
    {kCheck, kNChannel, 34002, kNoOldKey, kAll,
     GmtCheck<GOVCheckColorType, GOVSelectColorType::kAnyObject, GOVSelectColorType::kNChannel>},
};

}  // namespace

constinit const GmtOldRows kGmtSpotFixes = kSpotFixRows;
constinit const GmtOldRows kGmtTagFixes = kTagFixRows;
constinit const GmtOldRows kGmtSpotChecks = kSpotCheckRows;

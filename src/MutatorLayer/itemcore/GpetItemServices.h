#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "MutatorLayer/itemcore/GpetList.h"
#include "MutatorLayer/itemcore/GpetParam.h"
#include "pdf-core/settings/GSettingsStore.h"

GpetLogging GpetItemLoggingFromState(GpetState state);
GpetState GpetItemStateFromOldKeys(GmProfile& old, std::int32_t oldItem, bool removeKeys);

// The items of a profile. These make them anew at each call, whether their category is on or not.

// The dictionaries of a category, each with its place in the array.
struct GpetStoredItem {
  std::int32_t index;
  GSettingsStore settings;
};
std::vector<GpetStoredItem> GpetGetStoredItems(const GmProfile& profile, std::int32_t category);
// With a null for each that can't be made.
GpetItemList GpetLoadCategoryItems(std::int32_t category, std::int32_t id, const GmProfile& profile);
// The same for all IDs of a category.
std::map<std::int32_t, GpetItemList> GpetIndexCategoryItems(std::int32_t category, const GmProfile& profile);
// Null unless there is exactly one.
std::unique_ptr<GpetProfileItem> GpetLoadOnlyItem(std::int32_t id, const GmProfile& profile);
// Null when there is none.
std::unique_ptr<GpetProfileItem> GpetLoadFirstItem(std::int32_t id, const GmProfile& profile);
// Whether its items run: those of colour management and the General item always do.
bool GpetIsCategoryRun(const GmProfile& profile, std::int32_t category);
// A new dictionary of the profile's document.
GADict GpetWriteItem(const GmProfile& profile, const GpetProfileItem& item);
// At the end of its category, whose switch stays. Stamps.
void GpetAppendItem(GmProfile& profile, const GpetProfileItem& item);

// Facts of a profile.

// The parameters of the General item that others read.
enum GpetGeneralTag : std::int32_t {
  kGpetApplyFixes = 2000,
  kGpetReportFixes = 2001,
  kGpetAllowSignOff = 2010,
  kGpetReferenceBox = 6011,
};
bool GpetGeneralFixesEnabled(const GmProfile& profile);
// The switches to which the fixes of other items give way.
enum GpetFixTag : std::int32_t {
  kGpetPageSizeFix = 6018,
  kGpetSpotColorFix = 11057,
  kGpetRenderingIntentFix = 16013,
  kGpetTransparencyFix = 17000,
};
// Whether the first item of this ID, if there is one that runs, has the switch on.
bool GpetIsSwitchOn(const GmProfile& profile, std::int32_t id, std::int32_t tag);
// The box by which the items of pages measure.
GOPage::PageBoxType GpetGetReferencePageBox(const GmProfile& profile);
bool GpetIsProfileVersion3(const GmProfile& profile);
// False for a profile that wants all data of a document in ASCII.
bool GpetTestDocumentItemSetting(const GmProfile& profile);
// The parameters of the item for a document's encoding, and what its fix makes of all data.
enum GpetEncodingTag : std::int32_t { kGpetEncodingFormat = 3006, kGpetEncodingFix = 3014 };
enum class GpetEncoding : std::int32_t { kBinary, kASCII, kAsItIs };
GpetEncoding GpetGetFixedEncoding(const GmProfile& profile);

// For comparing. `own` holds the item and `theirs` the list.

// The first that has the same state and is the same check, or -1.
std::int32_t GpetItemListFindMatch(const GpetProfileItem& item, const GpetItemList& list, const GmProfile& own,
                                   const GmProfile& theirs);
// Whether one is at least as strict, and reports all that the item does.
bool GpetItemListMatches(const GpetProfileItem& item, const GpetItemList& list, const GmProfile& own,
                         const GmProfile& theirs);

// False, null and the empty name when the key holds no ICC profile.
bool GpetReadOldICCProfile(const GmProfile& old, std::int32_t key, GCICCProfileRef& icc, GString& name);

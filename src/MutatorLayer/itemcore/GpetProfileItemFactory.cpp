/*
 * Creates profile items and the fix items of the standards from their IDs, and answers from tables
 * which IDs belong to a category or a variant. Register enters makers in one shared map, so a
 * maker has to be there before its ID is asked for. Creation runs through Make, then sets the
 * defaults; creation from settings reads the stored values after that and gives up the item when
 * this fails. The tables do not depend on the map: an ID that is listed but has no maker is passed
 * over when a whole category or variant is created.
 */
#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"

#include <algorithm>
#include <map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"

namespace {

using ItemIDs = std::vector<std::int32_t>;

// From kGmStandards on.
const ItemIDs kItemsByCategory[] = {
    {47, 48, 1, 2, 3, 4, 5, 6, 7, 8},
    {9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33},
    {34, 35, 36, 37, 38, 41, 42, 43, 44, 39, 40, 45, 46},
    {49, 50, 54, 55, 51, 52, 53, 56, 57, 58, 59, 60, 61, 62, 63, 64, 73, 74, 67, 68, 69, 70, 71, 72, 135, 136},
    {75, 76, 77, 93, 78, 79, 80, 94},
    {81, 82, 83, 84},
    {85, 86, 87, 88, 90, 89, 91, 92, 95, 96, 97, 99, 98, 134, 132, 133},
    {104, 106, 105, 110},
    {100, 101, 102, 103, 142},
    {111, 112, 107, 113, 109, 108, 117, 115, 114, 116, 118, 120, 137},
    {119},
    {121, 122, 123, 139},
    {124, 125, 126, 127, 128, 129, 130, 131},
    {},
    {140},
    {141},
};

// These are the exceptions. An ID that is not listed, even one that names no item, counts as
// having fixes, so a new item without fixes must be entered here.
constexpr std::int32_t kItemsWithoutFixes[] = {2,   4,   5,   13,  16,  17,  18,  19,  20,  21,  22,  23,  24, 25, 26,
                                               45,  49,  56,  57,  61,  68,  85,  86,  87,  88,  89,  90,  91, 99, 102,
                                               104, 107, 113, 114, 115, 116, 117, 118, 119, 120, 132, 133, 134};
// Exceptions again: an ID that is missing here counts as single.
constexpr std::int32_t kItemsOfSeveralInstances[] = {70, 92, 100, 103, 104, 137};

// GpetFixIDs by variant.
const ItemIDs kPDFXFixIDs[] = {
    {0, 1, 6, 5, 3, 4, 7, 9, 8, 10, 11},  {0, 1, 6, 5, 3, 2, 7, 9, 10, 11},       {0, 1, 6, 3, 5, 7, 9, 8, 10, 11, 12},
    {0, 1, 6, 5, 3, 2, 7, 9, 10, 11, 12}, {0, 1, 6, 3, 2, 7, 10, 11, 12, 13, 15}, {0, 1, 6, 2, 7, 10, 11, 12, 13, 15},
};
// The empty rows of variants 0 and 2 keep the index equal to the variant. Without row 0, variant 1
// would get the empty row of variant 2.
const ItemIDs kPDFAFixIDs[] = {{}, {0, 1, 6, 5, 14, 2, 9, 15}, {}, {0, 1, 6, 5, 14, 2, 15}, {0, 1, 6, 5, 14, 2, 15}};

// An index outside the table gives an empty span, so callers can loop over the result for an
// unknown category or variant without a test of their own. The span only views the static table;
// nobody has to free it.
std::span<const std::int32_t> GetRow(std::span<const ItemIDs> rows, std::int64_t index) {
  if (index < 0 || index >= std::ssize(rows)) return {};
  return rows[index];
}

// Made on first use, so units can register from static initialisers in whatever order these run,
// and not destroyed at exit. The flag is part of the key because both kinds of item use the same
// numbers: 1 is an item of the first category and also a fix item of PDF/X variant 0.
std::map<std::pair<std::int32_t, bool>, GpetProfileItemFactory::Maker>& GetItemMakers() {
  static auto& makers = *new std::map<std::pair<std::int32_t, bool>, GpetProfileItemFactory::Maker>;
  return makers;
}

// Serves both kinds of item, as the result has the type that `make` returns. `make` has to set the
// defaults itself and may answer null.
template <class Make>
auto CreateFromSettings(const GSettingsStore& store, Make make) -> decltype(make(0)) {
  std::int32_t id;
  if (!store.GetLong(GpetProfileItem::kIDTag, id)) return nullptr;
  auto item = make(id);
  // The null test must stay first, since the lambda uses the item. When reading fails, the item is
  // dropped with whatever it had read by then.
  if (!item || !GTry([&] { item->ReadSettings(store); })) return nullptr;
  for (const auto& binding : item->GetVariableBindings()) {
    // A binding's key is a tag in decimal, so "100004" stands for kStateTag. One binding to a tag
    // without a parameter rejects the whole item.
    if (!item->HasParameter(binding.key.GetText().ToLong())) return nullptr;
  }
  return item;
}

void CreateOfferedFixItems(std::int32_t variant, bool isPDFX, GPtrTable<GpetPDFStandardsFixesItem>& items) {
  for (const std::int32_t id : GpetGetStandardsFixIDs(variant, isPDFX)) {
    if (auto item = GpetCreateStandardsFixItem(id, variant, isPDFX)) items.Append(std::move(item));
  }
}

}  // namespace

void GpetProfileItemFactory::Register(std::int32_t id, bool isFixItem, Maker maker) {
  // A second maker for the same ID and flag replaces the first one silently.
  GetItemMakers()[{id, isFixItem}] = maker;
}

std::unique_ptr<GpetProfileItem> GpetProfileItemFactory::Make(std::int32_t id, bool isFixItem) {
  const auto found = GetItemMakers().find({id, isFixItem});
  return found == GetItemMakers().end() ? nullptr : found->second();
}

std::span<const std::int32_t> GpetGetCategoryItemIDs(std::int32_t category) {
  // Widened to 64 bits before the subtraction, so that no category number can overflow it.
  return GetRow(kItemsByCategory, std::int64_t{category} - kGmStandards);
}

GmCategory GpetGetItemCategory(std::int32_t id) {
  // Tries the rows in order: 140 is in the row with index 14, so it gives kGmStandards + 14. An ID
  // in no row counts up to kGmNoCategory, which ends the loop and is the answer.
  std::int32_t category = kGmStandards;
  while (category < kGmNoCategory && std::ranges::count(GpetGetCategoryItemIDs(category), id) == 0) ++category;
  return static_cast<GmCategory>(category);
}

bool GpetItemHasFixes(std::int32_t id) { return std::ranges::count(kItemsWithoutFixes, id) == 0; }
bool GpetItemIsSingleInstance(std::int32_t id) { return std::ranges::count(kItemsOfSeveralInstances, id) == 0; }

std::unique_ptr<GpetProfileItem> GpetCreateProfileItem(std::int32_t id) {
  std::unique_ptr<GpetProfileItem> item = GpetProfileItemFactory::Make(id, false);
  if (item) item->SetDefaultParameters();
  return item;
}

void GpetCreateCategoryItems(std::int32_t category, GpetItemList& items) {
  for (const std::int32_t id : GpetGetCategoryItemIDs(category)) {
    if (auto item = GpetCreateProfileItem(id)) items.Append(std::move(item));
  }
}

std::unique_ptr<GpetPDFStandardsFixesItem> GpetCreateStandardsFixItem(std::int32_t id, std::int32_t variant,
                                                                      bool isPDFX) {
  // The cast is unchecked. It relies on makers registered with isFixItem set to make a
  // GpetPDFStandardsFixesItem and nothing else.
  std::unique_ptr<GpetPDFStandardsFixesItem> item(
      static_cast<GpetPDFStandardsFixesItem*>(GpetProfileItemFactory::Make(id, true).release()));
  if (!item) return nullptr;
  // Variant and standard go in before SetDefaultParameters, which is virtual and may choose
  // defaults by them.
  item->variant_ = variant;
  item->isPDFX_ = isPDFX;
  item->SetDefaultParameters();
  return item;
}

std::unique_ptr<GpetProfileItem> GpetCreateProfileItemFromSettings(const GSettingsStore& store) {
  return CreateFromSettings(store, GpetCreateProfileItem);
}

std::unique_ptr<GpetPDFStandardsFixesItem> GpetCreateStandardsFixItemFromSettings(const GSettingsStore& store,
                                                                                  std::int32_t variant, bool isPDFX) {
  return CreateFromSettings(store, [&](std::int32_t id) { return GpetCreateStandardsFixItem(id, variant, isPDFX); });
}

std::span<const std::int32_t> GpetGetStandardsFixIDs(std::int32_t variant, bool isPDFX) {
  // PDF/X has rows for variants 0 to 5, PDF/A for 0 to 4, so variant 5 offers fixes for PDF/X and
  // none for PDF/A.
  return isPDFX ? GetRow(kPDFXFixIDs, variant) : GetRow(kPDFAFixIDs, variant);
}

void GpetCreatePDFXDefaultFixItems(std::int32_t variant, GPtrTable<GpetPDFStandardsFixesItem>& items) {
  CreateOfferedFixItems(variant, true, items);
}

void GpetCreatePDFADefaultFixItems(std::int32_t variant, GPtrTable<GpetPDFStandardsFixesItem>& items) {
  CreateOfferedFixItems(variant, false, items);
}

void GpetCreateScopeSelector(GpetScope scope, GpetList& list) {
  // The values exclude each other, so at most one selector is added.
  if (scope == GpetScope::kAll) list.All();
  if (scope == GpetScope::kText) list.Select<GOVSelectType>(GOVKinds::kText);
  if (scope == GpetScope::kTextAndClips) list.Select<GOVSelectType>(GOVKinds::kTextBase);
  if (scope == GpetScope::kImages) list.Select<GOVSelectType>(GOVKinds::kImageInterface);
}

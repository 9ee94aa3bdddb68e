#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "MutatorLayer/itemcore/GpetProfileItem.h"
#include "MutatorLayer/profiles/GmProfile.h"

class GpetPDFStandardsFixesItem;

// The items that others ask for.
enum GpetItemID : std::int32_t {
  kGpetAnnotationInPrintableArea = 6,
  kGpetDocumentEncoding = 12,
  kGpetPageSize = 38,
  kGpetPDFXCompliancy = 47,
  kGpetPDFACompliancy = 48,
  kGpetColorSpotColor = 58,
  kGpetColorICCBased = 64,
  kGpetColorICCDefaultColorSpaces = 67,
  kGpetRenderingIntent = 78,
  kGpetTransparency = 81,
  kGpetAnnotationsTextType = 121,
  kGpetAnnotationsOtherType = 122,
  kGpetOtherObjectsFormFields = 126,
  kGpetColorManagement = 140,
  kGpetGeneral = 141,
  kGpetLastItem = 142,
};

// Knows the classes of items and of the standards' fix items by their IDs. Units enter with a GpetRegistration.
class GpetProfileItemFactory {
 public:
  using Maker = std::unique_ptr<GpetProfileItem> (*)();
  static void Register(std::int32_t id, bool isFixItem, Maker maker);
  // Without defaults; null for an unknown ID.
  static std::unique_ptr<GpetProfileItem> Make(std::int32_t id, bool isFixItem);
};

// kGmNoCategory for a number that names no item.
GmCategory GpetGetItemCategory(std::int32_t id);
// In the order in which an editor lists them.
std::span<const std::int32_t> GpetGetCategoryItemIDs(std::int32_t category);
bool GpetItemHasFixes(std::int32_t id);
// Whether a profile has no use for a second one.
bool GpetItemIsSingleInstance(std::int32_t id);

// With their defaults; null for an unknown ID.
std::unique_ptr<GpetProfileItem> GpetCreateProfileItem(std::int32_t id);
void GpetCreateCategoryItems(std::int32_t category, GpetItemList& items);
std::unique_ptr<GpetPDFStandardsFixesItem> GpetCreateStandardsFixItem(std::int32_t id, std::int32_t variant,
                                                                      bool isPDFX);
// Null also for settings that can't be read, or that bind a variable to a parameter that there is not.
std::unique_ptr<GpetProfileItem> GpetCreateProfileItemFromSettings(const GSettingsStore& store);
std::unique_ptr<GpetPDFStandardsFixesItem> GpetCreateStandardsFixItemFromSettings(const GSettingsStore& store,
                                                                                  std::int32_t variant, bool isPDFX);

// The fix items that a variant of a standard offers.
std::span<const std::int32_t> GpetGetStandardsFixIDs(std::int32_t variant, bool isPDFX);
void GpetCreatePDFXDefaultFixItems(std::int32_t variant, GPtrTable<GpetPDFStandardsFixesItem>& items);
void GpetCreatePDFADefaultFixItems(std::int32_t variant, GPtrTable<GpetPDFStandardsFixesItem>& items);

// Nothing for GpetScope::kOwn.
void GpetCreateScopeSelector(GpetScope scope, GpetList& list);

/*
 * Manages the fix items that a PDF/A or PDF/X item owns: their defaults, storage, comparison and
 * import from old keys. Fix items are made for the variant of their owner, so the owner's own
 * parameters are set, read or imported first and the fix items are rebuilt after that. When fixes
 * are written, the function from GetChosenFixes looks an item up by its ID and lets it append its
 * visitors.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"

#include <algorithm>

#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"

namespace {

// These two lists may name fixes that a variant doesn't offer, since AddFixItem passes over them.
constexpr GpetFixID kFixesOfNewPDFAItem[] = {kGpetFixImageCompression, kGpetFix1BitImageCompression,
                                             kGpetFixTransferCurves,   kGpetFixPageScaling,
                                             kGpetFixPDFAOutputIntent, kGpetFixDefaultColorSpace};
constexpr GpetFixID kFixesOfNewPDFXItem[] = {
    kGpetFixImageCompression, kGpetFix1BitImageCompression, kGpetFixPDFVersion,        kGpetFixDocumentTitle,
    kGpetFixConvertColor,     kGpetFixTrappedFlag,          kGpetFixSetTrimBox,        kGpetFixTransferCurves,
    kGpetFixPageScaling,      kGpetFixICCProfile,           kGpetFixViewerPreferences, kGpetFixXMPFileIdentifier,
    kGpetFixDefaultColorSpace};

// Calls `use` with each stored fix item, or with null for one that can't be read. False when they are no array.
template <class Use>
bool ForEachStoredFixItem(const GpetPDFStandardsProblemItem& owner, const GSettingsStore& store, Use use) {
  const GAObject fixes = store.GetDict().Get("Fixes"_name);
  // No entry at all counts as an empty list and gives true. Something else in its place gives
  // false.
  if (!fixes.Is(kGAArray)) return fixes.IsNull();
  GAArrayIterator walk(GAArray::FromObject(fixes));
  for (GAObject element; walk.Next(element);) {
    GSettingsStore settings;
    std::unique_ptr<GpetPDFStandardsFixesItem> item;
    if (element.Is(kGADict)) {
      settings.SetDict(GADict::FromObject(element));
      item = GpetCreateStandardsFixItemFromSettings(settings, owner.GetVariant(), owner.IsPDFX());
    }
    // An element that is no dictionary arrives as null with empty settings. The caller decides
    // what that means: ReadSettings skips it, CanReadFixItems refuses the store.
    use(std::move(item), settings);
  }
  return true;
}

}  // namespace

void GpetAppendPDFXAnnotationScope(GpetList& list, GpetPDFXVariant variant) {
  if (variant < GpetPDFXVariant::k1a2001 || variant > GpetPDFXVariant::k4p) return;
  std::uint32_t kinds = GOVSelectAnnotation::kAllKinds;
  // The kinds left in the mask are shut out by the Not below, and those cleared stay in scope. For
  // k1a2001 that is the trap net alone, because the printer mark is cleared only from k1a2003 on.
  if (variant != GpetPDFXVariant::k3_2002) kinds &= ~std::uint32_t{GOAnnotation::kTrapNet};
  if (variant >= GpetPDFXVariant::k1a2003) kinds &= ~std::uint32_t{GOAnnotation::kPrinterMark};
  list.Select<GOVSelectAnnotation>(kinds);
  list.Not();
  list.Select<GOVSelectAnnotAppearanceContentsFromAnnot>(/*selectOutside=*/true);
  list.And();
  // The first And joins the two selectors from here. This one joins them to the selection that
  // came before, so the caller must have written one.
  list.And();
}

std::unique_ptr<GpetPDFStandardsFixesItem> GpetPDFStandardsFixesItem::Clone() const {
  // The factory picks the class by the ID. Variant and standard are passed along, and the settings
  // are then copied on top.
  std::unique_ptr<GpetPDFStandardsFixesItem> copy = GpetCreateStandardsFixItem(GetItemID(), variant_, isPDFX_);
  copy->CopySettingsFrom(*this);
  return copy;
}

GpetProfileItem::Imported GpetPDFStandardsFixesItem::ImportOldFix(
    GmProfile& old, std::initializer_list<std::int32_t> switches,
    std::initializer_list<GPair<GpetParam*, std::int32_t>> params) {
  // One switch that is set is enough. With none set, the parameters keep the values they have.
  const bool isOn = std::ranges::any_of(switches, [&](std::int32_t key) { return GmtIsOldKeySet(old, key); });
  if (isOn) {
    for (const auto& param : params) param.first->Import(old, param.second);
  }
  // The keys go whether the fix was on or not, and only after the import has read them.
  for (const std::int32_t key : switches) old.RemoveOldKey(key);
  for (const auto& param : params) {
    old.RemoveOldKey(param.second);
    // An ICC profile has a second old key at a fixed distance from the first.
    if (param.first->IsICCProfile()) old.RemoveOldKey(param.second + kOldICCDataOffset);
  }
  return isOn ? kImported : kNothing;
}

void GpetPDFStandardsFixesItem::AppendScopeSelectors(GpetList& list) const {
  if (isPDFX_) GpetAppendPDFXAnnotationScope(list, static_cast<GpetPDFXVariant>(variant_));
}

void GpetPDFStandardsFixesItem::AppendScopeSelectorsVariants4And5(GpetList& list) const {
  if (IsPDFX4()) AppendScopeSelectors(list);
}

GpetPDFStandardsFixesItem* GpetPDFStandardsProblemItem::FindFixItem(std::int32_t id) const {
  for (const auto& item : fixItems_) {
    if (item->GetItemID() == id) return item.get();
  }
  return nullptr;
}

GpetPDFStandardsFixesItem* GpetPDFStandardsProblemItem::AddFixItem(std::int32_t id) {
  // Refuses an ID that the variant of this item doesn't offer.
  if (std::ranges::count(GpetGetStandardsFixIDs(GetVariant(), IsPDFX()), id) == 0) return nullptr;
  std::unique_ptr<GpetPDFStandardsFixesItem> item = GpetCreateStandardsFixItem(id, GetVariant(), IsPDFX());
  if (!item) return nullptr;
  GpetPDFStandardsFixesItem* added = fixItems_.Append(std::move(item)).get();
  // Comes after the append, so that whoever is told finds the new item in place. The list keeps
  // ownership of what is returned.
  Notify(0);
  return added;
}

void GpetPDFStandardsProblemItem::AddDefaultFixItems() {
  using IDs = std::span<const GpetFixID>;
  for (const GpetFixID id : IsPDFX() ? IDs(kFixesOfNewPDFXItem) : IDs(kFixesOfNewPDFAItem)) AddFixItem(id);
}

bool GpetPDFStandardsProblemItem::HasDefaultFixItems() const {
  const std::unique_ptr<GpetProfileItem> item = GpetCreateProfileItem(GetItemID());
  // Brings over the variant too, on which the choice of default fixes depends.
  item->CopySettingsFrom(*this);
  GpetPDFStandardsProblemItem& usual = *GpetAsStandardsItem(*item);
  usual.RemoveFixItems();
  usual.AddDefaultFixItems();
  // With equal counts, each fix is looked up by its ID, so the order of the items makes no
  // difference.
  return fixItems_.GetCount() == usual.fixItems_.GetCount() && std::ranges::all_of(fixItems_, [&](const auto& fix) {
           const GpetProfileItem* other = usual.FindFixItem(fix->GetItemID());
           const auto isSame = [&](const GpetParam* param) { return param->IsSameIn(*other); };
           // The null test has to stand first, because isSame dereferences the other item. A fix
           // with a variable bound to it is not a default one.
           return other && fix->GetVariableBindings().IsEmpty() && std::ranges::all_of(fix->GetParams(), isSame);
         });
}

std::function<bool(GpetFixID, GpetList&)> GpetPDFStandardsProblemItem::GetChosenFixes(const GmProfile& profile) const {
  // The function keeps this item and a reference to the profile, so both must outlive it.
  return [this, &profile](GpetFixID id, GpetList& list) {
    const GpetProfileItem* item = FindFixItem(id);
    if (item) item->CreateFixes(profile, list);
    // True means that the fix item exists, even if it appended no visitor.
    return item != nullptr;
  };
}

void GpetPDFStandardsProblemItem::DescribeFixItems(GpetItemDescription& lines) const {
  for (const auto& item : fixItems_) item->Describe(lines);
}

void GpetPDFStandardsProblemItem::SetDefaultParameters() {
  GpetProfileItem::SetDefaultParameters();
  // Cleared first, or the defaults would join the fix items that are already there.
  RemoveFixItems();
  AddDefaultFixItems();
}

void GpetPDFStandardsProblemItem::WriteSettings(GSettingsStore& store) const {
  GpetProfileItem::WriteSettings(store);
  const GAArray fixes(store.GetDoc());
  for (const auto& item : fixItems_) {
    GSettingsStore settings{GADict(store.GetDoc())};
    // The ICC profiles of a fix go into the store of the owner, its other settings into a
    // dictionary of its own.
    item->WriteICCProfileParameters(store);
    item->WriteSettings(settings);
    fixes.Append(settings.GetDict());
  }
  store.PutObjectByKey("Fixes"_name, fixes);
}

void GpetPDFStandardsProblemItem::ReadSettings(const GSettingsStore& store) {
  GpetProfileItem::ReadSettings(store);
  // The fix items from before must go, since reading replaces them. The variant is asked for only
  // now, after the base class has read the parameters.
  RemoveFixItems();
  ForEachStoredFixItem(*this, store, [&](auto item, const GSettingsStore&) {
    if (item) fixItems_.Append(std::move(item));
  });
}

bool GpetPDFStandardsProblemItem::CanReadFixItems(const GSettingsStore& store) const {
  bool all = true;
  // After the first failure no further item is tested, though the walk goes on to the end.
  const auto test = [&](auto item, const GSettingsStore& settings) { all = all && item && item->CanRead(settings); };
  // The walk has to stand on the left: it sets the flag that is read after it.
  return ForEachStoredFixItem(*this, store, test) && all;
}

bool GpetPDFStandardsProblemItem::CanRead(const GSettingsStore& store) const {
  // A document must not be made to conform to something else.
  const auto isKnown = [this](const GpetParam* param) { return param->Offers(Get<std::int32_t>(param->GetTag())); };
  // The parameters are tested as this item holds them, and the fix items are made for its present
  // variant. The answer therefore speaks for the store only once the store has been read in.
  return GpetProfileItem::CanRead(store) && std::ranges::all_of(GetParams(), isKnown) && CanReadFixItems(store);
}

GpetProfileItem::Imported GpetPDFStandardsProblemItem::ImportOldKeys(GmProfile& old) {
  const Imported result = ImportOwnOldKeys(old);
  // Happens whatever the result, so an item that wasn't imported is left without fix items.
  RemoveFixItems();
  if (result != kImported) return result;
  GPtrTable<GpetPDFStandardsFixesItem> offered;
  (IsPDFX() ? GpetCreatePDFXDefaultFixItems : GpetCreatePDFADefaultFixItems)(GetVariant(), offered);
  for (std::int32_t i = offered.GetCount(); i-- > 0;) {
    // The walk runs backwards, so the kept items end up in reverse: if the first and third of
    // three are imported, the third comes first. Any result but kNothing keeps an item.
    if (offered[i]->ImportOldKeys(old) != kNothing) fixItems_.Append(std::move(offered[i]));
  }
  return kImported;
}

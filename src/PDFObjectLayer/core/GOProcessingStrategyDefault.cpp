#include "PDFObjectLayer/core/GOProcessingStrategyDefault.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <memory_resource>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOSelectionMarks.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/resources/GOResource.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOSeenClips.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

using Size = GOContextStack::ShownSize;

void GiveSelection(GOObject& from, GOObject& to) {
  constexpr GOObjectTypeSet kAll = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything);
  GOSelectionMarks::OfContents(from, kAll).GiveToContents(to, kAll, &from);
}

}  // namespace

struct GOProcessingStrategyDefault::Tables {
  // Most texts have the font and the colour spaces of texts before. The set keeps the objects that stand here.
  bool IsFirstVisit(const GAObject& object) {
    constexpr std::uintptr_t kObjectSize = 32;
    const std::uintptr_t place = reinterpret_cast<std::uintptr_t>(object.GetImp()) / kObjectSize;
    const GAObjectImp*& recent = recentResources[place % std::size(recentResources)];
    if (recent == object.GetImp()) return false;
    const bool isFirst = visitedResources.insert(object).second;
    recent = object.GetImp();
    return isFirst;
  }
  void Forget(const GAObject& object) {
    std::fill(std::begin(recentResources), std::end(recentResources), nullptr);
    visitedResources.erase(object);
  }

  // The pattern is visited again in a size that is new, and has what replaced it in any other.
  void ShowPattern(GOResource& pattern, const Size& size) {
    const GAObject& object = pattern.GetObject();
    PatternSizes& sizes = patternSizes.try_emplace(object, PatternSizes{size, {}}).first->second;
    if (sizes.current == size) return;
    const auto replaced = replacedObjects.find(object);
    const GAObject before = replaced == replacedObjects.end() ? GAObject() : replaced->second;
    sizes.replacements[std::exchange(sizes.current, size)] = before;
    if (const GAObject known = sizes.replacements[size]; known.IsValid()) {
      replacedObjects[object] = known;
      if (visitedResources.insert(object).second) changedBefore.insert(object);
      return;
    }
    if (before.IsValid()) replacedObjects.erase(replaced);
    Forget(object);
    // On a new page selectors have judged the pattern itself.
    if (changedBefore.erase(object) == 0 && before.IsValid()) GiveSelection(*pattern.CreateFromObject(before), pattern);
  }
  // The mask for this size: one of its own, unless another action has changed it for all.
  GSharedObject<GOSoftMaskDict> GetMask(const GSharedObject<GOSoftMaskDict>& mask, const Size& size) {
    if (mask->IsModified() && !maskSizes.contains(mask)) return mask;
    auto& sizes = maskSizes[mask];
    const auto [found, isNew] = sizes.try_emplace(size, mask);
    if (!isNew || sizes.size() == 1) return found->second;
    const GAKeepModifiedScope keepModified(mask->GetDict().GetDoc());  // the copy may never be used
    found->second = GMakeShared<GOSoftMaskDict>(GOCopyDict(mask->GetDict(), kGADirect));
    found->second->SetInitialGraphicsState(mask->GetInitialGraphicsStateRef());
    GiveSelection(*mask->ReadContent(), *found->second->ReadContent());
    return found->second;
  }

  // A map may clip each of its lines, and each visitor of a list remembers all of them: they come and go in one piece.
  struct PageClips {
    std::pmr::monotonic_buffer_resource memory;
    std::pmr::unordered_set<GSharedObject<GOClippingObject>> clips{&memory};
  };
  bool IsFirstVisit(const GSharedObject<GOClippingObject>& clip) {
    if (!visitedClips) visitedClips.emplace();
    return visitedClips->clips.insert(clip).second;
  }

  const GAObjectImp* recentResources[64] = {};
  std::optional<PageClips> visitedClips;
  std::unordered_map<GSharedObject<GOClippingObject>, GSharedObject<GOClippingObject>> replacedClips;
  GOSeenClips seenClips;
  // By their PDF objects, so that the model objects and their contents may go meanwhile.
  std::unordered_set<GAObject> visitedResources;
  std::unordered_set<GAObject> visitedMasks;
  // On this page: they get dictionaries of their own, and other pages go on with the old ones.
  std::unordered_set<GSharedObject<GOSoftMaskDict>> changedMasks;
  // What may be visited again on the next page.
  std::vector<GAObject> sharedResources;
  // Those of earlier pages that stay as the visitor has changed them, until this page uses one.
  std::unordered_set<GAObject> changedBefore;
  GAReplacementMap replacedObjects;
  struct PatternSizes {
    Size current;
    std::map<Size, GAObject> replacements;  // none: it stayed as it was
  };
  std::unordered_map<GAObject, PatternSizes> patternSizes;
  // On this page.
  std::unordered_map<GSharedObject<GOSoftMaskDict>, std::map<Size, GSharedObject<GOSoftMaskDict>>> maskSizes;
};

namespace {

// What a pattern or a glyph paints may be selected on one page only. Colour spaces go with that, for those who do not
// change them.
bool IsVisitedOnEachPage(const GOResource& resource, const GOVisitor& visitor) {
  return resource.IsKind(GOObjectKind::kTilingColorSpace) || resource.IsKind(GOObjectKind::kType3FontResource) ||
         (resource.IsKind(GOObjectKind::kColorSpaceResource) && !visitor.NeedsWholeContents());
}

}  // namespace

GOProcessingStrategyDefault::GOProcessingStrategyDefault() = default;

GOProcessingStrategyDefault::GOProcessingStrategyDefault(const GOProcessingStrategyDefault& other)
    : GOProcessingStrategy(other), options_(other.options_), replaced_(other.replaced_), restart_(other.restart_) {}

GOProcessingStrategyDefault& GOProcessingStrategyDefault::operator=(const GOProcessingStrategyDefault& other) {
  if (this == &other) return *this;
  GOProcessingStrategy::operator=(other);
  options_ = other.options_;
  replaced_ = other.replaced_;
  restart_ = other.restart_;
  tables_.reset();
  return *this;
}

GOProcessingStrategyDefault::~GOProcessingStrategyDefault() = default;

GOProcessingStrategyDefault::Tables& GOProcessingStrategyDefault::GetTables() {
  if (!tables_) tables_ = std::make_unique<Tables>();
  return *tables_;
}

GAReplacementMap& GOProcessingStrategyDefault::GetReplacementMap() { return GetTables().replacedObjects; }

void GOProcessingStrategyDefault::AddReplacement(const GOResource& old, const GOResource& replacement, bool forget) {
  GetTables().replacedObjects[old.GetObject()] = replacement.GetObject();
  replaced_ = true;
  if (forget) ForgetProcessedObject(old);
}

void GOProcessingStrategyDefault::ForgetProcessedObject(const GOResource& resource) {
  if (tables_) tables_->Forget(resource.GetObject());
}

void GOProcessingStrategyDefault::ReplaceObject(GOResource* resource, GOVisitor& visitor) {
  if (!resource) return;
  Tables& tables = GetTables();
  const bool copiesEachSize = options_.goesBySize && visitor.NeedsWholeContents();
  if (copiesEachSize && resource->IsKind(GOObjectKind::kTilingColorSpace)) {
    tables.ShowPattern(*resource, GOContextStack::GetShownSize(GOContextStack::GetDisplayMatrix()));
  }
  if (tables.IsFirstVisit(resource->GetObject())) {
    if (IsVisitedOnEachPage(*resource, visitor)) tables.sharedResources.push_back(resource->GetObject());
    resource->Accept(visitor);
  } else if (!tables.changedBefore.empty() && tables.changedBefore.erase(resource->GetObject()) > 0) {
    tables.sharedResources.push_back(resource->GetObject());
    const GAObject& changed = tables.replacedObjects.at(resource->GetObject());
    GOSelectionMarks::HandOver(*resource, *resource->CreateFromObject(changed));
  }
  // Also after the first visit: the objects of a pattern or a glyph have lowered the flag since.
  if (!tables.replacedObjects.empty() && tables.replacedObjects.contains(resource->GetObject())) replaced_ = true;
}

GSharedObject<GOClippingObject> GOProcessingStrategyDefault::RegisterObject(
    const GSharedObject<GOClippingObject>& object, GOVisitor& visitor) {
  GSharedObject<GOClippingObject> clip = object;  // the visit may change the caller's handle
  if (!clip) return clip;
  Tables& tables = GetTables();
  if (tables.IsFirstVisit(clip)) {
    const GOSeenClips::Scope scope(tables.seenClips, visitor);
    clip->Accept(visitor);
  }
  if (const auto found = tables.replacedClips.find(clip); found != tables.replacedClips.end()) return found->second;
  return clip;
}

void GOProcessingStrategyDefault::ReplaceResource(const GSharedObject<GOClippingObject>& old,
                                                  const GSharedObject<GOClippingObject>& replacement, bool forget) {
  Tables& tables = GetTables();
  if (replacement) replacement->CopySelection(*old);
  tables.replacedClips[old] = replacement;
  tables.seenClips.Forget();
  if (forget && tables.visitedClips) tables.visitedClips->clips.erase(old);
}

void GOProcessingStrategyDefault::ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) {
  const GSharedObject<GOSoftMaskDict> shared = mask;
  if (!shared) return;
  Tables& tables = GetTables();
  GSharedObject<GOSoftMaskDict> held = shared;
  const bool copiesEachSize = options_.goesBySize && visitor.NeedsWholeContents();
  auto* const user = copiesEachSize ? dynamic_cast<GOElement*>(GOContextStack::GetCurrentElement()) : nullptr;
  if (user) {
    held = tables.GetMask(
        shared, GOContextStack::GetShownSize(user->GetSoftMaskMatrix().Then(GOContextStack::GetDisplayMatrix())));
  }
  if (!tables.changedMasks.contains(held)) {
    if (tables.visitedMasks.insert(held->GetDict()).second) held->ProcessContent(visitor);
    if (!visitor.NeedsWholeContents() || !(held->IsModified() || shared->IsModified())) return;
    tables.visitedMasks.erase(held->GetDict());
    tables.changedMasks.insert(held);
  }
  if (held != shared) user->SetSoftMask(held, user->GetSoftMaskMatrix());
  // This content has to name the new dictionary, too, which a pattern or a glyph may have written already.
  if (GOContent* const content = GOContextStack::GetCurrentContent()) content->SetModified();
}

void GOProcessingStrategyDefault::ForgetSharedObjects() {
  if (!tables_) return;
  std::fill(std::begin(tables_->recentResources), std::end(tables_->recentResources), nullptr);
  for (const GAObject& resource : std::exchange(tables_->sharedResources, {})) {
    if (tables_->replacedObjects.contains(resource)) {
      tables_->changedBefore.insert(resource);
    } else {
      tables_->visitedResources.erase(resource);
    }
  }
  if (!tables_->visitedMasks.empty()) tables_->visitedMasks = decltype(Tables::visitedMasks)();
  if (!tables_->changedMasks.empty()) tables_->changedMasks = decltype(Tables::changedMasks)();
  tables_->maskSizes.clear();
}

void GOProcessingStrategyDefault::ClearProcessed() {
  if (!tables_) return;
  // Not clear(): that would sweep the buckets of the largest page after every later one.
  tables_->visitedClips.reset();
  if (!tables_->replacedClips.empty()) tables_->replacedClips = decltype(Tables::replacedClips)();
  tables_->seenClips.Forget();
}

void GOProcessingStrategyDefault::ClearTables() {
  if (!tables_) return;
  ClearProcessed();
  std::fill(std::begin(tables_->recentResources), std::end(tables_->recentResources), nullptr);
  tables_->visitedResources.clear();
  tables_->sharedResources.clear();
  tables_->changedBefore.clear();
  tables_->patternSizes.clear();
  tables_->maskSizes.clear();
  tables_->replacedObjects.clear();
}

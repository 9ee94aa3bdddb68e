#include "PDFObjectLayer/core/GOProcessingStrategyDefault.h"

#include <algorithm>
#include <iterator>
#include <memory_resource>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOSelectionMarks.h"
#include "PDFObjectLayer/resources/GOResource.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOSeenClips.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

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
  const GSharedObject<GOSoftMaskDict> held = mask;
  if (!held) return;
  Tables& tables = GetTables();
  if (!tables.changedMasks.contains(held)) {
    if (tables.visitedMasks.insert(held->GetDict()).second) held->ProcessContent(visitor);
    if (!visitor.NeedsWholeContents() || !held->IsModified()) return;
    tables.visitedMasks.erase(held->GetDict());
    tables.changedMasks.insert(held);
  }
  // This content has to name the new dictionary, too, which a pattern or a glyph may have written already.
  if (GOContent* const user = GOContextStack::GetCurrentContent()) user->SetModified();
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
  tables_->replacedObjects.clear();
}

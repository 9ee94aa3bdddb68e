/*
 * Decides what a copy gets in place of each resource, clip and soft mask of its original: the same
 * one, a deep copy, an equal one from the target document, or a replacement from a map. Clone is
 * handed the strategy itself, so that the parts of a resource can be treated by the same rules.
 * The deep strategies find earlier copies through the object strategy, which knows PDF objects;
 * the merging one adds maps of its own, and the replacing one uses the caller's.
 */
#include "PDFObjectLayer/core/GOCloneStrategies.h"

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

GOCloneStrategyShallow::GOCloneStrategyShallow(const GADoc& target)
    : GOCloneStrategy(target, std::make_unique<GAShallowCloneStrategy>()) {}

GSharedObject<GOResource> GOCloneStrategyShallow::CloneResource(const GSharedObject<GOResource>& resource) {
  return resource;
}

GSharedObject<GOClippingObject> GOCloneStrategyShallow::CloneObject(const GSharedObject<GOClippingObject>& clip) {
  return clip;
}

bool GOCloneStrategyShallow::MayShare(const GAObject& object) const {
  // Without a target everything may be shared; with one, only objects that belong to it.
  return !HasTargetDocument() || object.GetDoc() == GetTargetDocument();
}

GOCloneStrategyDeepRes::GOCloneStrategyDeepRes(const GADoc& target, bool freshCopies)
    : GOCloneStrategy(target, std::make_unique<GADeepCloneStrategy>()), freshCopies_(freshCopies) {}

GSharedObject<GOResource> GOCloneStrategyDeepRes::FindEarlierCopy(const GOResource& resource) const {
  GAObject copy;
  if (!GetObjectStrategy().FindClone(resource.GetObject(), copy)) return {};
  // Only the PDF object was remembered, so a resource of the same class as the original is made
  // around it.
  return resource.CreateFromObject(copy);
}

GSharedObject<GOResource> GOCloneStrategyDeepRes::CloneResource(const GSharedObject<GOResource>& resource) {
  if (!resource) return {};
  if (freshCopies_) {
    // Otherwise the copy from an earlier call would still be on record when Clone runs.
    GetObjectStrategy().RemoveMapping(resource->GetObject());
  } else if (GSharedObject<GOResource> earlier = FindEarlierCopy(*resource)) {
    return earlier;
  }
  return resource->Clone(*this);
}

GOCloneStrategyMergeRes::GOCloneStrategyMergeRes(const GADoc& target) : GOCloneStrategyDeepRes(target) {}
GOCloneStrategyMergeRes::~GOCloneStrategyMergeRes() = default;

GSharedObject<GOResource> GOCloneStrategyMergeRes::CloneResource(const GSharedObject<GOResource>& resource) {
  if (!resource) return {};
  // The cheap lookups come first: a copy already made, then an equal resource already found, and
  // only then the search.
  if (GSharedObject<GOResource> earlier = FindEarlierCopy(*resource)) return earlier;
  // The search compares with every resource of the document, so it is made once for each.
  if (const auto found = equivalents_.find(resource); found != equivalents_.end()) return found->second;
  const GSharedObject<GOResource> equivalent =
      GOObjectFactory::GetInstance()->FindEquivalentResource(resource, GetTargetDocument());
  // The copy needs no entry in equivalents_, as FindEarlierCopy finds it the next time.
  if (!equivalent) return resource->Clone(*this);
  if (equivalent != resource) equivalents_[resource] = equivalent;
  return equivalent;
}

GSharedObject<GOClippingObject> GOCloneStrategyMergeRes::CloneObject(const GSharedObject<GOClippingObject>& clip) {
  if (!clip) return {};
  if (const auto found = clips_.find(clip); found != clips_.end()) return found->second;
  // The base class makes the copy; the entry lets the next original with this clip get the same
  // one.
  const GSharedObject<GOClippingObject> clone = GOCloneStrategy::CloneObject(clip);
  clips_[clip] = clone;
  return clone;
}

bool GOCloneStrategyMergeRes::MayShare(const GAObject& object) const { return object.GetDoc() == GetTargetDocument(); }

GOCloneStrategyReplaceRes::GOCloneStrategyReplaceRes(GAReplacementMap& replacements, const GADoc& target)
    : GOCloneStrategy(target, std::make_unique<GAShallowCloneReplaceStrategy>(replacements)),
      replacements_(replacements) {}

GSharedObject<GOResource> GOCloneStrategyReplaceRes::CloneResource(const GSharedObject<GOResource>& resource) {
  if (!resource) return {};
  if (const auto found = replacements_.find(resource->GetObject()); found != replacements_.end()) {
    // When no resource can be made from the replacement, the original is cloned below and the
    // clone takes over the entry.
    if (GSharedObject<GOResource> replacement = resource->CreateFromObject(found->second)) return replacement;
  }
  const GSharedObject<GOResource> clone = resource->Clone(*this);
  // If A refers to B and B was replaced by C, the clone of A refers to C. With the entry, the next
  // request for A gives a resource on that same clone instead of a second one.
  if (clone) replacements_[resource->GetObject()] = clone->GetObject();
  return clone;
}

GSharedObject<GOClippingObject> GOCloneStrategyReplaceRes::CloneObject(const GSharedObject<GOClippingObject>& clip) {
  // Clips are shared as they are, even when resources have been replaced.
  return clip;
}

GSharedObject<GOSoftMaskDict> GOCloneStrategyReplaceRes::CloneSoftMask(const GSharedObject<GOSoftMaskDict>& mask) {
  if (!mask) return {};
  // Masks use the same map as resources, with their dictionaries as keys. For one already
  // replaced, the factory gives the mask of the new dictionary and nothing is cloned.
  if (const auto found = replacements_.find(mask->GetDict()); found != replacements_.end()) {
    return GOObjectFactory::GetInstance()->GetSoftMaskDict(GADict::FromObject(found->second));
  }
  const GSharedObject<GOSoftMaskDict> clone = mask->Clone(*this);
  replacements_[mask->GetDict()] = clone->GetDict();
  return clone;
}

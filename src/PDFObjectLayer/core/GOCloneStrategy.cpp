/*
 * Decides for one copying job whether a model object's PDF objects are reused or copied, and keeps
 * what it has copied. Sharing is asked about first; then the maps in Copies answer repeated
 * requests, so two users of one soft mask still share one in the copy. CopyObject itself bypasses
 * the maps and copies at every call.
 */
#include "PDFObjectLayer/core/GOCloneStrategy.h"

#include <unordered_map>

#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "pdf-core/objects/GAExceptions.h"

struct GOCloneStrategy::Copies {
  std::unordered_map<GAObject, GAObject> objects;
  std::unordered_map<GAObject, GSharedObject<GOSoftMaskDict>> masks;
};

GOCloneStrategy::GOCloneStrategy() = default;
GOCloneStrategy::GOCloneStrategy(const GADoc& target, std::unique_ptr<GACloneStrategy> objects)
    : target_(target), objects_(std::move(objects)) {}
// Defined here because unique_ptr needs the complete Copies to delete it.
GOCloneStrategy::~GOCloneStrategy() = default;

GOCloneStrategy::Copies& GOCloneStrategy::GetCopies() {
  if (!copies_) copies_ = std::make_unique<Copies>();
  return *copies_;
}

void GOCloneStrategy::ThrowWrongType() { throw GAExWrongObjectType(); }

bool GOCloneStrategy::MayShare(const GAObject&) const { return !HasTargetDocument(); }

GSharedObject<GOClippingObject> GOCloneStrategy::CloneObject(const GSharedObject<GOClippingObject>& clip) {
  return clip ? GOCloneShared(*clip, *this) : clip;
}

GSharedObject<GOSoftMaskDict> GOCloneStrategy::CloneSoftMask(const GSharedObject<GOSoftMaskDict>& mask) {
  if (!mask || MayShare(mask->GetDict())) return mask;
  auto& masks = GetCopies().masks;
  if (const auto found = masks.find(mask->GetDict()); found != masks.end()) return found->second;
  // Clone is handed this strategy and could add masks meanwhile, so the result is stored by key
  // and not through `found`.
  const GSharedObject<GOSoftMaskDict> clone = mask->Clone(*this);
  masks[mask->GetDict()] = clone;
  return clone;
}

GAObject GOCloneStrategy::CopyObject(GAObject object) {
  // With no object strategy the target document is unset too, so the copy goes into the object's
  // own document.
  if (!objects_) {
    GAShallowCloneStrategy shallow;
    object.ReplaceWithCopy(shallow, object.GetDoc());
    return object;
  }
  objects_->ResetFirstMapping();
  object.ReplaceWithCopy(*objects_, target_);
  return object;
}

GAObject GOCloneStrategy::CopySharedObject(const GAObject& object) {
  if (object.IsNull() || MayShare(object)) return object;
  auto& objects = GetCopies().objects;
  if (const auto found = objects.find(object); found != objects.end()) return found->second;
  const GAObject copy = CopyObject(object);
  objects[object] = copy;
  return copy;
}

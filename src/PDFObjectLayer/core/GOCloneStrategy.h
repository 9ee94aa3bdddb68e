#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"

class GOClippingObject;
class GOResource;
class GOSoftMaskDict;

// Goes with the copying of model objects: into which document their PDF objects are copied, how deeply, and what
// becomes of the resources they use. It serves one job and remembers what was copied. See GOCloneStrategies.h.
class GOCloneStrategy {
 public:
  virtual ~GOCloneStrategy();

  // What a copy uses in the place of this resource, clip or mask: perhaps the same one. Empty for empty.
  virtual GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) = 0;
  virtual GSharedObject<GOClippingObject> CloneObject(const GSharedObject<GOClippingObject>& clip);
  virtual GSharedObject<GOSoftMaskDict> CloneSoftMask(const GSharedObject<GOSoftMaskDict>& mask);
  // CloneResource with the caller's type; throws 1000000 when the answer is of another.
  template <class R>
  GSharedObject<R> CloneResourceOf(const GSharedObject<R>& resource) {
    if (!resource) return {};
    const auto clone = CloneResource(resource);
    R* const typed = dynamic_cast<R*>(clone.Get());
    if (!typed) ThrowWrongType();
    return GSharedObject<R>(typed);
  }

  // False for the strategy that shares everything.
  bool HasTargetDocument() const { return objects_ != nullptr; }
  const GADoc& GetTargetDocument() const { return target_; }
  // A copy of a PDF object in the target document; without one, a shallow copy in its own.
  GAObject CopyObject(GAObject object);
  // For PDF objects that many model objects hold and none changes (functions, halftones): one copy for all of them, or
  // the object itself where no copy is needed.
  GAObject CopySharedObject(const GAObject& object);

 protected:
  GOCloneStrategy();
  GOCloneStrategy(const GADoc& target, std::unique_ptr<GACloneStrategy> objects);
  GACloneStrategy& GetObjectStrategy() const { return *objects_; }
  // Whether the copy may use this very object.
  virtual bool MayShare(const GAObject& object) const;

 private:
  struct Copies;
  Copies& GetCopies();
  [[noreturn]] static void ThrowWrongType();

  GADoc target_;
  std::unique_ptr<GACloneStrategy> objects_;
  std::unique_ptr<Copies> copies_;
};

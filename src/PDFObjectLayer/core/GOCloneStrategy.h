#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"

class GOResource;

// Goes with the copying of model objects: into which document their PDF objects are copied, how deeply, and what
// becomes of the resources they use. It owns the strategy for the PDF objects, which remembers what was copied.
class GOCloneStrategy {
 public:
  virtual ~GOCloneStrategy() = default;

  // The resource that a copy uses in the place of this one.
  virtual GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) = 0;

  const GADoc& GetTargetDocument() const { return target_; }
  // The copy of a PDF object in the target document.
  GAObject CopyObject(GAObject object) {
    objects_->ResetFirstMapping();
    object.ReplaceWithCopy(*objects_, target_);
    return object;
  }

 protected:
  GOCloneStrategy(const GADoc& target, std::unique_ptr<GACloneStrategy> objects)
      : target_(target), objects_(std::move(objects)) {}

 private:
  GADoc target_;
  std::unique_ptr<GACloneStrategy> objects_;
};

#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "PDFObjectLayer/core/GOObject.h"
#include "pdf-core/objects/GAObject.h"

class GACloneStrategy;
class GOCloneStrategy;

// An entry of a resource dictionary: a font, a colour space, an image. The object factory makes one for each PDF object
// and keeps it, so that all who meet the object share the resource.
class GOResource : public GOObject, public GRefCount {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kResource);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  const GAObject& GetObject() const { return object_; }
  // Another object of the same type; throws 1000000 for others. The factory keeps finding the resource under the old
  // one: see ReplaceObject.
  void SetObject(const GAObject& object);
  void ReplaceObject(const GAObject& object);
  // Breaks cycles between resources before the factory lets go of them.
  virtual void ResetState() {}

  // The factory's resource of the same family for another object: the object alone does not always tell its family.
  virtual GSharedObject<GOResource> CreateFromObject(const GAObject& object) const = 0;
  // That of a copy of the object in the strategy's document.
  virtual GSharedObject<GOResource> Clone(GOCloneStrategy& strategy) const;
  // The resource itself when nobody but the factory, the caller and one place in the document uses it, else that of a
  // copy of its object, which can be changed without harm to others.
  GSharedObject<GOResource> CopyForChange(GACloneStrategy& strategy) const;

 protected:
  // `typeMask`: the types of objects that the class accepts.
  GOResource(const GAObject& object, std::uint32_t typeMask);

 private:
  GAObject object_;
  std::uint32_t typeMask_;
};

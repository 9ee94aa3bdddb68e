#pragma once

#include <initializer_list>

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"

// One placement of an XObject, which "Do" paints. It shares the resource with all other placements; a change of this
// one gives it a copy. Forms and images have classes of their own: this one has no extent.
class GOXObject : public GOElement {
 public:
  static constexpr GOObjectTypeSet kTypes = GOElement::kTypes | GOObjectTypeSet::Of(GOObjectKind::kXObject);

  // A GOImage, a GOForm, a GOPSXObject or a plain one, as the resource asks; in the default state.
  static std::unique_ptr<GOXObject> Create(const GSharedObject<GOXObjectResource>& resource);
  explicit GOXObject(const GSharedObject<GOXObjectResource>& resource) : resource_(resource) {}
  GOXObject(const GOXObject& source, GOCloneStrategy& strategy);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
  GRect GetBoundingBox(GOBoundsMode mode) const override;
  bool Intersects(const GQuad& quad) const override;

  // Never empty; another one after any setter of a form or an image.
  const GSharedObject<GOXObjectResource>& GetXObjectResource() const { return resource_; }
  // An image takes only images and a form only forms: others throw 1000000.
  virtual void SetXObjectResource(const GSharedObject<GOXObjectResource>& resource);

  // Of images and forms; the null object when there is none.
  GAObject GetOPI() const { return resource_->GetOPI(); }
  void SetOPI(const GAObject& opi);
  void RemoveOPI();
  // The entry "OC"; the null object removes it.
  void SetOptionalContent(const GAObject& condition);

 protected:
  // Holds the resource from now on, and tells the content.
  void TakeResource(const GSharedObject<GOXObjectResource>& resource);
  // For what was read from the one before.
  virtual void ResourceChanged() {}
  // Lets `write` change a copy of the resource, and takes that unless it throws. The copy has the same data and refers
  // to the same objects, except under `keys`: those of entries that are changed in place. Even an XObject that only one
  // dictionary names is copied, since many pages may share that dictionary. Placements that are changed alike get the
  // same copy.
  template <class R, class F>
  void ChangeResource(std::initializer_list<GInternedName> keys, F write) {
    const GSharedObject<GOXObjectResource> copy = CopyResource(keys);
    write(static_cast<R&>(*copy));
    TakeResource(ShareCopy(copy));
  }
  // The step of Accept that visits the resource and takes what replaces it.
  void ProcessResource(GOVisitor& visitor);

 private:
  GSharedObject<GOXObjectResource> CopyResource(std::initializer_list<GInternedName> keys) const;
  GSharedObject<GOXObjectResource> ShareCopy(const GSharedObject<GOXObjectResource>& copy) const;
  bool IsOfItsKind(const GOXObjectResource& resource) const;

  GSharedObject<GOXObjectResource> resource_;
};

// A placement of PostScript code.
class GOPSXObject final : public GOXObject {
 public:
  static constexpr GOObjectTypeSet kTypes = GOXObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kPSXObject);

  using GOXObject::GOXObject;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
};

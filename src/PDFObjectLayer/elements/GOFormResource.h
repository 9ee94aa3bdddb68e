#pragma once

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GOTransparencyGroup.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"

// A form XObject: the entries of its dictionary. Its content is parsed by each placement (GOForm), through which fixes
// also change it; the setters here write at once, for all placements. Entries that can't be read or written throw a
// GOSimpleException whose text names them.
class GOFormResource final : public GOXObjectResource, public GOTransparencyGroup {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOXObjectResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kFormResource);

  // A new form that draws nothing.
  static GSharedObject<GOFormResource> GOFormResourceNew(const GADoc& doc, const GRect& box);
  explicit GOFormResource(const GAObject& stream);
  ~GOFormResource() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  // A form, also where the stream does not say so, as that of an appearance may not.
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;

  // In the form's own space, with ordered corners.
  GRect GetBBox() const;
  void SetBBox(const GRect& box);
  // From that space to the one in which the form is drawn; the identity when there is none.
  GMatrix GetMatrix() const;
  void SetMatrix(const GMatrix& matrix);
  GRect GetTransformedBBox() const { return GetBBox().Transform(GetMatrix()); }

  // Without them it uses those of the page.
  bool HasResources() const;
  std::int32_t GetStructParent() const;  // -1 without one
  bool HasPieceInfo() const;
  GDateTime GetLastModified() const;  // now, when it does not tell
  void SetLastModifiedNow();

  bool HasTransparencyGroup() const override;
  void RemoveTransparencyGroup() override;
  GSharedObject<GOColorSpaceResource> GetGroupColorSpace() override;
  void SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) override;
  bool IsKnockout() const override;
  void SetKnockout(bool knockout) override;
  bool IsIsolated() const override;
  void SetIsolated(bool isolated) override;

 private:
  // Empty when there is none.
  GADict GetGroup() const;
  GADict EnsureTransparencyGroup();
  bool GetGroupFlag(const GInternedName& key) const;

  GSharedObject<GOColorSpaceResource> groupColorSpace_;
};

#pragma once

#include <functional>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOStreamContainer.h"
#include "PDFObjectLayer/core/GOTransparencyGroup.h"

// One stream under an annotation's "AP", as the container of a GOAppearanceContent. The annotation keeps it. Names that
// its resources lack are looked up in the defaults of the form, then in those of the page that is current at its first
// use.
class GOAnnotationAppearance final : public GOStreamContainer, public GRefCount, public GOTransparencyGroup {
 public:
  GOAnnotationAppearance(const GAStream& stream, GOAnnotation::Appearance which, const GBuffer& state)
      : stream_(stream), which_(which), state_(state) {}

  GAStream GetStream() const override { return stream_; }
  GOAnnotation::Appearance GetWhich() const { return which_; }
  const GBuffer& GetState() const { return state_; }  // empty where it is the same in all states
  GOGraphicsState GetInitialGraphicsState() const override;
  void ProcessContent(GOVisitor& visitor) override { VisitContent(visitor, GOObjectKind::kAppearanceContent); }

  // The resources that fields without some of their own use, as they stand in the document; null when it has none.
  static GAObject GetFormDefaults(const GADoc& doc);

  GMatrix GetMatrix() const;  // its entry, or the identity
  // Both go on with a copy of the stream, since other annotations may use it. The annotation has yet to store that.
  void SetMatrix(const GMatrix& matrix);
  void RemoveTransparencyGroup() override;
  // That matrix, then what takes its transformed box onto the rectangle (ISO 32000, 12.5.5).
  GMatrix GetMatrixOnto(const GRect& rect) const;
  GMatrix GetPlacementMatrix() const override;

  // The setters change its content, with which the group is written.
  bool HasTransparencyGroup() const override;
  GSharedObject<GOColorSpaceResource> GetGroupColorSpace() override;
  void SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) override;
  bool IsKnockout() const override { return GetGroupFlag("K"_name); }
  void SetKnockout(bool knockout) override;
  bool IsIsolated() const override { return GetGroupFlag("I"_name); }
  void SetIsolated(bool isolated) override;

  // Goes on with a new stream when its content was changed, and says so. The annotation has yet to store that.
  bool WriteBack(bool compress);
  void SetLastModified();

 private:
  void ChangeEntries(const std::function<void(const GADict&)>& change);
  GADict GetGroup() const;  // empty when there is none
  bool GetGroupFlag(const GInternedName& key) const;
  GADict ChangeGroup();
  std::unique_ptr<GOContent> CreateContent() override;
  std::unique_ptr<GOResourceManager> CreateResourceManager() override;

  GAStream stream_;
  GOAnnotation::Appearance which_;
  GBuffer state_;
  GADict newGroup_;  // until it is written
};

class GOAppearanceContent final : public GOContent {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContent::kTypes | GOObjectTypeSet::Of(GOObjectKind::kAppearanceContent);

  explicit GOAppearanceContent(GOAnnotationAppearance* appearance) : GOContent(appearance) {}
  GOAppearanceContent(const GOAppearanceContent& source, GOCloneStrategy& strategy) : GOContent(source, strategy) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
};

// Whose content it is; null for any other.
inline GOAnnotationAppearance* GOGetAppearance(const GOContent& content) {
  return content.IsKind(GOObjectKind::kAppearanceContent) ? static_cast<GOAnnotationAppearance*>(content.GetOwner())
                                                          : nullptr;
}

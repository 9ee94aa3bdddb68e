#pragma once

#include <memory>
#include <optional>
#include <span>

#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOFormResource.h"
#include "PDFObjectLayer/elements/GOXObject.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

// One placement of a form XObject. It parses a content of its own when that is first needed, in the graphics state in
// which it is drawn. Nothing that is changed here reaches other placements: a setter gives it a copy of the XObject,
// and a changed content goes into a new one when the content around it is written.
class GOForm final : public GOXObject, public GOContainer, public GOTransparencyGroup {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOXObject::kTypes | GOContainer::kTypes | GOObjectTypeSet::Of(GOObjectKind::kForm);
  // Visitors enter no form that lies deeper, and none that lies inside itself.
  static constexpr std::size_t kMaxDepth = 100;

  // Over a new XObject that draws nothing yet.
  static std::unique_ptr<GOForm> GOFormNew(const GADoc& doc, const GRect& box);
  // The same around these objects, which it draws where they were.
  static std::unique_ptr<GOForm> GOFormFromObjects(const GADoc& doc, GOContent::Objects objects);
  // Of the objects and their clips, in the coordinates of their content; unbounded ones count only by their clips.
  static GRect ComputeObjectsBoundingBox(std::span<const std::unique_ptr<GOContentObject>> objects);
  explicit GOForm(const GSharedObject<GOFormResource>& resource);
  GOForm(const GOForm& source, GOCloneStrategy& strategy);
  ~GOForm() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  // Clip and soft mask, BeginForm, the resource and the content where the strategy wants them, EndForm.
  void Accept(GOVisitor& visitor) override;
  // Both by its box, whatever it draws there.
  GRect GetBoundingBox(GOBoundsMode mode) const override;
  bool Intersects(const GQuad& quad) const override;

  // The XObject. Its identity is that of the stream: two placements have two contents.
  GOFormResource& GetFormResource() const { return static_cast<GOFormResource&>(*GetXObjectResource()); }
  GAStream GetStream() const { return GetXObjectResource()->GetStream(); }
  // Drops the content, with its changes: not while that is being visited.
  void SetXObjectResource(const GSharedObject<GOXObjectResource>& resource) override;
  GRect GetBBox() const { return GetFormResource().GetBBox(); }  // in the coordinates of its content
  void SetBBox(const GRect& box);
  const GMatrix& GetFormMatrix() const;
  void SetFormMatrix(const GMatrix& matrix);
  std::int32_t GetStructParent() const { return GetFormResource().GetStructParent(); }
  GDateTime GetLastModified() const { return GetFormResource().GetLastModified(); }
  void TouchLastModified();

  GOFormContent* ReadContent() override;
  GOFormContent* GetContent() { return GetWhole(ReadContent()); }
  bool IsContentLoaded() const { return content_ != nullptr; }
  // Names that its resources lack are looked for in those of the content that draws it, and so on up to the page.
  // Throws 1115002 when "Resources" is no dictionary.
  GOResourceManager* GetResourceManager() override;
  const GOObjectTypeSet& GetContainerTypeMask() const override { return kTypes; }
  GMatrix GetPlacementMatrix() const override { return GetFormMatrix().Then(GetMatrix()); }
  void ProcessContent(GOVisitor& visitor) override { Accept(visitor); }
  // Has the content written anew, and parses it for that. Setters tell only the content around the form.
  void MarkContentModified() override;
  // Whether UpdateContent has something to write: the content is loaded, complete and modified.
  bool IsContentModified() const;
  // Writes it into a new XObject, which is the form's from then on; placements whose contents come out alike share it.
  // After a failure it has the old one.
  void UpdateContent(bool compress);

  // The whole state in which it is drawn; ImportGraphicsState takes only what every element has.
  void SetGraphicsState(const GOGraphicsState& state);
  // Whether the text mode in which it is drawn also clips, which that state doesn't tell.
  bool IsTextClipping() const { return isTextClipping_; }
  void SetTextClipping(bool clips) { isTextClipping_ = clips; }
  // What its content starts with: that state without matrix, clip and soft mask, and for a transparency group with
  // normal blending and no transparency.
  GOGraphicsState GetInitialGraphicsState() const override;
  // Whether its content paints with the colours of that state. Until it is parsed to its end, it may.
  bool UsesInheritedFill() const { return UsesInheritedColor(&GOForm::inheritsFill_, &GOColorState::GetFillColor); }
  bool UsesInheritedStroke() const {
    return UsesInheritedColor(&GOForm::inheritsStroke_, &GOColorState::GetStrokeColor);
  }
  // Whether it depends on them at all: it may also give colours of its own in their spaces, as forms of Ghostscript do.
  bool NeedsInheritedFill() const { return UsesInheritedColor(&GOForm::needsFill_, &GOColorState::GetFillColor); }
  bool NeedsInheritedStroke() const { return UsesInheritedColor(&GOForm::needsStroke_, &GOColorState::GetStrokeColor); }
  // For the parser.
  void SetInheritedColorUse(bool fill, bool stroke) { inheritsFill_ = fill, inheritsStroke_ = stroke; }
  void SetInheritedColorNeed(bool fill, bool stroke) { needsFill_ = fill, needsStroke_ = stroke; }

  bool HasTransparencyGroup() const override { return GetFormResource().HasTransparencyGroup(); }
  void RemoveTransparencyGroup() override;
  GSharedObject<GOColorSpaceResource> GetGroupColorSpace() override;
  void SetGroupColorSpace(const GSharedObject<GOColorSpaceResource>& space) override;
  bool IsKnockout() const override { return GetFormResource().IsKnockout(); }
  void SetKnockout(bool knockout) override;
  bool IsIsolated() const override { return GetFormResource().IsIsolated(); }
  void SetIsolated(bool isolated) override;

 private:
  void ResourceChanged() override;
  bool UsesInheritedColor(bool GOForm::*inherits, const GOColor& (GOColorState::*color)() const) const;
  GOResourceManager* FindOuterResources() const;
  bool MayEnterContent() const;
  void VisitContent(GOVisitor& visitor);
  void Parse(GOContent& content);
  GAStream WriteStream(bool compress);

  GAObject source_;  // the stream that it was made for, by which a ring is known however often a fix copies that
  GOStateRef<GOLineState> line_;
  GOStateRef<GOColorState> color_;
  GOStateRef<GOTextState> text_;
  bool inheritsFill_ = false;
  bool inheritsStroke_ = false;
  bool needsFill_ = false;
  bool needsStroke_ = false;
  bool isTextClipping_ = false;
  mutable std::optional<GMatrix> formMatrix_;
  std::unique_ptr<GOResourceManager> resources_;
  std::unique_ptr<GOFormContent> content_;  // goes before the resources that its forms look into
};

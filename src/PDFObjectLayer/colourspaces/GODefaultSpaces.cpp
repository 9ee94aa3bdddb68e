/*
 * Moves the colours of a content from device spaces to the Default spaces of its owner, and back.
 * A DefaultSpaceSet picks the Defaults that count; visitors derived from GOVReplaceSpaces then
 * look up what they meet in FindReplacement, which also rebuilds spaces around a changed inner
 * one. What moves to a Default is marked as standing for a device space, and the way back goes by
 * these marks. GODeviceSpacesScope takes a content with its Defaults applied, decides which of
 * them stay, returns those colours to device spaces, and applies the Defaults again at its end.
 */
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"

#include <algorithm>
#include <array>
#include <optional>
#include <unordered_map>

#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/content/GOMaskGroup.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOFormResource.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// One row for a family, so the loops below need no switch: the member pointers pick its flag in
// GODeviceFamilies and its getter in GOContainer. makeBlack also serves as the source of the
// device space itself, which is taken from the colour it makes.
struct DeviceFamily {
  GOColorSpaceResource::ColorSpaceType type;
  std::int32_t components;
  bool GODeviceFamilies::*flag;
  const GOColorSpaceRef& (GOContainer::*getDefault)();
  GOColor (*makeBlack)();
};

constexpr std::array<DeviceFamily, 3> kDeviceFamilies = {{
    {GOColorSpaceResource::kDeviceCMYK, 4, &GODeviceFamilies::cmyk, &GOContainer::GetDefaultCMYKSpace,
     [] { return GOColor::CMYK(0, 0, 0, 1); }},
    {GOColorSpaceResource::kDeviceRGB, 3, &GODeviceFamilies::rgb, &GOContainer::GetDefaultRGBSpace,
     [] { return GOColor::RGB(0, 0, 0); }},
    {GOColorSpaceResource::kDeviceGray, 1, &GODeviceFamilies::gray, &GOContainer::GetDefaultGraySpace,
     [] { return GOColor::Gray(0); }},
}};
constexpr GODeviceFamilies kAllDeviceFamilies = {true, true, true};

// The Default spaces of a content that change anything. One that can't stand for its family counts as absent.
class DefaultSpaceSet {
 public:
  DefaultSpaceSet(const GOContent& content, GODeviceFamilies families)
      : DefaultSpaceSet(content.GetOwner(), families) {}
  // Families whose flag is off are not even looked up and count as absent, as all do without an
  // owner.
  DefaultSpaceSet(GOContainer* owner, GODeviceFamilies families) {
    if (!owner) return;
    for (const DeviceFamily& family : kDeviceFamilies) {
      // The try is inside the loop, so a Default that fails to load costs only its own family.
      try {
        const GOColorSpaceRef space = families.*family.flag ? (owner->*family.getDefault)() : nullptr;
        // Numbers move to the Default space unconverted, so the counts must agree: a DefaultRGB
        // space with 4 components is passed over, because RGB has 3.
        if (!space || !space->IsNonPattern() || space->GetComponentCount() != family.components) continue;
        defined_.*family.flag = true;
        // A device space as Default is noted in defined_ alone. Get is empty for it, since there
        // is nothing to replace.
        if (!space->IsDevice()) spaces_[GetIndex(family)] = space;
      } catch (const GAException&) {
      }
    }
  }

  bool IsEmpty() const { return !spaces_[0] && !spaces_[1] && !spaces_[2]; }
  // Also as the device space itself.
  GODeviceFamilies GetDefined() const { return defined_; }
  const GOColorSpaceRef& Get(const DeviceFamily& family) const { return spaces_[GetIndex(family)]; }
  // Whose Default space it is.
  const DeviceFamily* FindFamily(const GOColorSpaceResource& space) const {
    // An equal space counts as well as the very same object. The families need 4, 3 and 1
    // components, so the order of the rows does not decide the answer.
    for (const DeviceFamily& family : kDeviceFamilies) {
      if (Get(family) && (Get(family) == &space || Get(family)->IsEqual(space))) return &family;
    }
    return nullptr;
  }

 private:
  // The position follows from the address, so the argument must be an element of kDeviceFamilies
  // and not a copy of one: the RGB row gives 1.
  static std::size_t GetIndex(const DeviceFamily& family) { return &family - kDeviceFamilies.data(); }

  std::array<GOColorSpaceRef, kDeviceFamilies.size()> spaces_;
  GODeviceFamilies defined_;
};

// Looks at the space itself and not inside it: Indexed over DeviceRGB gives none.
const DeviceFamily* FindDeviceFamily(const GOColorSpaceResource& space) {
  for (const DeviceFamily& family : kDeviceFamilies) {
    if (family.type == space.GetFamily()) return &family;
  }
  return nullptr;
}

// The one space that this one is built on, or none. Such chains are short and never rings.
GOColorSpaceRef GetInnerSpace(const GOColorSpaceResource& space) {
  if (const auto* special = space.As<GOSpecialColorSpace>()) return special->GetAlternateSpace();
  if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return {};
  GOColorSpaceRef base = space.GetBaseSpace();
  // A space can name itself as its base. Returning none for that ends the walks of FindReplacement
  // and HoldsDefault.
  return base == &space ? nullptr : base;
}

// Works on a shallow clone, so other users of the original keep their inner space. A kTilingBase
// space comes back itself, which FindReplacement takes for no change.
GOColorSpaceRef CopyWithInnerSpace(const GOColorSpaceRef& space, const GOColorSpaceRef& inner) {
  if (space->GetFamily() == GOColorSpaceResource::kTilingBase) return space;
  GOCloneStrategyShallow strategy(space->GetObject().GetDoc());
  const GOColorSpaceRef copy(static_cast<GOColorSpaceResource*>(space->Clone(strategy).Get()));
  if (auto* special = copy->As<GOSpecialColorSpace>()) {
    special->SetAlternateSpace(*inner);
  } else if (auto* indexed = copy->As<GOIndexedSpace>()) {
    indexed->SetBaseSpace(*inner);
  } else if (auto* uncoloured = copy->As<GOUncoloredTilingColorSpace>()) {
    uncoloured->SetUnderlyingSpace(*inner);
  } else if (auto* shading = copy->As<GOShadingColorSpace>()) {
    // The copy of the pattern shares the shading.
    const GSharedObject<GOShadingResource> own = space->As<GOShadingColorSpace>()->GetShading()->CopyForColorSpace();
    own->SetColorSpace(inner);
    // Until this entry is replaced, the cloned pattern still leads to the shading in the old
    // space.
    shading->GetDict().Put("Shading"_name, own->GetObject());
  }
  return copy;
}

// Takes the colour spaces of a content's objects through Replace, and each space, at any depth, only once.
class GOVReplaceSpaces : public GOVCollector {
 public:
  using GOVCollector::GOVCollector;

  void BeginPageContent(GOPageContent& content) override {
    if (GOContainer* owner = content.GetOwner()) VisitGroup(*static_cast<GOPage*>(owner));
  }
  void BeginContent(GOContent& content) override {
    if (GOAnnotationAppearance* appearance = GOGetAppearance(content)) VisitGroup(*appearance);
  }
  void BeginForm(GOForm& form) override {
    // The form tells whether a colour is inherited, while the state holds the colours. They are
    // changed in this local state, and the form is touched only if one of them really moved.
    GOGraphicsState state = form.GetInitialGraphicsState();
    if (ReplaceColors(form, state)) {
      form.ExportGraphicsState(state);
      form.SetGraphicsState(state);
    }
    VisitGroup(form);
  }
  void VisitPath(GOPath& path) override { ReplaceColors(path, path); }
  void VisitText(GOText& text) override { ReplaceColors(text, text); }
  void VisitImage(GOImage& image) override {
    // A mask has no colours of its own but is painted in one, so it is treated like a fill.
    if (image.IsImageMask()) return ReplaceMaskColor(image);
    if (const GOColorSpaceRef space = FindReplacement(image.GetColorSpace())) ReplaceImageSpace(image, space);
  }
  void VisitInlineImage(GOInlineImage& image) override {
    if (image.IsImageMask()) return ReplaceMaskColor(image);
    if (const GOColorSpaceRef space = FindReplacement(image.GetColorSpace())) image.SetColorSpace(space);
  }
  void VisitShading(GOShading& shading) override {
    const GOColorSpaceRef space = Concerns(shading) ? FindReplacement(shading.GetColorSpace()) : nullptr;
    if (!space) return;
    // Maps a shading resource to the one that took its place, so objects that shared a shading
    // share the new one, too. The key is read before SetColorSpace can change which resource the
    // shading has.
    GSharedObject<GOShadingResource>& copy = shadings_[shading.GetShadingResource()];
    copy ? shading.SetShadingResource(copy) : static_cast<void>(shading.SetColorSpace(space));
    copy = shading.GetShadingResource();
    // The way back asks for this mark in Concerns. There GetNewOrigin is kNamed, so the same line
    // clears it.
    shading.SetStandsForDeviceSpace(GetNewOrigin() == GOColor::kDevice);
  }

 protected:
  // What stands for this very space: itself to stop here, or none to go on with the space inside it.
  virtual GOColorSpaceRef Replace(const GOColorSpaceRef& space) = 0;
  virtual void ReplaceImageSpace(GOImage&, const GOColorSpaceRef&) {}
  virtual void ReplaceGroupSpace(GOTransparencyGroup&, const GOColorSpaceRef&) {}
  virtual bool Concerns(const GOColor&) const { return true; }
  virtual bool Concerns(const GOShading&) const { return true; }
  // Whether the same space may have another answer in the next content.
  virtual bool DependsOnContent() const { return false; }
  virtual GOColor::Origin GetNewOrigin() const { return GOColor::kNamed; }

 private:
  // None when it stays.
  GOColorSpaceRef FindReplacement(const GOColorSpaceRef& space) {
    if (!space) return {};
    // A known answer is final, even when it is none. It is worked out again only if it depends on
    // the content, as a device space can be covered by its own Default in one form and not in the
    // next.
    if (const auto known = replacements_.find(space); known != replacements_.end() && !DependsOnContent())
      return known->second;
    replacements_[space] = nullptr;  // also after a failure
    GOColorSpaceRef result = Replace(space);
    // Without an answer for the space as a whole, the search goes on inside. For Indexed over
    // DeviceRGB with a DefaultRGB space, the inner call returns the Default, and the result is a
    // copy of the Indexed space built on it.
    if (!result) {
      if (const GOColorSpaceRef inner = FindReplacement(GetInnerSpace(*space))) {
        result = CopyWithInnerSpace(space, inner);
        auto* const special = result->As<GOSpecialColorSpace>();
        // Marks the copied ink itself, so that GOStandsForDeviceSpace recognizes its colours by
        // their space, whatever their origin says.
        if (special && GetNewOrigin() == GOColor::kDevice) special->SetHasDefaultAlternate();
      }
    }
    // Replace may have returned the space itself to end the search; callers see that as none, just
    // like a space that nobody wanted to change.
    return replacements_[space] = result == space ? nullptr : result;
  }

  // What an object inherits was chosen where other Default spaces may hold.
  static bool InheritsFill(const GOContentObject& object, const GOColor& color) {
    return object.GetParent() && object.GetParent()->InheritsFill(color);
  }
  static bool InheritsStroke(const GOContentObject& object, const GOColor& color) {
    return object.GetParent() && object.GetParent()->InheritsStroke(color);
  }

  GOColorSpaceRef FindReplacement(const GOColor& color) {
    return Concerns(color) ? FindReplacement(color.GetColorSpace()) : nullptr;
  }
  // Changes the space and the origin but converts no numbers. This relies on DefaultSpaceSet,
  // which admits only spaces with the component count of their family.
  GOColor MoveTo(const GOColorSpaceRef& space, const GOColor& color) const {
    GOColor result(space, color.View());
    result.SetOrigin(GetNewOrigin());
    return result;
  }

  template <class Holder>
  bool ReplaceColors(const GOContentObject& object, Holder& holder) {
    const GOColor &fillColor = holder.GetFillColor(), &strokeColor = holder.GetStrokeColor();
    // Both answers are found before either colour is set, and the colours are then read anew,
    // because setting one may change what these references lead to.
    const GOColorSpaceRef fill = InheritsFill(object, fillColor) ? nullptr : FindReplacement(fillColor),
                          stroke = InheritsStroke(object, strokeColor) ? nullptr : FindReplacement(strokeColor);
    if (fill) holder.SetFillColor(MoveTo(fill, holder.GetFillColor()));
    if (stroke) holder.SetStrokeColor(MoveTo(stroke, holder.GetStrokeColor()));
    return fill || stroke;
  }

  void ReplaceMaskColor(GOImageInterface& mask) {
    if (InheritsFill(mask.AsElement(), mask.GetMaskColor())) return;
    if (const GOColorSpaceRef space = FindReplacement(mask.GetMaskColor()))
      mask.SetMaskColor(MoveTo(space, mask.GetMaskColor()));
  }

  void VisitGroup(GOTransparencyGroup& group) {
    if (!group.HasTransparencyGroup()) return;
    if (const GOColorSpaceRef space = FindReplacement(group.GetGroupColorSpace())) ReplaceGroupSpace(group, space);
  }

  std::unordered_map<GOColorSpaceRef, GOColorSpaceRef> replacements_;
  std::unordered_map<GSharedObject<GOShadingResource>, GSharedObject<GOShadingResource>> shadings_;
};

class GOReplaceWithDefaultCS final : public GOVReplaceSpaces {
 public:
  explicit GOReplaceWithDefaultCS(const DefaultSpaceSet& defaults) : defaults_(defaults) {}

 private:
  GOColorSpaceRef Replace(const GOColorSpaceRef& space) override {
    if (const DeviceFamily* family = FindDeviceFamily(*space)) return defaults_.Get(*family);
    // A Default space is left whole. If DefaultCMYK is a DeviceN space with DeviceCMYK as its
    // alternate, going inside would build the Default into itself.
    return defaults_.FindFamily(*space) ? space : nullptr;
  }
  // The override leaves the space that the image names in place, so GOReplaceWithDeviceCS only has
  // to drop it again.
  void ReplaceImageSpace(GOImage& image, const GOColorSpaceRef& space) override { image.SetColorSpaceOverride(space); }
  void ReplaceGroupSpace(GOTransparencyGroup& group, const GOColorSpaceRef& space) override {
    group.SetGroupColorSpaceOverride(space);
  }
  // This origin is what later tells a moved colour from one whose space was named outright.
  GOColor::Origin GetNewOrigin() const override { return GOColor::kDevice; }

  const DefaultSpaceSet& defaults_;
};

// What names the Default space itself goes on doing so.
class GOReplaceWithDeviceCS final : public GOVReplaceSpaces {
 public:
  explicit GOReplaceWithDeviceCS(const DefaultSpaceSet& defaults) : defaults_(defaults) {}

 private:
  GOColorSpaceRef Replace(const GOColorSpaceRef& space) override {
    const DeviceFamily* const family = defaults_.FindFamily(*space);
    // None for other spaces lets the search go on inside, so Indexed over the Default becomes
    // Indexed over the device space.
    return family ? family->makeBlack().GetColorSpace() : nullptr;
  }
  void ReplaceImageSpace(GOImage& image, const GOColorSpaceRef&) override { image.SetColorSpaceOverride(nullptr); }
  void ReplaceGroupSpace(GOTransparencyGroup& group, const GOColorSpaceRef&) override {
    group.SetGroupColorSpaceOverride(nullptr);
  }
  // A colour without the mark is not even looked up and keeps the Default space as its own.
  bool Concerns(const GOColor& color) const override { return GOStandsForDeviceSpace(color); }
  bool Concerns(const GOShading& shading) const override { return shading.StandsForDeviceSpace(); }

  const DefaultSpaceSet& defaults_;
};

// For Default spaces that are about to leave the resources: images and groups get to name them themselves.
class GOVSaveImageDefaultColorspace final : public GOVCollector {
 public:
  explicit GOVSaveImageDefaultColorspace(const DefaultSpaceSet& defaults) : defaults_(defaults) {}

  void VisitImage(GOImage& image) override {
    // Turns the override into the image's own space, so the image no longer depends on an entry in
    // the resources. Overrides without one of these Defaults stay as they are.
    if (const GOColorSpaceRef space = image.GetColorSpaceOverride(); HoldsDefault(space)) image.SetColorSpace(space);
  }
  void BeginForm(GOForm& form) override { SaveGroupSpace(form); }
  void BeginPageContent(GOPageContent& content) override { SaveGroupSpace(*static_cast<GOPage*>(content.GetOwner())); }
  void BeginContent(GOContent& content) override {
    if (GOAnnotationAppearance* appearance = GOGetAppearance(content)) SaveGroupSpace(*appearance);
  }

 private:
  // Follows the chain inward, so Indexed over a Default counts as well. An empty reference skips
  // the loop and gives false.
  bool HoldsDefault(GOColorSpaceRef space) const {
    while (space && !defaults_.FindFamily(*space)) space = GetInnerSpace(*space);
    return static_cast<bool>(space);
  }
  void SaveGroupSpace(GOTransparencyGroup& group) const {
    if (const GOColorSpaceRef space = group.GetGroupColorSpaceOverride(); HoldsDefault(space))
      group.SetGroupColorSpace(space);
  }

  const DefaultSpaceSet& defaults_;
};

// Replaces nothing, and notes what it meets; `kinds` are the contents below that it enters.
class GOVGetDefaultAndDeviceColorspaceUsage final : public GOVReplaceSpaces {
 public:
  GOVGetDefaultAndDeviceColorspaceUsage(const DefaultSpaceSet& defaults, const GOObjectTypeSet& kinds)
      : GOVReplaceSpaces(kinds), defaults_(defaults), entersContents_(!(kinds == GOObjectTypeSet())) {}

  GODeviceFamilies usesDefault;
  GODeviceFamilies usesDevice;

 private:
  GOColorSpaceRef Replace(const GOColorSpaceRef& space) override {
    if (const DeviceFamily* device = FindDeviceFamily(*space)) {
      // Adds to the flag and never clears it, so one use not covered by a form's own Default is
      // enough.
      usesDevice.*device->flag |= !HasOwnDefault(*device);
    } else if (const DeviceFamily* family = defaults_.FindFamily(*space)) {
      usesDefault.*family->flag = true;
      // Returning the space ends the search, so a device space inside the Default does not count
      // as a use of that device space.
      return space;
    } else if (const DeviceFamily* const alternate = FindAlternateWithDefault(*space)) {
      usesDefault.*alternate->flag = true;
      // Stops here for the same reason: the alternate is a device space, but it stands for the
      // Default.
      return space;
    }
    return {};
  }

  // Of an ink that was taken from the file as it is defined there.
  const DeviceFamily* FindAlternateWithDefault(const GOColorSpaceResource& space) const {
    const auto* const special = space.As<GOSpecialColorSpace>();
    if (!special || !special->HasDefaultAlternate()) return nullptr;
    const DeviceFamily* const family = FindDeviceFamily(*special->GetAlternateSpace());
    return family && defaults_.Get(*family) ? family : nullptr;
  }
  bool DependsOnContent() const override { return entersContents_; }
  // Such a form takes none from above. One without resources gets its own when it is written anew.
  bool HasOwnDefault(const DeviceFamily& family) const {
    const GOContent* const content = entersContents_ ? GOContextStack::GetCurrentContent() : nullptr;
    // Outside a form nothing can cover the Default that is being examined, so the use counts.
    if (!content || !content->IsKind(GOObjectKind::kFormContent)) return false;
    GOForm* const form = static_cast<const GOFormContent*>(content)->GetForm();
    const bool isSeparate = form && (form->GetFormResource().HasResources() || form->IsContentModified());
    // With its own Default for the family, such a form does not depend on the one from above. A
    // form that is not separate goes by the surrounding resources, and the answer is false.
    return isSeparate && (form->*family.getDefault)();
  }

  const DefaultSpaceSet& defaults_;
  bool entersContents_;
};

// What a form's objects inherit follows when the colours in which it is drawn get other spaces.
class GOVPassColorsOn final : public GOVCollector {
 public:
  static void IntoFormsOf(GOContent& content) {
    // Goes through the direct objects only; BeginForm takes care of the forms within these forms.
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
      if (GOContentObject& object = content.GetObjectAt(i); object.IsKind(GOObjectKind::kForm))
        Into(static_cast<GOForm&>(object));
    }
  }

  void BeginForm(GOForm& form) override {
    GOGraphicsState state = form.GetInitialGraphicsState();
    // If the form is drawn in colours of its own, nothing changes for its objects, and the descent
    // ends here.
    if (!PassOn(state)) return;
    form.ExportGraphicsState(state);
    form.SetGraphicsState(state);
    Into(form);
  }
  void VisitPath(GOPath& path) override { PassOn(path); }
  void VisitText(GOText& text) override { PassOn(text); }
  void VisitImage(GOImage& image) override { PassOnToMask(image); }
  void VisitInlineImage(GOInlineImage& image) override { PassOnToMask(image); }

 private:
  GOVPassColorsOn(const GOContent& content, const GOColorState& colors) : content_(content), colors_(colors) {}

  static void Into(GOForm& form) {
    // Without loaded content there are no objects that could hold the old colours.
    if (!form.IsContentLoaded()) return;
    GOContent& content = *form.ReadContent();
    // What the objects were given so far, against what the form is drawn in now. If the fill moved
    // from DeviceRGB to a Default space, the objects that took over the old fill must move as
    // well, while a path with a fill of its own keeps it.
    const GOStateRef<GOColorState> old = content.GetInheritedColors(),
                                   now = content.GetInitialGraphicsState().GetColorState();
    const auto follow = [](const GOColor& before, const GOColor& after) {
      return before.HasColorSpace() && !before.Equals(after);
    };
    const bool fill = follow(old->GetFillColor(), now->GetFillColor()),
               stroke = follow(old->GetStrokeColor(), now->GetStrokeColor());
    if (!fill && !stroke) return;
    // Stroke comes first, then fill. The one that does not follow keeps its old colour, so it
    // still matches the objects that inherited it.
    const auto colors = GOStateRef<GOColorState>::Make(stroke ? now->GetStrokeColor() : old->GetStrokeColor(),
                                                       fill ? now->GetFillColor() : old->GetFillColor());
    const GOContent::UntrackedScope untracked(content);
    GOVPassColorsOn visitor(content, *colors);
    content.Accept(visitor);
    // Comes last, since PassOn asks the content what is inherited and needs the answer by the old
    // colours while the objects are visited.
    content.SetInheritedColors(colors);
  }

  template <class Holder>
  bool PassOn(Holder& holder) {
    // Both questions are asked before either colour is set, so the first change cannot influence
    // the second answer.
    const bool fill = content_.InheritsFill(holder.GetFillColor()),
               stroke = content_.InheritsStroke(holder.GetStrokeColor());
    if (fill) holder.SetFillColor(colors_.GetFillColor());
    if (stroke) holder.SetStrokeColor(colors_.GetStrokeColor());
    return fill || stroke;
  }
  void PassOnToMask(GOImageInterface& image) {
    if (image.IsImageMask() && content_.InheritsFill(image.GetMaskColor())) image.SetMaskColor(colors_.GetFillColor());
  }

  const GOContent& content_;
  const GOColorState& colors_;
};

// Forms without resources go by those of the content that draws them. Written anew, they have their own.
void GiveFormsOwnResources(GOContent& content, const DefaultSpaceSet& leaving) {
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    GOContentObject& object = content.GetObjectAt(i);
    if (!object.IsKind(GOObjectKind::kForm)) continue;
    auto& form = static_cast<GOForm&>(object);
    if (form.GetFormResource().HasResources() || form.IsContentModified()) continue;
    // All contents below are entered, because a form deeper down can use the same Default.
    // `leaving` holds only the Defaults that go, so uses of the others do not mark the form.
    GOVGetDefaultAndDeviceColorspaceUsage usage(leaving, GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents));
    form.Accept(usage);
    if (usage.usesDefault.Any()) form.MarkContentModified();
  }
}

// Of the device space in which an opacity mask blends. No content is around it: its own Default space stands for that.
const DeviceFamily* FindMaskBlendingFamily(const GOContent& content) {
  // The kind must be checked before the cast, as pages and other contents come here, too.
  if (!content.IsKind(GOObjectKind::kFormContent)) return nullptr;
  const auto& group = static_cast<const GOFormContent&>(content);
  if (!GOIsMaskGroup(group) || !group.GetForm()->HasTransparencyGroup()) return nullptr;
  const GOColorSpaceRef space = group.GetForm()->GetGroupColorSpace();
  return space ? FindDeviceFamily(*space) : nullptr;
}

void ApplyDefaultSpaceSet(GOContent& content, const DefaultSpaceSet& defaults) {
  if (defaults.IsEmpty()) return;
  GOReplaceWithDefaultCS visitor(defaults);
  content.Accept(visitor);
}

void RestoreDeviceSpaceSet(GOContent& content, const DefaultSpaceSet& defaults) {
  if (defaults.IsEmpty()) return;
  GOReplaceWithDeviceCS visitor(defaults);
  content.Accept(visitor);
}

}  // namespace

void GOApplyDefaultSpaces(GOContent& content) {
  // The set is a temporary to which the visitor only refers; both are done by the end of this
  // statement. The forms follow afterwards, since they compare their inherited colours with the
  // new ones.
  ApplyDefaultSpaceSet(content, DefaultSpaceSet(content, kAllDeviceFamilies));
  GOVPassColorsOn::IntoFormsOf(content);
}

void GORestoreDeviceSpaces(GOContent& content, GODeviceFamilies families) {
  RestoreDeviceSpaceSet(content, DefaultSpaceSet(content, families));
  GOVPassColorsOn::IntoFormsOf(content);
}

bool GOStandsForDeviceSpace(const GOColor& color) {
  if (color.GetOrigin() == GOColor::kDevice) return true;
  const auto* const special = color.HasColorSpace() ? color.GetColorSpace()->As<GOSpecialColorSpace>() : nullptr;
  // An ink also carries the mark in its space, so a colour newly made in that space is recognized
  // without the origin.
  return special && special->HasDefaultAlternate();
}

bool GOAreOfSameInk(const GOColorSpaceRef& was, const GOColorSpaceRef& now) {
  const GOColorSpaceRef old = was ? was->GetUltimateBaseSpace() : nullptr,
                        base = now ? now->GetUltimateBaseSpace() : nullptr;
  // Two equal RGB spaces are not of the same ink: the base must be a Separation or DeviceN space.
  // Indexed over such a space counts, as its ultimate base is compared, and an empty reference
  // gives false.
  return old && base && base->As<GOSpecialColorSpace>() && old->IsEqual(*base);
}

GOColorSpaceRef GOFindDefaultSpace(GOContainer& owner, const GOColorSpaceRef& space) {
  const DeviceFamily* const family = space ? FindDeviceFamily(*space) : nullptr;
  // The conditional makes a copy of the reference, so it outlasts the temporary set. Only the
  // space itself is exchanged: Indexed over DeviceRGB comes back as it was, and so does an empty
  // reference.
  const GOColorSpaceRef found = family ? DefaultSpaceSet(&owner, kAllDeviceFamilies).Get(*family) : nullptr;
  return found ? found : space;
}

GOColorSpaceRef GOFindDeviceSpace(GOContainer& owner, const GOColorSpaceRef& space) {
  const DefaultSpaceSet defaults(&owner, kAllDeviceFamilies);
  const DeviceFamily* const family = space ? defaults.FindFamily(*space) : nullptr;
  // The reverse of GOFindDefaultSpace, again without looking inside: a space that merely contains
  // a Default is returned unchanged.
  return family ? family->makeBlack().GetColorSpace() : space;
}

bool GOMeetsDefaultSpaces(GOContent& content) {
  const DefaultSpaceSet defaults(content, kAllDeviceFamilies);
  if (defaults.IsEmpty()) return false;
  GOVGetDefaultAndDeviceColorspaceUsage usage(defaults, GOObjectTypeSet());
  content.Accept(usage);
  return std::ranges::any_of(kDeviceFamilies, [&](const DeviceFamily& family) {
    // Both must hold for the same family. A DefaultRGB space means nothing to a content that uses
    // only DeviceGray.
    return defaults.Get(family) && usage.usesDevice.*family.flag;
  });
}

void GONameDefaultSpaces(GOContent& content) {
  const DefaultSpaceSet defaults(content, kAllDeviceFamilies);
  GOVSaveImageDefaultColorspace visitor(defaults);
  content.Accept(visitor);
}

GODeviceSpacesScope::GODeviceSpacesScope(GOContent& content, bool keepAll) : content_(content) {
  const DefaultSpaceSet defaults(content, kAllDeviceFamilies);
  // Nothing is kept then, so the destructor has nothing to undo.
  if (!defaults.GetDefined().Any()) return;
  GOVGetDefaultAndDeviceColorspaceUsage usage(defaults, GOObjectTypeSet());
  content.Accept(usage);
  if (const DeviceFamily* const family = FindMaskBlendingFamily(content)) usage.usesDefault.*family->flag = true;
  // Viewers apply a Default space in the forms, cells and glyphs below, too, where these have none of their own.
  std::optional<GOVGetDefaultAndDeviceColorspaceUsage> below;
  const auto isUsedBelow = [&](const DeviceFamily& family) {
    // Walks the contents below at most once, and only if a family can't be decided from the
    // content itself.
    if (!below) content.Accept(below.emplace(defaults, GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents)));
    return below->usesDevice.*family.flag || below->usesDefault.*family.flag;
  };

  for (const DeviceFamily& family : kDeviceFamilies) {
    if (!(defaults.GetDefined().*family.flag)) continue;
    // A colour still in the device space here was not moved by a Default. Keeping a real Default
    // would change it in a viewer, so that Default has to go. With one path in the DefaultRGB
    // space and another in plain DeviceRGB, RGB becomes needless and unshielded.
    const bool device = usage.usesDevice.*family.flag;
    // The device space as its own Default shields the content from the one above.
    const bool needed =
        defaults.Get(family) ? !device && (usage.usesDefault.*family.flag || isUsedBelow(family)) : device;
    kept_.*family.flag = keepAll || needed;
    needless_.*family.flag = !keepAll && !needed;
    unshielded_.*family.flag = !keepAll && !needed && device;
  }
  try {
    // What loses its Default is secured first: images and groups name the space themselves, and
    // forms that relied on it get resources of their own. Only then do the colours of the kept
    // families return to device spaces.
    if (const DefaultSpaceSet leaving(content, needless_); !leaving.IsEmpty()) {
      GOVSaveImageDefaultColorspace visitor(leaving);
      content.Accept(visitor);
      GiveFormsOwnResources(content, leaving);
    }
    RestoreDeviceSpaceSet(content, DefaultSpaceSet(content, kept_));
  } catch (...) {
    // The destructor does not run for an object whose constructor throws, so colours already moved
    // are put back here.
    Undo();
    throw;
  }
}

GODeviceSpacesScope::~GODeviceSpacesScope() { Undo(); }

// Object by object, since a walk would let the user cancel it.
void GODeviceSpacesScope::Undo() noexcept {
  if (!kept_.Any()) return;
  try {
    const DefaultSpaceSet defaults(content_, kept_);
    // Empty if the kept Defaults are device spaces themselves, for which no colour was moved.
    if (defaults.IsEmpty()) return;
    GOReplaceWithDefaultCS visitor(defaults);
    visitor.Guard([&] {
      // Without a walk nobody calls these methods, so the one for this kind of content is called
      // by hand. It gives the group of the page or appearance its override back.
      content_.IsKind(GOObjectKind::kPageContent) ? visitor.BeginPageContent(static_cast<GOPageContent&>(content_))
                                                  : visitor.BeginContent(content_);
    });
    for (std::int32_t i = 0; i < content_.GetObjectCount(); ++i) content_.GetObjectAt(i).Accept(visitor);
  } catch (...) {
    content_.SetComplete(false);  // some of its colours are wrong now: it must never be written
  }
}

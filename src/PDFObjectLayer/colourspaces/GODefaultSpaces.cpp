#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"

#include <array>
#include <optional>
#include <unordered_map>

#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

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
  DefaultSpaceSet(const GOContent& content, GODeviceFamilies families) {
    GOContainer* const owner = content.GetOwner();
    if (!owner) return;
    for (const DeviceFamily& family : kDeviceFamilies) {
      try {
        const GOColorSpaceRef space = families.*family.flag ? (owner->*family.getDefault)() : nullptr;
        if (!space || !space->IsNonPattern() || space->GetComponentCount() != family.components) continue;
        defined_.*family.flag = true;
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
    for (const DeviceFamily& family : kDeviceFamilies) {
      if (Get(family) && (Get(family) == &space || Get(family)->IsEqual(space))) return &family;
    }
    return nullptr;
  }

 private:
  static std::size_t GetIndex(const DeviceFamily& family) { return &family - kDeviceFamilies.data(); }

  std::array<GOColorSpaceRef, kDeviceFamilies.size()> spaces_;
  GODeviceFamilies defined_;
};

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
  return base == &space ? nullptr : base;
}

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
  void BeginForm(GOForm& form) override {
    GOGraphicsState state = form.GetInitialGraphicsState();
    if (ReplaceColors(state)) {
      form.ExportGraphicsState(state);
      form.SetGraphicsState(state);
    }
    VisitGroup(form);
  }
  void VisitPath(GOPath& path) override { ReplaceColors(path); }
  void VisitText(GOText& text) override { ReplaceColors(text); }
  void VisitImage(GOImage& image) override {
    if (image.IsImageMask()) return ReplaceMaskColor(image);
    if (const GOColorSpaceRef space = FindReplacement(image.GetColorSpace())) ReplaceImageSpace(image, space);
  }
  void VisitInlineImage(GOInlineImage& image) override {
    if (image.IsImageMask()) return ReplaceMaskColor(image);
    if (const GOColorSpaceRef space = FindReplacement(image.GetColorSpace())) image.SetColorSpace(space);
  }
  void VisitShading(GOShading& shading) override {
    const GOColorSpaceRef space = FindReplacement(shading.GetColorSpace());
    if (!space) return;
    GSharedObject<GOShadingResource>& copy = shadings_[shading.GetShadingResource()];
    if (copy) return shading.SetShadingResource(copy);
    shading.SetColorSpace(space);
    copy = shading.GetShadingResource();
  }

 protected:
  // What stands for this very space: itself to stop here, or none to go on with the space inside it.
  virtual GOColorSpaceRef Replace(const GOColorSpaceRef& space) = 0;
  virtual void ReplaceImageSpace(GOImage&, const GOColorSpaceRef&) {}
  virtual void ReplaceGroupSpace(GOTransparencyGroup&, const GOColorSpaceRef&) {}

 private:
  // None when it stays.
  GOColorSpaceRef FindReplacement(const GOColorSpaceRef& space) {
    if (!space) return {};
    if (const auto known = replacements_.find(space); known != replacements_.end()) return known->second;
    replacements_[space] = nullptr;  // also after a failure
    GOColorSpaceRef result = Replace(space);
    if (!result) {
      if (const GOColorSpaceRef inner = FindReplacement(GetInnerSpace(*space)))
        result = CopyWithInnerSpace(space, inner);
    }
    return replacements_[space] = result == space ? nullptr : result;
  }

  template <class Holder>
  bool ReplaceColors(Holder& holder) {
    const GOColorSpaceRef fill = FindReplacement(holder.GetFillColor().GetColorSpace()),
                          stroke = FindReplacement(holder.GetStrokeColor().GetColorSpace());
    if (fill) holder.SetFillColor(GOColor(fill, holder.GetFillColor().View()));
    if (stroke) holder.SetStrokeColor(GOColor(stroke, holder.GetStrokeColor().View()));
    return fill || stroke;
  }

  void ReplaceMaskColor(GOImageInterface& mask) {
    if (const GOColorSpaceRef space = FindReplacement(mask.GetMaskColor().GetColorSpace()))
      mask.SetMaskColor(GOColor(space, mask.GetMaskColor().View()));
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
    return defaults_.FindFamily(*space) ? space : nullptr;
  }
  void ReplaceImageSpace(GOImage& image, const GOColorSpaceRef& space) override { image.SetColorSpaceOverride(space); }
  void ReplaceGroupSpace(GOTransparencyGroup& group, const GOColorSpaceRef& space) override {
    group.SetGroupColorSpaceOverride(space);
  }

  const DefaultSpaceSet& defaults_;
};

class GOReplaceWithDeviceCS final : public GOVReplaceSpaces {
 public:
  // Without `changeXObjects`, images and groups that name the Default space themselves go on doing so.
  GOReplaceWithDeviceCS(const DefaultSpaceSet& defaults, bool changeXObjects)
      : defaults_(defaults), changeXObjects_(changeXObjects) {}

 private:
  GOColorSpaceRef Replace(const GOColorSpaceRef& space) override {
    const DeviceFamily* const family = defaults_.FindFamily(*space);
    return family ? family->makeBlack().GetColorSpace() : nullptr;
  }
  void ReplaceImageSpace(GOImage& image, const GOColorSpaceRef& space) override {
    image.SetColorSpaceOverride(nullptr);
    if (changeXObjects_ && !image.GetColorSpace()->IsEqual(*space)) image.SetColorSpace(space);
  }
  void ReplaceGroupSpace(GOTransparencyGroup& group, const GOColorSpaceRef& space) override {
    group.SetGroupColorSpaceOverride(nullptr);
    if (changeXObjects_ && !group.GetGroupColorSpace()->IsEqual(*space)) group.SetGroupColorSpace(space);
  }

  const DefaultSpaceSet& defaults_;
  bool changeXObjects_;
};

// For Default spaces that are about to leave the resources: images and groups get to name them themselves.
class GOVSaveImageDefaultColorspace final : public GOVCollector {
 public:
  explicit GOVSaveImageDefaultColorspace(const DefaultSpaceSet& defaults) : defaults_(defaults) {}

  void VisitImage(GOImage& image) override {
    if (const GOColorSpaceRef space = image.GetColorSpaceOverride(); HoldsDefault(space)) image.SetColorSpace(space);
  }
  void BeginForm(GOForm& form) override { SaveGroupSpace(form); }
  void BeginPageContent(GOPageContent& content) override { SaveGroupSpace(*static_cast<GOPage*>(content.GetOwner())); }

 private:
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
      : GOVReplaceSpaces(kinds), defaults_(defaults) {}

  GODeviceFamilies usesDefault;
  GODeviceFamilies usesDevice;

 private:
  GOColorSpaceRef Replace(const GOColorSpaceRef& space) override {
    if (const DeviceFamily* device = FindDeviceFamily(*space)) {
      usesDevice.*device->flag = true;
    } else if (const DeviceFamily* family = defaults_.FindFamily(*space)) {
      usesDefault.*family->flag = true;
      return space;
    }
    return {};
  }

  const DefaultSpaceSet& defaults_;
};

void ApplyDefaultSpaceSet(GOContent& content, const DefaultSpaceSet& defaults) {
  if (defaults.IsEmpty()) return;
  GOReplaceWithDefaultCS visitor(defaults);
  content.Accept(visitor);
}

void RestoreDeviceSpaceSet(GOContent& content, const DefaultSpaceSet& defaults, bool changeXObjects) {
  if (defaults.IsEmpty()) return;
  GOReplaceWithDeviceCS visitor(defaults, changeXObjects);
  content.Accept(visitor);
}

}  // namespace

void GOApplyDefaultSpaces(GOContent& content) {
  ApplyDefaultSpaceSet(content, DefaultSpaceSet(content, kAllDeviceFamilies));
}

void GORestoreDeviceSpaces(GOContent& content, GODeviceFamilies families) {
  RestoreDeviceSpaceSet(content, DefaultSpaceSet(content, families), true);
}

GODeviceSpacesScope::GODeviceSpacesScope(GOContent& content, bool keepAll) : content_(content) {
  const DefaultSpaceSet defaults(content, kAllDeviceFamilies);
  if (!defaults.GetDefined().Any()) return;
  GOVGetDefaultAndDeviceColorspaceUsage usage(defaults, GOObjectTypeSet());
  content.Accept(usage);
  // Viewers apply a Default space in the forms, cells and glyphs below, too, where these have none of their own.
  std::optional<GOVGetDefaultAndDeviceColorspaceUsage> below;
  const auto isUsedBelow = [&](const DeviceFamily& family) {
    if (!below) content.Accept(below.emplace(defaults, GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents)));
    return below->usesDevice.*family.flag || below->usesDefault.*family.flag;
  };

  for (const DeviceFamily& family : kDeviceFamilies) {
    if (!(defaults.GetDefined().*family.flag)) continue;
    const bool device = usage.usesDevice.*family.flag;
    // The device space as its own Default shields the content from the one above.
    const bool needed =
        defaults.Get(family) ? !device && (usage.usesDefault.*family.flag || isUsedBelow(family)) : device;
    kept_.*family.flag = keepAll || needed;
    needless_.*family.flag = !keepAll && !needed;
  }
  try {
    if (const DefaultSpaceSet leaving(content, needless_); !leaving.IsEmpty()) {
      GOVSaveImageDefaultColorspace visitor(leaving);
      content.Accept(visitor);
    }
    RestoreDeviceSpaceSet(content, DefaultSpaceSet(content, kept_), false);
  } catch (...) {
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
    if (defaults.IsEmpty()) return;
    GOReplaceWithDefaultCS visitor(defaults);
    if (content_.IsKind(GOObjectKind::kPageContent))
      visitor.Guard([&] { visitor.BeginPageContent(static_cast<GOPageContent&>(content_)); });
    for (std::int32_t i = 0; i < content_.GetObjectCount(); ++i) content_.GetObjectAt(i).Accept(visitor);
  } catch (...) {
    content_.SetComplete(false);  // some of its colours are wrong now: it must never be written
  }
}

/*
 * Installs, replaces or removes the Default colour spaces of containers so that they match the
 * configured ones. For each container UpdateContainer gathers the spaces in use, lets
 * ClassifyFamily choose an action for each family, and then exchanges the spaces in a fixed order:
 * colours back to the device spaces, new Default spaces set, colours bound to them again. Pages
 * and forms go there directly, while appearances, patterns and Type 3 fonts first pass
 * UpdatePresent, which demands that a Default space is there already. The configured spaces are
 * brought into the current document on first use and kept in adopted_.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeDefaultColors.h"

#include <algorithm>
#include <functional>

#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOVGatherColorInfo.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/native/GAXObjectIdentifiers.h"

namespace {

// One row for each family, with member pointers to its flag, getter and setter, so that the loops
// below treat all three alike. The rows are indexed by Family and must keep its order.
struct DefaultSpaceSlot {
  const char* key;
  GOColorSpaceResource::ColorSpaceType device;
  std::int32_t components;
  bool GODeviceFamilies::*flag;
  const GOColorSpaceRef& (GOContainer::*get)();
  void (GOContainer::*set)(const GOColorSpaceRef&);
};

// By Family.
constexpr DefaultSpaceSlot kDefaultSpaceSlots[] = {
    {"GrayTag", GOColorSpaceResource::kDeviceGray, GOTintValue::kCount, &GODeviceFamilies::gray,
     &GOContainer::GetDefaultGraySpace, &GOContainer::SetDefaultGraySpace},
    {"CMYKTag", GOColorSpaceResource::kDeviceCMYK, GOCMYKValue::kCount, &GODeviceFamilies::cmyk,
     &GOContainer::GetDefaultCMYKSpace, &GOContainer::SetDefaultCMYKSpace},
    {"RGBTag", GOColorSpaceResource::kDeviceRGB, GORGBValue::kCount, &GODeviceFamilies::rgb,
     &GOContainer::GetDefaultRGBSpace, &GOContainer::SetDefaultRGBSpace}};

void ForEachOwnContent(GOContainer& container, const std::function<void(GOContent&)>& use) {
  if (GOContent* const content = container.GetContent()) return use(*content);
  auto* const font = dynamic_cast<GOType3FontResource*>(&container);
  // Without a font the loop ends at once. The counter is wider than a byte, since a byte could
  // never exceed 255 and the loop would not end.
  for (std::int32_t code = 0; font && code <= UINT8_MAX; ++code) {
    if (GOContent* const glyph = font->GetGlyphContentForCode(static_cast<std::uint8_t>(code))) use(*glyph);
  }
}

// Images that go by a Default space stay as they are while their colours change, which a press can't know.
void DropIdentifiersOfImages(GOContent& content) {
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    GOContentObject& object = content.GetObjectAt(i);
    if (!object.IsKind(GOObjectKind::kImage)) continue;
    const auto& image = static_cast<const GOImage&>(object);
    if (image.GetColorSpaceOverride()) GADropXObjectIdentifier(image.GetImageResource().GetDictionary());
  }
}

// With the alternates of spot colours.
std::vector<GOColorSpaceRef> GatherUsedSpaces(GOContainer& container) {
  GOColorInfoReport report;
  const bool isAppearance = GOContextStack::GetCurrentAnnotation() != nullptr;
  GOVGatherColorInfo gatherer(report, {.everyLevel = false, .groupSpaces = true, .appearances = isAppearance});
  container.ProcessContent(gatherer);
  std::vector<GOColorSpaceRef> used = report.GetColorSpaces();
  // Runs over the report's list and not over used, which grows inside the loop.
  for (const GOColorSpaceRef& space : report.GetColorSpaces()) {
    const auto* special = space->As<GOSpecialColorSpace>();
    if (const GOColorSpaceRef alternate = special ? special->GetAlternateSpace() : nullptr) used.push_back(alternate);
  }
  return used;
}

}  // namespace

// The parameters come as gray, RGB, CMYK, but spaces_ is filled in the order of Family: gray,
// CMYK, RGB.
GOVChangeDefaultColors::GOVChangeDefaultColors(const GOColorSpaceRef& gray, const GOColorSpaceRef& rgb,
                                               const GOColorSpaceRef& cmyk)
    : GOVClass({.id = 3200,
                .name = kName,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = (GOVKinds::kAllContents | GOVKinds::kAnnotation | GOContainer::kTypes) -
                         GOVKinds::kSoftMaskContent}),
      spaces_{GOSpaceAs<GOUniformColorSpace>(gray), GOSpaceAs<GOUniformColorSpace>(cmyk),
              GOSpaceAs<GOUniformColorSpace>(rgb)} {
  Ready();
}

void GOVChangeDefaultColors::SetOnlyIfAbsent(bool onlyIfAbsent) {
  onlyIfAbsent_ = onlyIfAbsent;
  Ready();
}

void GOVChangeDefaultColors::Fields(GOVFields& f) {
  const GOVSettingsCarrier carrier(f, GetVisitorID());
  for (const Family family : {kGray, kCMYK, kRGB}) {
    f(kDefaultSpaceSlots[family].key, spaces_[family]);
    // The carrier works on the general reference type, so the space passes through a local and is
    // narrowed again after the carrier may have replaced it.
    GOColorSpaceRef stored = spaces_[family];
    carrier.Space(family, stored);
    spaces_[family] = GOSpaceAs<GOUniformColorSpace>(stored);
  }
  f("OnlyIfAbsent", 1, onlyIfAbsent_);
}

void GOVChangeDefaultColors::FieldsChanged() {
  SetFinding(spaces_[kGray] || spaces_[kCMYK] || spaces_[kRGB] ? kReplaced : kRemoved);
  // The adopted copies were made from the former settings.
  adopted_.Reset();
}

const GOColorSpaceRef& GOVChangeDefaultColors::GetAdoptedSpace(Family family) {
  GOColorSpaceRef& space = (*adopted_)[family];
  // Only called for kInstall, which ClassifyFamily returns just for a family with a configured
  // space.
  if (!space) space = GOSpaceInDocument(spaces_[family], GOContextStack::GetCurrentDocument()->GetGADocRef());
  return space;
}

GOVChangeDefaultColors::Action GOVChangeDefaultColors::ClassifyFamily(Family family, const GOColorSpaceRef& present,
                                                                      const std::vector<GOColorSpaceRef>& used,
                                                                      bool isBypassed, Others others) const {
  const DefaultSpaceSlot& slot = kDefaultSpaceSlots[family];
  const GOUniformSpaceRef& wanted = spaces_[family];
  // A configured space with the wrong number of components, such as three for CMYK, leaves the
  // family as it is instead of counting as not configured.
  if (wanted ? wanted->GetComponentCount() != slot.components : others == kLeaveOthers) return Action::kKeep;
  const auto isUsed = [&](const auto& matches) { return std::ranges::any_of(used, matches); };
  const bool usesDevice = isUsed([&](const GOColorSpaceRef& space) { return space->GetFamily() == slot.device; });
  const bool inUse =
      usesDevice || (present && isUsed([&](const GOColorSpaceRef& space) { return space->IsEqual(*present); }));
  // This comes before the test of onlyIfAbsent_, so a Default space that nothing uses is dropped
  // even with that setting.
  if (!inUse) return present ? Action::kDropUnused : Action::kKeep;
  if (!wanted) return present ? Action::kRemove : Action::kKeep;
  // An equal Default space normally stays. If the container also uses the device space and some
  // content bypasses the Default spaces, it is installed once more, so that those objects are
  // bound to it too.
  const bool stays = present && (onlyIfAbsent_ || (present->IsEqual(*wanted) && !(usesDevice && isBypassed)));
  return stays ? Action::kKeep : Action::kInstall;
}

GOVEdit::Result GOVChangeDefaultColors::UpdateContainer(GOContainer& container, Others others) {
  // Nothing to install and nothing to remove, so the costly gathering is spared.
  if (!spaces_[kGray] && !spaces_[kCMYK] && !spaces_[kRGB] && !container.HasDefaultSpaces()) return kUnchanged;
  const std::vector<GOColorSpaceRef> used = GatherUsedSpaces(container);
  // Of a content that could not be read to its end nobody knows what it uses, and it is never written.
  if (const GOContent* content = container.ReadContent(); content && !content->IsComplete()) return kUnchanged;

  // With objects in the device space itself, as after a conversion, the next write would give the Default space up.
  bool isBypassed = false;
  ForEachOwnContent(container, [&](GOContent& content) { isBypassed |= GOMeetsDefaultSpaces(content); });

  GODeviceFamilies affected;
  std::array<GOColorSpaceRef, kFamilyCount> newSpaces;
  Result result = kUnchanged;
  for (const Family family : {kCMYK, kRGB, kGray}) {
    const DefaultSpaceSlot& slot = kDefaultSpaceSlots[family];
    const Action action = ClassifyFamily(family, (container.*slot.get)(), used, isBypassed, others);
    affected.*slot.flag = action != Action::kKeep;
    if (action == Action::kInstall) newSpaces[family] = GetAdoptedSpace(family);
    // Dropping an unused space marks the family as affected, so it is carried out below, but the
    // result stays unchanged.
    if (action == Action::kInstall || action == Action::kRemove) result = kChanged;
  }
  if (!affected.Any()) return kUnchanged;

  // Has to run while the old Default spaces are still set; after the setters have run, the colours
  // could no longer be traced back through them.
  ForEachOwnContent(container, [&](GOContent& content) {
    if (result == kChanged) DropIdentifiersOfImages(content);
    GORestoreDeviceSpaces(content, affected);
  });
  for (const Family family : {kCMYK, kRGB, kGray}) {
    const DefaultSpaceSlot& slot = kDefaultSpaceSlots[family];
    // For a removed or dropped family newSpaces holds null, which clears the Default space.
    if (affected.*slot.flag) (container.*slot.set)(newSpaces[family]);
  }
  ForEachOwnContent(container, [&](GOContent& content) {
    GOApplyDefaultSpaces(content);
    // Asked again after the exchange, because an image may go by a Default space only before it or
    // only after it.
    if (result == kChanged) DropIdentifiersOfImages(content);
    content.SetModified();  // the resources are written with it
  });
  return result;
}

GOVEdit::Result GOVChangeDefaultColors::ChangeBeginPage(GOPage& page) {
  return Changed(UpdateContainer(page) == kChanged);
}
GOVEdit::Result GOVChangeDefaultColors::ChangeBeginForm(GOForm& form) {
  return Changed(UpdateContainer(form) == kChanged);
}

GOVEdit::Result GOVChangeDefaultColors::UpdatePresent(GOContainer& container) {
  // One Default space of any family is enough to get past this test. A font with only DefaultRGB
  // that also uses DeviceCMYK can therefore receive a configured DefaultCMYK as well.
  return Changed(container.HasDefaultSpaces() && UpdateContainer(container) == kChanged);
}

GOVEdit::Result GOVChangeDefaultColors::ChangeAnnotation(GOAnnotation& annotation) {
  Result result = kUnchanged;
  // The results are joined without a short cut, so every loaded appearance is updated even after
  // one has changed.
  for (const auto& appearance : annotation.LoadAppearances()) result |= UpdatePresent(*appearance);
  return result;
}

// A pattern or a font, which is as selected as what it paints.
GOVEdit::Result GOVChangeDefaultColors::UpdateDrawing(GOContainer& drawing, const GOResource& resource) {
  // Both parameters are the same object, once as the container to update and once as the resource
  // to forget. Without a selected element around it, the drawing is left alone.
  const GOObject* const user = GOContextStack::GetCurrentElement();
  if (user && user->IsSelected()) return UpdatePresent(drawing);
  // The next one on the page that it paints may be selected.
  if (GOContextStack::GetSpecialContentDepth() == 0 && drawing.HasDefaultSpaces())
    GetProcessingStrategy().ForgetProcessedObject(resource);
  return kUnchanged;
}

GOVEdit::Result GOVChangeDefaultColors::ChangeBeginType3Font(GOType3FontResource& font) {
  return UpdateDrawing(font, font);
}

GOVEdit::Result GOVChangeDefaultColors::ChangeColorSpace(GOColorSpaceResource& space) {
  auto* const pattern = space.As<GOTilingColorSpace>();
  // Of the colour spaces only a tiling pattern has a content with Default spaces of its own.
  return pattern ? UpdateDrawing(*pattern, space) : kUnchanged;
}

const GOVRegistration<GOVChangeDefaultColors> kRegisterChangeDefaultColors;

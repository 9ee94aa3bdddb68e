#include "PDFObjectActions/fixes/spots/GOVChangeDeviceNRemap.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOProcessDeviceN.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOColorantRemap.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObject.h"
#include "pdf-core/settings/GSettingsStore.h"

// Leads from the components of a device or spot space to the tints of the remapped one.
class GOVChangeDeviceNRemap::Remapping final : public GOComputedFunction {
 public:
  Remapping(const GOColorSpaceRef& source, const GOColorantReplacementMap& replacements, const GOColorSpaceRef& target,
            bool fromGray, bool movesTints)
      : GOComputedFunction(GOUnitRanges(source->GetComponentCount()), GOUnitRanges(target->GetComponentCount())),
        target_(target),
        fromGray_(fromGray) {
    if (movesTints) channels_.emplace(source, replacements, target);
  }

  const GOColorSpaceRef& GetTarget() const { return target_; }
  bool MovesTints() const { return channels_.has_value(); }
  // Null where the numbers stay as they are.
  const GFunction* GetConverter() const { return fromGray_ || channels_ ? this : nullptr; }

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    GTable<double> tints = in;
    if (fromGray_ && !tints.IsEmpty()) tints[0] = 1 - tints[0];
    if (channels_) return channels_->Evaluate(tints, out);
    out = std::move(tints);
  }

 private:
  GOColorSpaceRef target_;
  bool fromGray_;
  std::optional<GOColorantChannelMap> channels_;
};

namespace {

void DeviceNEntryFields(GOVFields& f, std::int32_t firstTag, GOVDeviceNRemapEntry& entry) {
  std::int32_t tag = firstTag;
  f(tag++, entry.kind);
  f(tag++, entry.name);
  for (double& ink : entry.cmyk) f(tag++, ink);
  GAObject space;
  if (f.IsWriting() && entry.space) {
    space = entry.space->GetObject();
    space.CopyIntoDoc(f.GetTarget().GetDoc());
    f.GetTarget().PutObject(tag, space);
  } else if (f.Has(tag) && f.GetSource().GetObject(tag, space) && space.Is(kGAArray)) {
    space.CopyIntoDoc(GAGetDefaultDoc());
    entry.space = GOSpaceAs<GOSeparationSpace>(GOObjectFactory::GetInstance()->CreateColorSpace(space));
  }
}

GOColorantReplacement ColorantOfName(const GOColorSpaceRef& source, const GBuffer& name) {
  // With "None" among the colorants the tint transform of the whole space tells nothing about a single one.
  if (GOColorantNames::ContainsNone(*source)) {
    if (const GOColorSpaceRef own = source->As<GOSpecialColorSpace>()->GetColorantSpace(name)) return {own, 0, name};
  }
  const GTable<GBuffer> names = GOColorantNames::GetAll(*source);
  const auto at = std::ranges::find(names, name);
  if (at == names.end()) return {source, GOColorantReplacement::kAllColorants, {}};
  return {source, static_cast<std::int32_t>(at - names.begin()), name};
}

}  // namespace

GOVChangeDeviceNRemap::GOVChangeDeviceNRemap(const Entries& entries, GOVSideMode mode)
    : GOVClass({.id = 2051,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = (GOVKinds::kAllContents | GOVKinds::kColorSpaceResource) - GOVKinds::kSoftMaskContent}),
      entries_(entries),
      mode_(mode) {
  Ready();
}

void GOVChangeDeviceNRemap::Fields(GOVFields& f) {
  if (!f.IsReading() && !f.IsWriting()) return;
  constexpr std::int32_t kTagsPerEntry = 10;
  f(1, mode_);
  if (f.IsReading()) entries_.Clear();
  std::int32_t count = entries_.GetCount();
  f(2, count);
  for (std::int32_t i = 0; i < count; ++i) {
    const std::int32_t firstTag = kTagsPerEntry * (i + 1);
    if (f.IsReading() && !f.Has(firstTag)) break;
    if (f.IsReading()) entries_.Append({});
    DeviceNEntryFields(f, firstTag, entries_[i]);
  }
}

void GOVChangeDeviceNRemap::FieldsChanged() {
  GetProcessingStrategy().SetOptionB(mode_ != kGOVStrokesOnly);
  GetProcessingStrategy().SetOptionC(mode_ != kGOVFillsOnly);
}

void GOVChangeDeviceNRemap::BeginRun() {
  using Entry = GOVDeviceNRemapEntry;
  work_.Reset();
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  const GAKeepModifiedScope unmodified(doc);
  work_->process = GOProcessCMYKDeviceNSpace(doc);
  work_->black = GOCreateProcessSeparationSpace(doc, kGOBlackPlate, {});
  for (Entry entry : entries_) {
    if (entry.kind < Entry::KeepColorant || entry.kind > Entry::RemoveColorant) continue;
    if (entry.kind == Entry::MakeSeparation) {
      const auto& inks = entry.cmyk;
      entry = {Entry::UseSeparation, GOObjectFactory::GetInstance()->CreateSeparationSpace(doc, entry.name, inks[0],
                                                                                           inks[1], inks[2], inks[3])};
    }
    if (entry.kind == Entry::UseSeparation) {
      const auto spot = GOSpaceAs<GOSeparationSpace>(entry.space);
      entry = spot ? Entry{Entry::UseSeparation, GOSpaceInDocument(spot, doc), spot->GetColorantName()} : Entry();
    }
    work_->entries.Append(std::move(entry));
  }
}

// "All" can't stand in a DeviceN space.
bool GOVChangeDeviceNRemap::CanRemap(const GTable<GBuffer>& colorants) const {
  if (colorants.GetCount() != work_->entries.GetCount()) return false;
  for (std::int32_t i = 0; i < colorants.GetCount(); ++i) {
    const GOVDeviceNRemapEntry& entry = work_->entries[i];
    if (GOColorantKind(entry.kind == GOVDeviceNRemapEntry::KeepColorant ? colorants[i] : entry.name) == kGOAllColorant)
      return false;
  }
  return true;
}

GOColorSpaceRef GOVChangeDeviceNRemap::ResolveProcessSpace(const GOColorSpaceRef& base) const {
  if (base->GetFamily() == GOColorSpaceResource::kDeviceGray) return work_->black;
  if (base->GetFamily() == GOColorSpaceResource::kDeviceCMYK) return work_->process;
  return base->As<GOSpecialColorSpace>() ? base : nullptr;
}

std::shared_ptr<const GOVChangeDeviceNRemap::Remapping> GOVChangeDeviceNRemap::BuildRemappedSpace(
    const GOColorSpaceRef& base, std::int32_t unusedInks) const {
  using Entry = GOVDeviceNRemapEntry;
  const GOColorSpaceRef source = ResolveProcessSpace(base);
  if (!source) return {};
  const GTable<GBuffer> colorants = GOColorantNames::GetAll(*source);
  GOColorantReplacementMap replacements;
  for (std::int32_t i = 0, count = CanRemap(colorants) ? colorants.GetCount() : 0; i < count; ++i) {
    const Entry& entry = work_->entries[i];
    if (entry.kind == Entry::UseSeparation) replacements[colorants[i]] = {entry.space, 0, entry.name};
    if (entry.kind == Entry::TakeColorantByName) replacements[colorants[i]] = ColorantOfName(source, entry.name);
    if (entry.kind == Entry::ConvertToProcess)
      replacements[colorants[i]] = {work_->process, GOColorantReplacement::kAllColorants, {}};
    if (entry.kind == Entry::RemoveColorant) replacements[colorants[i]] = {};
  }
  for (std::int32_t i = 0; i < colorants.GetCount(); ++i) {
    if (unusedInks >> i & 1) replacements[colorants[i]] = {};
  }
  if (replacements.IsEmpty() && source == base) return {};
  const GOColorSpaceRef target =
      replacements.IsEmpty()
          ? source
          : GORemapSpecialColorSpace(GOContextStack::GetCurrentDocument()->GetGADocRef(), source, replacements, false);

  // The numbers can stay where each colorant has just got a new name in its old place.
  const GTable<GBuffer> names = GOColorantNames::GetAll(*target);
  bool movesTints = names.GetCount() != colorants.GetCount();
  for (std::int32_t i = 0; i < colorants.GetCount() && !movesTints; ++i) {
    const GOColorantReplacement* const replacement = replacements.Find(colorants[i]);
    movesTints = replacement ? replacement->index < 0 || replacement->name != names[i] : colorants[i] != names[i];
  }
  return std::make_shared<Remapping>(source, replacements, target,
                                     base->GetFamily() == GOColorSpaceResource::kDeviceGray, movesTints);
}

const GOVChangeDeviceNRemap::Remapping* GOVChangeDeviceNRemap::FindRemapping(const GOColorSpaceRef& space,
                                                                             std::int32_t unusedInks) {
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base) return nullptr;
  const auto [known, isNew] = work_->remappings[base].try_emplace(unusedInks);
  if (isNew) known->second = BuildRemappedSpace(base, unusedInks);
  return known->second.get();
}

bool GOVChangeDeviceNRemap::ConvertColor(GOColor& color, bool sparesUnusedPlates) {
  const std::unique_ptr<GOColor> painted = color.GetValue() ? color.CreateConvertedColor() : nullptr;
  if (!painted || !painted->GetValue()) return false;
  GTable<double> old, tints;
  painted->GetValue()->GetComponents(old);
  std::int32_t unusedInks = 0;
  if (sparesUnusedPlates && painted->GetColorSpace()->GetFamily() == GOColorSpaceResource::kDeviceCMYK) {
    for (std::int32_t i = 0; i < old.GetCount(); ++i) unusedInks |= (old[i] == 0) << i;
  }
  const Remapping* const remapping = FindRemapping(color.GetColorSpace(), unusedInks);
  if (!remapping) return false;
  remapping->Evaluate(old, tints);
  color = GOVKeepingPattern(color, GOColor(remapping->GetTarget(), tints));
  return true;
}

bool GOVChangeDeviceNRemap::ConvertImage(GOImageInterface& image) {
  const GOColorSpaceRef space = image.GetColorSpace();
  const Remapping* const remapping = FindRemapping(space);
  if (!remapping) return false;
  if (remapping->GetConverter())
    return GOVSamples::ApplyFunction(image, *remapping, remapping->GetTarget(), !remapping->MovesTints());
  const GOColorSpaceRef renamed = GORebuildSpace(space, remapping->GetTarget());
  if (renamed) image.SetColorSpace(renamed);
  return static_cast<bool>(renamed);
}

GOVEdit::Result GOVChangeDeviceNRemap::ChangeElement(GOElement& element) {
  bool changed = GetProcessingStrategy().TakeRestartRequest();  // it has taken a remapped shading
  const GOVPaints paints(element);
  if (GOImageInterface* const image = paints.GetImage(); image && !paints.IsMask()) {
    changed |= mode_ != kGOVStrokesOnly && work_->images.Change(
                                               *image, [&] { return ConvertImage(*image); }, GOVImageMemo::kSamples);
  } else {
    const auto convert = [&](GOColor& color, GOVSide side) {
      const bool overprints = paints.GetOverprint(side);
      // White in gray covers what lies beneath, but an ink that overprints would vanish.
      const bool isWhite = overprints && IsWhiteColor(color) && color.GetColorSpace()->GetComponentCount() == 1;
      const bool converted = ConvertColor(color, overprints && element.GetOverprintMode());
      if (converted && isWhite) paints.SetOverprint(side, false);
      return converted;
    };
    changed |= GOVChangeOwnColors(element, convert, GOVSidesOfMode(mode_));
  }
  work_->changed |= changed;
  return Changed(changed);
}

GOVEdit::Result GOVChangeDeviceNRemap::ChangeShadingResource(GOShadingResource& shading) {
  const Remapping* const remapping = shading.GetImplementation() ? FindRemapping(shading.GetColorSpace()) : nullptr;
  if (!remapping) return kUnchanged;
  if (const auto remapped = GORebuildShading(shading, remapping->GetTarget(), remapping->GetConverter())) {
    GetProcessingStrategy().AddReplacement(shading, *remapped, false);
  }
  return kUnchanged;  // until a selected element takes it
}

const GOVRegistration<GOVChangeDeviceNRemap> kRegisterChangeDeviceNRemap;

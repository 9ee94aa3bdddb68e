/*
 * Replaces the colorants of device and spot colour spaces by a list of entries, matched to the
 * colorants by position. BeginRun brings the entries into the document; BuildRemappedSpace turns a
 * base space into a Remapping, the new space with the function that leads to it; FindRemapping
 * keeps these by base space. ChangeElement sends gradients, pictures and plain colours through
 * that same table and restores the overprint at the end. What work_ holds belongs to one document
 * and starts anew with each run.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeDeviceNRemap.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOProcessDeviceN.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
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
    // DeviceGray counts light and a tint counts ink: gray 0.2 becomes a black tint of 0.8. The
    // channel map expects tints, so this comes first.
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
  // The tag counts up through the fields, so their order here is the stored format. With four
  // inks, an entry that starts at 10 has its kind at 10, its name at 11, the inks at 12 to 15 and
  // the space at 16, within the ten tags that Fields allots to it.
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
    // Copied into the default document, so that the setting doesn't hang on the one it was read
    // from.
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
  // With Cyan and Gold in the source, Gold gives index 1. A name that the source doesn't have
  // stands for the whole source with all its colorants.
  const auto at = std::ranges::find(names, name);
  if (at == names.end()) return {source, GOColorantReplacement::kAllColorants, {}};
  return {source, static_cast<std::int32_t>(at - names.begin()), name};
}

// Whether inks without black become process colours, with whatever black these bring.
bool BringsBlack(const GOVChangeDeviceNRemap::Entries& entries, const GTable<GBuffer>& inks) {
  using Entry = GOVDeviceNRemapEntry;
  // An entry that names black asks for it, and a space without colorant names tells nothing about
  // its inks; both give false.
  const GBuffer black(GOColorantNames::kBlack);
  return !inks.IsEmpty() && !inks.Contains(black) &&
         std::ranges::any_of(entries, [](const Entry& entry) { return entry.kind == Entry::ConvertToProcess; }) &&
         std::ranges::none_of(entries, [&](const Entry& entry) { return entry.name == black; });
}

void SpareBlackPlate(const GTable<GBuffer>& names, GTable<double>& tints) {
  // Gathered by plate, since the colorants may stand in any order: with Gold, Black and Cyan the
  // tint at 1 goes to cmyk[3] and comes back from there. Spot inks have a negative index and keep
  // their tints.
  std::array<double, 4> cmyk{};
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    if (const std::int32_t plate = GOColorantNames::GetProcessIndex(names[i]); plate >= 0) cmyk[plate] = tints[i];
  }
  GOVDropNewInks(cmyk, {false, false, false, true});
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    if (const std::int32_t plate = GOColorantNames::GetProcessIndex(names[i]); plate >= 0) tints[i] = cmyk[plate];
  }
}

}  // namespace

GOVChangeDeviceNRemap::GOVChangeDeviceNRemap(const Entries& entries, GOVSideMode mode)
    : GOVClass({.id = 2051,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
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
    // A count larger than what was stored ends at the first missing entry instead of adding empty
    // ones.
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
    // MakeSeparation turns into UseSeparation first, so that the next step brings both into the
    // document and takes the name from the space itself. An entry without a separation falls back
    // to the default one.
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
  // Entries go by position, so three of them leave a space with two colorants alone. Below, the
  // name tested is the one that the colorant will have afterwards.
  if (colorants.GetCount() != work_->entries.GetCount()) return false;
  for (std::int32_t i = 0; i < colorants.GetCount(); ++i) {
    const GOVDeviceNRemapEntry& entry = work_->entries[i];
    if (GOColorantKind(entry.kind == GOVDeviceNRemapEntry::KeepColorant ? colorants[i] : entry.name) == kGOAllColorant)
      return false;
  }
  return true;
}

GOColorSpaceRef GOVChangeDeviceNRemap::ResolveProcessSpace(const GOColorSpaceRef& base) const {
  // Gray and CMYK have no colorant names to replace, so a Separation of black and a DeviceN space
  // of the process inks stand in for them. A base that is no special space either gives null and
  // stays unconverted.
  if (base->GetFamily() == GOColorSpaceResource::kDeviceGray) return work_->black;
  if (base->GetFamily() == GOColorSpaceResource::kDeviceCMYK) return work_->process;
  return base->As<GOSpecialColorSpace>() ? base : nullptr;
}

std::shared_ptr<const GOVChangeDeviceNRemap::Remapping> GOVChangeDeviceNRemap::BuildRemappedSpace(
    const GOColorSpaceRef& base) const {
  using Entry = GOVDeviceNRemapEntry;
  const GOColorSpaceRef source = ResolveProcessSpace(base);
  if (!source) return {};
  const GTable<GBuffer> colorants = GOColorantNames::GetAll(*source);
  GOColorantReplacementMap replacements;
  // A space that can't be remapped counts as having nothing to replace. A kept colorant gets no
  // replacement, and neither does "None" when converted to process, as it paints nothing; an empty
  // replacement removes the colorant.
  for (std::int32_t i = 0, count = CanRemap(colorants) ? colorants.GetCount() : 0; i < count; ++i) {
    const Entry& entry = work_->entries[i];
    if (entry.kind == Entry::UseSeparation) replacements[colorants[i]] = {entry.space, 0, entry.name};
    if (entry.kind == Entry::TakeColorantByName) replacements[colorants[i]] = ColorantOfName(source, entry.name);
    if (entry.kind == Entry::ConvertToProcess && GOColorantKind(colorants[i]) != kGONoneColorant)
      replacements[colorants[i]] = {work_->process, GOColorantReplacement::kAllColorants, {}};
    if (entry.kind == Entry::RemoveColorant) replacements[colorants[i]] = {};
  }
  // Gray and CMYK go on even without replacements, since their source isn't the base, and end up
  // as the named space that stands in for them.
  if (replacements.IsEmpty() && source == base) return {};
  const GOColorSpaceRef target =
      replacements.IsEmpty()
          ? source
          : GORemapSpecialColorSpace(GOContextStack::GetCurrentDocument()->GetGADocRef(), source, replacements, false);

  // The numbers can stay where each colorant has just got a new name in its old place.
  const GTable<GBuffer> names = GOColorantNames::GetAll(*target);
  // If Gold in Cyan, Gold becomes Silver and the target reads Cyan, Silver, the numbers stay. If
  // it reads Silver, Cyan, they move. A different count settles it at once and keeps the loop from
  // reading past the names.
  bool movesTints = names.GetCount() != colorants.GetCount();
  for (std::int32_t i = 0; i < colorants.GetCount() && !movesTints; ++i) {
    const GOColorantReplacement* const replacement = replacements.Find(colorants[i]);
    movesTints = replacement ? replacement->index < 0 || replacement->name != names[i] : colorants[i] != names[i];
  }
  return std::make_shared<Remapping>(source, replacements, target,
                                     base->GetFamily() == GOColorSpaceResource::kDeviceGray, movesTints);
}

const GOVChangeDeviceNRemap::Remapping* GOVChangeDeviceNRemap::FindRemapping(const GOColorSpaceRef& space) {
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  if (!base) return nullptr;
  auto known = work_->remappings.find(base);
  // A null result is kept too, so a space that stays as it is gets examined once.
  if (known == work_->remappings.end()) known = work_->remappings.emplace(base, BuildRemappedSpace(base)).first;
  return known->second.get();
}

GOColor GOVChangeDeviceNRemap::LeaveOutUnused(const Remapping& remapping, const GOColorSpaceResource& old,
                                              const GTable<double>& tints) {
  const GOColorSpaceRef& target = remapping.GetTarget();
  const GTable<GBuffer> oldNames = GOColorantNames::GetAll(old), names = GOColorantNames::GetAll(*target);
  // An ink that took the place of another covers what that covered.
  if (!oldNames.IsEmpty() && !GOVCoversProcessPlates(*target)) return GOColor(target, tints);
  const double strongest = tints.IsEmpty() ? 0 : std::ranges::max(tints);
  GOColorantReplacementMap unused;
  std::vector<bool> key;
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    // An ink goes out if its tint is a mere trace beside the strongest and the old space didn't
    // have it. One that was there before stays even at zero, since naming an ink is enough to
    // cover its plate.
    key.push_back(GOVIsTrace(tints[i], strongest) && !oldNames.Contains(names[i]));
    if (key.back()) unused[names[i]] = {};
  }
  if (unused.IsEmpty()) return GOColor(target, tints);
  // Kept by remapping and by the pattern of inks left out, so that colours which drop the same
  // inks share one space instead of each adding its own.
  GOColorSpaceRef& reduced = work_->reduced[{&remapping, key}];
  if (!reduced) {
    reduced = GORemapSpecialColorSpace(GOContextStack::GetCurrentDocument()->GetGADocRef(), target, unused, false);
  }
  GTable<double> used;
  GOColorantChannelMap(target, unused, reduced).Evaluate(tints, used);
  return GOColor(reduced, used);
}

bool GOVChangeDeviceNRemap::ConvertColor(GOColor& color, bool sparesPlates) {
  const std::unique_ptr<GOColor> painted = color.GetValue() ? color.CreateConvertedColor() : nullptr;
  const Remapping* const remapping = painted && painted->GetValue() ? FindRemapping(color.GetColorSpace()) : nullptr;
  if (!remapping) return false;
  GTable<double> old, tints;
  // The components come from the converted colour, because the remapping was built for the
  // ultimate base of the space: an index into a palette would mean nothing to it.
  painted->GetValue()->GetComponents(old);
  remapping->Evaluate(old, tints);
  // This comes before LeaveOutUnused, which can then drop a black whose tint has been lowered
  // here.
  if (sparesPlates && BringsBlack(work_->entries, GOColorantNames::GetAll(*painted->GetColorSpace()))) {
    SpareBlackPlate(GOColorantNames::GetAll(*remapping->GetTarget()), tints);
  }
  color = GOVKeepingPattern(color, sparesPlates ? LeaveOutUnused(*remapping, *painted->GetColorSpace(), tints)
                                                : GOColor(remapping->GetTarget(), tints));
  return true;
}

bool GOVChangeDeviceNRemap::ConvertImage(GOImageInterface& image) {
  const GOColorSpaceRef space = image.GetColorSpace();
  const Remapping* const remapping = FindRemapping(space);
  if (!remapping) return false;
  // The samples are recalculated if tints move or gray has to be turned into ink. Otherwise the
  // numbers stay, and the picture's own space is rebuilt around the new base; where that fails,
  // the picture counts as unchanged.
  if (remapping->GetConverter())
    return GOVSamples::ApplyFunction(image, *remapping, remapping->GetTarget(), !remapping->MovesTints());
  const GOColorSpaceRef renamed = GORebuildSpace(space, remapping->GetTarget());
  if (renamed) image.SetColorSpace(renamed);
  return static_cast<bool>(renamed);
}

GOVEdit::Result GOVChangeDeviceNRemap::ChangeElement(GOElement& element) {
  bool changed = GetProcessingStrategy().TakeRestartRequest();  // it has taken a pattern whose cell has changed
  const GOVPaints paints(element);
  const GOVKeptOverprint overprint(paints);
  GOPage* const page = GOContextStack::GetCurrentPage();
  if (page && !sharedBeneath_) work_->beneath.FindShownSpots(*page);
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const bool isWanted = !knocksOut_ && (GOVSidesOfMode(mode_) & side);
    const Remapping* const remapping = isWanted ? FindRemapping(paints.GetSpace(side)) : nullptr;
    if (remapping) overprint.Require(*remapping->GetTarget(), side, sharedBeneath_ ? sharedBeneath_ : &work_->beneath);
  }
  changed |= work_->gradients.Change(paints, GOVSidesOfMode(mode_), [&](const GOShadingResource& shading) {
    const Remapping* const remapping = FindRemapping(shading.GetColorSpace());
    return remapping ? GORebuildShading(shading, remapping->GetTarget(), remapping->GetConverter()) : nullptr;
  });
  // A stencil paints in the fill colour and has no colour samples to convert, so it goes the way
  // of the plain colours. Pictures count as fills and are left out when just strokes are wanted.
  if (GOImageInterface* const image = paints.GetImage(); image && !paints.IsMask()) {
    changed |= mode_ != kGOVStrokesOnly && work_->images.Change(
                                               *image, [&] { return ConvertImage(*image); }, GOVImageMemo::kSamples);
  } else {
    const auto convert = [&](GOColor& color, GOVSide side) {
      return ConvertColor(color, overprint.SparesPlates(side));
    };
    changed |= GOVChangeOwnColors(element, convert, GOVSidesOfMode(mode_));
  }
  if (changed) overprint.Restore();
  work_->changed |= changed;
  return Changed(changed);
}

const GOVRegistration<GOVChangeDeviceNRemap> kRegisterChangeDeviceNRemap;

/*
 * Brings the colours, images and shadings of an element into a required set of colours. Single
 * colours go to the nearest one the set offers, or stay in their own ink if the set has it, while
 * images and gradients go to the one space that GetTarget chooses. ChangeElement leads the way: it
 * notes the old overprint, states what each new space requires of it, converts, and then restores
 * it. Snapped colours, converted images and gradients, and the Lab space are kept in the work
 * state for reuse.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorSet.h"

#include <memory>
#include <optional>

#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GrSnapColor.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "pdf-core/objects/GADefaultDoc.h"

// Soft mask contents are left out of the kinds, so colours inside them are not snapped.
GOVChangeColorSet::GOVChangeColorSet(const GOVRequiredColors& set)
    : GOVClass({.id = 3192,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      set_(set) {
  Ready();
}

// The first entry stands for all.
bool GOVChangeColorSet::InterpretRecord(GrReportDataV1& data) {
  // Leaves before SelectEntry, which would otherwise ask for a first entry that does not exist.
  if (data.CountEntries(GetVisitorID()) == 0) return true;
  data.SelectEntry(GetVisitorID(), 0);
  GOVOldEntry entry(data);
  entry.AsFixed().PutAtObject(kReadout.ToString());
  return entry.IsWarning();
}

const GOColorSpaceRef& GOVChangeColorSet::GetLabSpace() {
  // Created on first use in the default document, not in the one being changed, and kept for later
  // calls.
  if (!work_->lab) work_->lab = GOObjectFactory::GetInstance()->CreateLabSpace(GAGetDefaultDoc());
  return work_->lab;
}

// Gray is preferred to CMYK, and both to an ink of the set. The result is null when the set offers
// none of them, and callers then leave the image or gradient as it is.
GOColorSpaceRef GOVChangeColorSet::GetTarget() const {
  if (set_.WantsGrayImages()) return GOSharedDeviceGraySpace();
  if (set_.images == GOVRequiredColors::kCMYKImages) return GOSharedDeviceCMYKSpace();
  const GrSnapColor* const spot = set_.GetImageColor();
  return spot ? spot->GetSeparationSpace(*GOContextStack::GetCurrentDocument()) : nullptr;
}

// An ink without a look takes the tones that black would, whatever the file says it looks like.
std::optional<double> GOVChangeColorSet::GetFullTintLightness() const {
  constexpr double kWhite = 100;
  const GrSnapColor* const spot = set_.GetImageColor();
  return spot && spot->HasNoLook() ? std::optional(kWhite) : std::nullopt;
}

bool GOVChangeColorSet::SnapColor(GOColor& color, GOVSide side, GOColorUse use) {
  if (set_.AllowsColor(color)) return false;
  // Side and use are in the key because the nearest colour is chosen with both: the same values
  // may end differently as a fill and as a stroke.
  SnapKey key{color.GetColorSpace()->GetCreationNumber(), side, use, {color.View().begin(), color.View().end()}};
  auto known = work_->snapped.find(key);
  if (known == work_->snapped.end()) {
    const std::unique_ptr<GOColor> base = color.CreateBaseColor();
    // A colour without a base colour cannot be compared, so it stays as it is and is not
    // remembered.
    if (!base) return false;
    GODocument& document = *GOContextStack::GetCurrentDocument();
    // An ink of the set stays that ink, whatever the file says it looks like.
    std::optional<GOColor> nearest = set_.FindSameInk(color, document);
    if (!nearest) {
      nearest =
          GrSnapColor::SnapColor(*base, use, side == kGOVFill, set_.allowBlack, set_.colors, GetLabSpace(), document);
    }
    // A full memory is emptied at once, not trimmed. This must come before the emplace, or the
    // iterator used below would be lost.
    if (work_->snapped.size() >= kMaxRemembered) work_->snapped.clear();
    known = work_->snapped.emplace(std::move(key), GOVKeepingPattern(color, *nearest)).first;
  }
  // A colour whose nearest match is itself is remembered too, so later meetings skip the search
  // and still report no change.
  if (known->second.Equals(color)) return false;
  color = known->second;
  return true;
}

bool GOVChangeColorSet::ConvertImage(GOImageInterface& image) {
  const GOColorSpaceRef space = image.GetColorSpace();
  // Null both for an image that is already allowed and for a set without a target; the lambda
  // below dereferences the target and is reached only when there is one.
  const GOColorSpaceRef target = space && !set_.AllowsImageSpace(*space) ? GetTarget() : nullptr;
  const auto convert = [&] {
    return target->IsDevice()
               ? GOConvertImageToColorSpace(image, target)
               : GOConvertImageToColorSpaceWithReference(image, target, GetLabSpace(), GetFullTintLightness());
  };
  return target && work_->images.Change(image, convert, GOVImageMemo::kConversion);
}

GOShadingRef GOVChangeColorSet::ConvertShading(const GOShadingResource& shading) {
  const GOColorSpaceRef target = set_.AllowsGradient(shading) ? nullptr : GetTarget();
  // An empty reference means that no new shading was made, because the gradient is allowed or
  // there is no target.
  if (!target) return {};
  return target->IsDevice() ? GOConvertShadingToSpace(shading, target)
                            : GOConvertShadingToSpot(shading, target, GetLabSpace(), GetFullTintLightness());
}

GOVEdit::Result GOVChangeColorSet::ChangeElement(GOElement& element) {
  const bool tookPattern = GetProcessingStrategy().TakeRestartRequest();  // its cell has changed
  bool changed = tookPattern;
  const GOVPaints paints(element);
  // Has to be taken before anything below changes a colour or a space, as the old inks are asked
  // of it later.
  const GOVKeptOverprint overprint(paints);
  GOPage* const page = GOContextStack::GetCurrentPage();
  if (page && set_.GetImageColor()) work_->beneath.FindShownSpots(*page);
  // White ink or varnish in an ink of the set would cover, as in gray, what has gone to the same ink beneath it.
  const auto require = [&](const GOColorSpaceResource& target, const GOColorSpaceResource& old, GOVSide side,
                           GOVShownBeneath* beneath) {
    // If overprinting ink A, which does not cover the process plates, becomes ink B, DeviceGray is
    // required in place of B and nothing is passed for what lies beneath. If A stays A under
    // another space, the names are equal and the new space itself is required.
    const bool changesInk = (overprint.GetOldInks() & side) && !GOVCoversProcessPlates(old) &&
                            target.As<GOSpecialColorSpace>() &&
                            GOColorantNames::GetAll(target) != GOColorantNames::GetAll(old);
    overprint.Require(changesInk ? *GOSharedDeviceGraySpace() : target, side, changesInk ? nullptr : beneath);
  };
  // Handles the sides that have a space but no colour, such as images and shadings. It runs before
  // the conversions, while the old space can still be read; sides with a colour state their needs
  // in the snap below.
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const GOColorSpaceRef space = paints.GetColor(side).GetValue() ? nullptr : paints.GetSpace(side);
    // What a tiling pattern paints is changed by itself.
    if (!space || space->GetFamily() == GOColorSpaceResource::kTilingPattern || set_.AllowsSpaceOf(paints, side))
      continue;
    if (const GOColorSpaceRef target = GetTarget()) {
      require(*target, *space, side, target->As<GOSpecialColorSpace>() ? &work_->beneath : nullptr);
    }
  }
  const GOColorUse use = paints.IsMask() ? GOColorUse::kStencil : GOColorUse::kPath;
  const auto snap = [&](GOColor& color, GOVSide side) {
    const GOColorSpaceRef old = color.GetColorSpace();
    if (!SnapColor(color, side, use)) return false;
    require(*color.GetColorSpace(), *old, side, &work_->beneath);
    return true;
  };
  // An image mask has no colours of its own but is painted with one, so it goes the way of single
  // colours.
  changed |=
      paints.GetImage() && !paints.IsMask() ? ConvertImage(*paints.GetImage()) : GOVChangeOwnColors(element, snap);
  // The old value is on the right of the assignment's or, so gradients are converted even when
  // something has already changed.
  changed |=
      work_->gradients.Change(paints, kGOVBothSides, [&](const auto& shading) { return ConvertShading(shading); });
  if (changed) overprint.Restore();
  // Runs whether or not the element changed, and is told separately when only the cell of a
  // pattern may have brought new inks.
  changed |= work_->newInks.CoverWithWhite(overprint, tookPattern);
  return Changed(changed);
}

const GOVRegistration<GOVChangeColorSet> kRegisterChangeColorSet;

/*
 * Works the transfer functions of an element into its colours or samples and then clears them.
 * ChangeElement chooses the way: text, line art and masks have their colours changed, while other
 * images and shadings have their content recalculated through a function on the base of their
 * colour space. Both ways return a verdict, and the functions come off only if that is kApplicable
 * or if HasTransferFunctions found nothing to apply.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeApplyTR.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kApplyTransferName{405430, "Apply transfer function"};
const GText kAppliedTransfer{4308494, "Applied custom transfer function"};
const GText kOldAppliedTransfer{308494, "Applied custom transfer function"};
const GText kTransferNotApplied{4308611, "Custom transfer function could not be applied without color conversion"};

// Transfer functions as one function on the components of a space.
class TransfersInSpace final : public GOComputedFunction {
 public:
  // Input and output have the same ranges, since the components stay in the same space.
  TransfersInSpace(const GOTransferFunctions& functions, const GOColorSpaceRef& space)
      : GOComputedFunction(GORangesOfSpace(*space), GORangesOfSpace(*space)), functions_(functions), space_(space) {}
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    GOVPrepressSupport::ApplyTransfersToComponents(in, out, functions_, *space_);
  }

 private:
  GOTransferFunctions functions_;
  GOColorSpaceRef space_;
};

}  // namespace

GOVChangeApplyTR::GOVChangeApplyTR(std::int32_t objects, GOVPrepressSupport::SpotMode spots)
    : GOVClass({.id = 3185,
                .name = kApplyTransferName,
                .finding = kAppliedTransfer,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents}),
      objects_(objects),
      spots_(spots) {
  Ready();
}

void GOVChangeApplyTR::Fields(GOVFields& f) {
  f("Purpose", 1, objects_);
  bool unused = false;
  // Tags 2 to 4 are only written, as false, and nothing is read back from them.
  if (f.IsWriting()) {
    for (const std::int32_t tag : {2, 3, 4}) f(tag, unused);
  }
  f("SpotcolorBehaviour", 5, spots_, 2, GOVPrepressSupport::kIgnoreSpots);
}

void GOVChangeApplyTR::CreateMessages() { FailureMessage(kTransferNotApplied); }

// Paths are tested against this class's own bit, 0x400, and other kinds against theirs. With only
// kTexts chosen, a path is left alone, but a shading still passes.
bool GOVChangeApplyTR::Treats(const GOElement& element) const {
  const std::int32_t kind = GOVElementBits::Of(element);
  return kind == GOVElementBits::kShadings || (objects_ & (kind == GOVElementBits::kPaths ? kPaths : kind));
}

GOVEdit::Result GOVChangeApplyTR::ChangeElement(GOElement& element) {
  if (element.GetTransferFunctions().IsEmpty() || !Treats(element)) return kUnchanged;
  if (GOVPrepressSupport::HasTransferFunctions(element.GetTransferFunctions())) {
    // The samples of a mask hold no colours; it is painted with the element's colour, so that is
    // what has to change.
    const bool hasColors = GOVServesPurpose(element, kGOVForTextOrLineArt) || GOVPaints(element).IsMask();
    const GOVPrepressSupport::Verdict verdict = hasColors ? ApplyToColors(element) : ApplyToSamples(element);
    // An ignored spot colour also leaves the element as it was, but without a message.
    if (verdict == GOVPrepressSupport::kNotApplicable) Failure(kTransferNotApplied);
    if (verdict != GOVPrepressSupport::kApplicable) return kUnchanged;
  }
  // Has to come last, because both ways read the functions from the element.
  element.SetTransferFunctions({});
  return Changed();
}

GOVPrepressSupport::Verdict GOVChangeApplyTR::ApplyToColors(GOElement& element) const {
  const GOVPaints paints(element);
  // All spaces are checked before a colour changes, so a refusal leaves the element untouched. The
  // outer loop ranks the obstacles: with an ignored spot in the fill and an unusable space in the
  // stroke, the answer is kNotApplicable, which gets reported.
  for (const auto obstacle : {GOVPrepressSupport::kNotApplicable, GOVPrepressSupport::kIgnoredSpot}) {
    if (paints.AnySpace([&](GOColorSpaceResource& space) {
          return GOVPrepressSupport::ClassifyColorSpace(space, spots_) == obstacle;
        }))
      return obstacle;
  }
  paints.ChangeColors([&](GOColor& color, GOVSide) {
    GOVPrepressSupport::ApplyTransfersToColor(color, element.GetTransferFunctions(), spots_);
    return true;
  });
  return GOVPrepressSupport::kApplicable;
}

// The tints of a spot colour always take the functions themselves here.
GOVPrepressSupport::Verdict GOVChangeApplyTR::ApplyToSamples(GOElement& element) {
  const GOVPaints paints(element);
  const GOColorSpaceRef space = paints.GetSpace(kGOVFill);
  if (!space || GOVPrepressSupport::ClassifyColorSpace(*space, spots_) == GOVPrepressSupport::kNotApplicable)
    return GOVPrepressSupport::kNotApplicable;
  const GOColorSpaceRef base = space->GetUltimateBaseSpace();
  const TransfersInSpace transfers(element.GetTransferFunctions(), base);
  if (GOImageInterface* image = paints.GetImage()) {
    const bool done = images_->Change(*image, [&] { return GOVSamples::ApplyFunction(*image, transfers, base); });
    return done ? GOVPrepressSupport::kApplicable : GOVPrepressSupport::kNotApplicable;
  }
  // The cast checks nothing, so whatever arrives here without an image must be a shading.
  auto& shading = static_cast<GOShading&>(element);
  const GSharedObject<GOShadingResource> adjusted = GORebuildShading(*shading.GetShadingResource(), base, &transfers);
  // Nothing has been set on the element yet, so it stays as it was.
  if (!adjusted) return GOVPrepressSupport::kNotApplicable;
  // Read before the resource is exchanged, so that the earlier value can be put back.
  const bool standsForDeviceSpace = shading.StandsForDeviceSpace();
  shading.SetShadingResource(adjusted);
  shading.SetStandsForDeviceSpace(standsForDeviceSpace);  // its space is the same
  return GOVPrepressSupport::kApplicable;
}

bool GOVChangeApplyTR::InterpretRecord(GrReportDataV1& data) {
  // A warning is first turned into a fixed entry, while other entries are used as they are; both
  // get the old text.
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    (entry.IsWarning() ? entry.AsFixed() : entry).PutAtObject(kOldAppliedTransfer.ToString());
  });
}

const GOVRegistration<GOVChangeApplyTR> kRegisterChangeApplyTR;

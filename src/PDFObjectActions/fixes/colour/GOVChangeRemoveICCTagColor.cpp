/*
 * Replaces ICC-based colour spaces with the device space of the same number of components, or with
 * a Lab space when the profile is a Lab one. VisitDocument readies the optional output intent
 * filter for the document. The base class then asks FindNewSpace what each space becomes, and an
 * empty answer leaves the space alone. Replaced is the last step for an element, where
 * overprinting white is dealt with before the base does its own work.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeRemoveICCTagColor.h"

#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOLabSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "colour/GCColorSpace.h"
#include "colour/GCICCProfile.h"

namespace {

GOColorSpaceRef CreateLabSpaceOfProfile(const GCICCProfile& profile) {
  constexpr double kLowest = -128, kHighest = 127;
  const auto lab = GOSpaceAs<GOLabSpace>(
      GOObjectFactory::GetInstance()->CreateLabSpace(GOContextStack::GetCurrentDocument()->GetGADocRef()));
  double black[3], white[3];
  // Both points come from the profile, so that the new space describes Lab values relative to the
  // same black and white.
  profile.GetBlackPoint(black);
  profile.GetWhitePoint(white);
  lab->SetRange(kLowest, kHighest, kLowest, kHighest);
  lab->SetBlackPoint(black[0], black[1], black[2]);
  lab->SetWhitePoint(white[0], white[1], white[2]);
  return lab;
}

}  // namespace

GOVChangeRemoveICCTagColor::GOVChangeRemoveICCTagColor(State state)
    : GOVClass({.id = 2074,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents | GOVKinds::kColorSpaceResource},
               state) {
  Ready();
}

void GOVChangeRemoveICCTagColor::VisitDocument(GODocument& document) {
  if (outputIntent_) outputIntent_->SelectDocument(document);
}

// The number of components decides, also against the profile: it is what the colours have.
GOColorSpaceRef GOVChangeRemoveICCTagColor::FindNewSpace(const GOColorSpaceResource& space) {
  // The family is tested first, because the later tests ask about a profile, which only an
  // ICC-based space has.
  if (space.GetFamily() != GOColorSpaceResource::kICCBased) return {};
  if (outputIntent_ && !outputIntent_->MatchesSpace(*space.GetBaseSpace())) return {};
  if (onlyMisfits_ && !GOHasMisfitProfile(space)) return {};
  const std::int32_t components = space.GetComponentCount();
  // A Lab profile has three components, as an RGB one does, so the count alone would pick a device
  // space for it.
  if (GOICCSpaceKind(space) == GCColorSpace::kICCBasedLab && components == GOLabValue::kCount) {
    return CreateLabSpaceOfProfile(*GOICCBasedProfile(space));
  }
  return GOObjectFactory::GetInstance()->GetDeviceSpaceFor(components);
}

// White that overprints covers what lies beneath as long as it has a profile; in DeviceCMYK it may vanish.
GOVEdit::Result GOVChangeRemoveICCTagColor::Replaced(GOElement& element) {
  if (GOVIsInOverprintMode1(element)) {
    // Only the sides whose spaces are replaced are touched: kFillOnly gives true for fill and
    // false for stroke.
    GOVKnockOutWhite(GOVPaints(element), GOVSidesOf(state_ != kStrokeOnly, state_ != kFillOnly));
  }
  return GOVChangeTagging::Replaced(element);
}

const GOVRegistration<GOVChangeRemoveICCTagColor> kRegisterChangeRemoveICCTagColor;

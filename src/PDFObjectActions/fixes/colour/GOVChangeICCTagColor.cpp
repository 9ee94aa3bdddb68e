/*
 * Puts the configured ICC-based space in the place of untagged colours of one family and, if asked
 * to, of other ICC profiles. FindNewSpace decides for each colour space and returns null for one
 * that stays. Replaced then follows up on elements that changed, mainly for CMYK in overprint mode
 * 1, and Kept can explain why a colour got no profile. The space is adopted into the document on
 * first use, and that copy, its CMYK twin and the memory of what lies beneath are reset at both
 * ends of a run.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeICCTagColor.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/colour/GOVColorTexts.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "colour/GCColorSpace.h"
#include "colour/GCICCProfile.h"

namespace {

struct TaggedFamily {
  GOVChangeICCTagColor::Family family;
  std::int32_t ofProfile, components;
  GCColorSpace::Kind group;
};

// Null for a number outside the table, which stored settings may hold, since the values of Family
// have gaps. The table is static, so the returned row stays valid.
const TaggedFamily* FindTaggedFamily(GOVChangeICCTagColor::Family family) {
  static constexpr TaggedFamily kFamilies[] = {
      {GOVChangeICCTagColor::kGray, kGCGray, GOTintValue::kCount, GCColorSpace::kICCBasedGray},
      {GOVChangeICCTagColor::kRGB, kGCRGB, GORGBValue::kCount, GCColorSpace::kICCBasedRGB},
      {GOVChangeICCTagColor::kCMYK, kGCCMYK, GOCMYKValue::kCount, GCColorSpace::kICCBasedCMYK},
      {GOVChangeICCTagColor::kLab, kGCLab, GOLabValue::kCount, GCColorSpace::kICCBasedLab}};
  const auto row = std::ranges::find(kFamilies, family, &TaggedFamily::family);
  return row != std::end(kFamilies) ? row : nullptr;
}

}  // namespace

GOVChangeICCTagColor::GOVChangeICCTagColor(bool replaceAlreadyTagged, State state)
    : GOVClass({.id = 2066,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = (GOVKinds::kAllContents | GOVKinds::kColorSpaceResource) - GOVKinds::kSoftMaskContent},
               state),
      replaceTagged_(replaceAlreadyTagged) {
  Ready();
}

void GOVChangeICCTagColor::SetProfile(const GCICCProfileRef& profile, Family family) {
  if (!profile || !profile->IsValid()) return;
  const TaggedFamily* const wanted = FindTaggedFamily(family);
  // A family outside the table or a failed creation leaves space_ null, and CheckSettings then
  // refuses to run.
  space_ = GOSpaceAs<GOICCSpace>(wanted ? GOCreateICCBasedColorSpace(profile, wanted->ofProfile) : nullptr);
  family_ = family;
  profileName_ = profile->GetDescription();
  Ready();
}

void GOVChangeICCTagColor::Fields(GOVFields& f) {
  f("ScratchDocICCSpace", space_);
  f("ColorSpace", family_);
  f("ICCName", profileName_);
  f("ReplaceAlreadyTagged", 3, replaceTagged_, 2);
  f("State", 4, state_, 3, kFillAndStroke);
  // Without a space nothing more is written, but reading goes on, because the space may only be
  // found by the carrier.
  if (!space_ && !f.IsReading()) return;
  f(1, family_);
  f(2, profileName_);
  GOColorSpaceRef stored = f.IsReading() ? nullptr : space_;
  GOVSettingsCarrier(f, GetVisitorID()).Space(0, stored);
  space_ = GOSpaceAs<GOICCSpace>(stored);
  // A name without its space would announce a profile that the fix doesn't have.
  if (!space_) profileName_ = {};
}

GString GOVChangeICCTagColor::GetDescription() const {
  GString profile;
  if (space_) GOICCBasedDescription(*space_, profile);
  return kDescription.Format(profile.IsEmpty() ? GOVColorText::kNoProfile.ToString() : profile);
}

// With another number of components it would ruin every colour.
bool GOVChangeICCTagColor::HasUsableProfile() const {
  const TaggedFamily* const family = FindTaggedFamily(family_);
  // A family outside the table passes with any space; FindNewSpace then leaves untagged colours
  // alone and only exchanges existing profiles.
  return space_ && (!family || family->components == space_->GetComponentCount());
}

bool GOVChangeICCTagColor::CheckSettings(GString& message) const {
  if (HasUsableProfile()) return true;
  message = GOVColorText::kNoProfileSelected.ToString();
  return false;
}

void GOVChangeICCTagColor::BeginRun() {
  inDocument_.Reset();
  forUntaggedCMYK_.Reset();
  beneath_.Reset();
}

void GOVChangeICCTagColor::EndRun() {
  inDocument_.Reset();
  forUntaggedCMYK_.Reset();
  beneath_.Reset();
  GOVChangeTagging::EndRun();
}

bool GOVChangeICCTagColor::WantsOtherProfile(const GOICCSpace& tagged) const {
  if (!replaceTagged_ || tagged.GetComponentCount() != space_->GetComponentCount() || tagged.IsEqual(*space_))
    return false;
  // Both RGB and Lab have three.
  return tagged.GetComponentCount() != GORGBValue::kCount ||
         GOColorSpaceProcessFamily(&tagged) == GOColorSpaceProcessFamily(space_.Get());
}

GOColorSpaceRef GOVChangeICCTagColor::FindNewSpace(const GOColorSpaceResource& space) {
  if (!HasUsableProfile()) return {};
  const TaggedFamily* const family = FindTaggedFamily(family_);
  const auto* tagged = space.As<GOICCSpace>();
  if (tagged ? !WantsOtherProfile(*tagged) : !family || !GOColorSpaceInFamilyGroup(&space, family->group)) return {};
  if (!*inDocument_) *inDocument_ = GOSpaceInDocument(space_, GOContextStack::GetCurrentDocument()->GetGADocRef());
  if (tagged || family_ != kCMYK) return *inDocument_;
  // The twin is a separate object, so Replaced can recognise by identity which CMYK colours had no
  // profile before.
  if (!*forUntaggedCMYK_) *forUntaggedCMYK_ = CreateTwinSpace(**inDocument_);
  return *forUntaggedCMYK_;
}

// With a profile, CMYK that overprints in mode 1 clears the plates that it left alone. What shows text that way stays
// as it was. What had a profile has cleared them before, and has the new one in any case.
GOVEdit::Result GOVChangeICCTagColor::Replaced(GOElement& element) {
  const GOVPaints paints(element);
  const auto exchange = [&](const GOColorSpaceRef& from, const GOColorSpaceRef& to, GOVSide sides) {
    return paints.ChangeColors(
        [&](GOColor& color, GOVSide side) {
          // Compares the references, not the contents, or the twin would be mistaken for a profile
          // that was there before. Sides that don't overprint are skipped.
          if (color.GetColorSpace() != from || !color.GetValue() || !paints.GetOverprint(side)) return false;
          // The component values are carried over as they are; only the space they are read in
          // changes.
          color = GOColor(to, color.View());
          return true;
        },
        sides);
  };
  if (*forUntaggedCMYK_ && GOVIsInOverprintMode1(element)) {
    const GOColorSpaceRef tagged = *forUntaggedCMYK_, untagged = GOSharedDeviceCMYKSpace();
    // Puts DeviceCMYK back for a moment, so that the overprint is judged by the element as it was
    // before tagging.
    const GOVSide sides = exchange(tagged, untagged, kGOVBothSides);
    if (sides != kGOVNoSide) GOVKeptOverprint(paints).Require(*tagged, sides, &*beneath_);
    // Only the sides exchanged above go back, so a side that was DeviceCMYK all along doesn't get
    // the profile.
    exchange(untagged, tagged, sides);
  }
  return GOVChangeTagging::Replaced(element);
}

GOVEdit::Result GOVChangeICCTagColor::Kept(GOElement& element) {
  if (!explainsUntagged_) return kUnchanged;
  const GOVPaints paints(element);
  const auto explain = [&](const GOColorSpaceResource& space) {
    const GOColorSpaceRef base = space.GetUltimateBaseSpace();
    if (!base || base->GetFamily() == GOColorSpaceResource::kTilingPattern) return;
    // Another fix may have put black text on the black plate.
    if (GOColorantNames::GetKinds(*base) == kGOProcessColorant) return;
    // What is ICC-based already needs no message; a special space is reported as a spot colour and
    // the rest as another family.
    if (!base->As<GOICCSpace>()) Failure(GOSpaceAs<GOSpecialColorSpace>(base) ? kSpotColor : kOtherFamily);
  };
  paints.ForEachSpace(explain, GOVOwnSides(paints));
  return kUnchanged;
}

const GOVRegistration<GOVChangeICCTagColor> kRegisterChangeICCTagColor;

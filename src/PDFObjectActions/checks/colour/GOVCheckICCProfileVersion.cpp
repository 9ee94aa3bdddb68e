/*
 * Compares the versions of ICC profiles with a limit of up to three numbers. Colour spaces and the
 * blending spaces of transparency groups go through CheckColorSpace, output intents through
 * CheckDocument, and both use IsNewer for the comparison. The limit is stored either as three
 * numbers or packed into one word, depending on the settings version, and CreateMessages writes it
 * into both version findings.
 */
#include "PDFObjectActions/checks/colour/GOVCheckICCProfileVersion.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOTransparencyGroup.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "colour/GCICCProfile.h"
#include "pdf-core/objects/GAObject.h"
#include "pdf-core/objects/GAStream.h"

GOVCheckICCProfileVersion::GOVCheckICCProfileVersion(std::int32_t major, std::int32_t minor, std::int32_t bugFix)
    : GOVClass({.id = 4328,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents | GOVKinds::kColorSpaceResource,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      major_(major),
      minor_(minor),
      bugFix_(bugFix) {
  Ready();
}

void GOVCheckICCProfileVersion::Fields(GOVFields& f) {
  f("MajorRevision", major_);
  f("MinorRevision", minor_);
  f("BugFixRevision", bugFix_);
  // The packed form has no room for kAny: -1 would be cut to 15. WriteVersion therefore picks
  // version 1 only when both lower numbers are set.
  if (f.GetVersion() >= 2) {
    f(1, major_);
    f(2, minor_);
    f(3, bugFix_);
    return;
  }
  // As in the header of a profile: four decimal digits in the upper half of a word.
  const auto digit = [](std::int32_t value, int shift) { return (static_cast<std::uint32_t>(value) & 0xF) << shift; };
  // Version 2.3.0 becomes 0x02300000. A major number of 12 is split into the digits 1 and 2, which
  // take the top two places.
  std::uint32_t word = digit(major_ / 10, 28) | digit(major_ % 10, 24) | digit(minor_, 20) | digit(bugFix_, 16);
  f(1, word);
  // Without the packed word the members keep what the named fields gave them, instead of being
  // replaced by the unpacked value.
  if (!f.Has(1)) return;
  major_ = (word >> 28) * 10 + (word >> 24 & 0xF);
  minor_ = word >> 20 & 0xF;
  bugFix_ = word >> 16 & 0xF;
}

// The first complaint wins, and `message` is left alone when the settings are good. kAny passes
// the lower bounds, but a bug-fix number needs a minor number before it.
bool GOVCheckICCProfileVersion::CheckSettings(GString& message) const {
  const GText* const complaint = major_ < 1 || major_ > 99           ? &kWrongMajor
                                 : minor_ < kAny || minor_ > 9       ? &kWrongMinor
                                 : bugFix_ < kAny || bugFix_ > 9     ? &kWrongBugFix
                                 : minor_ == kAny && bugFix_ != kAny ? &kNoMinor
                                                                     : nullptr;
  if (complaint) message = complaint->ToString();
  return !complaint;
}

// Numbers after the first kAny are left out: 4 with no minor number reads "4", and 4 and 2 with no
// bug-fix number read "4.2". The intent finding is a message of its own and needs the constant
// too.
void GOVCheckICCProfileVersion::CreateMessages() {
  std::string version = std::to_string(major_);
  if (minor_ != kAny) version += "." + std::to_string(minor_);
  if (minor_ != kAny && bugFix_ != kAny) version += "." + std::to_string(bugFix_);
  Constant("ProfileVersion", GBuffer(version));
  Message(kIntentFinding).Constant("ProfileVersion", GBuffer(version));
}

// Compares from the major number down and stops at the first difference. With the limit 2.3.0,
// versions 2.3.1 and 4.0.0 are newer and 2.1.9 is not. A part set to kAny ends the comparison with
// false, so with the limit 2 no 2.x profile is newer.
bool GOVCheckICCProfileVersion::IsNewer(const GCICCProfile& profile) const {
  if (!profile.IsValid()) return false;
  if (profile.GetMajorVersion() != major_) return profile.GetMajorVersion() > major_;
  if (minor_ == kAny) return false;
  if (profile.GetMinorVersion() != minor_) return profile.GetMinorVersion() > minor_;
  return bugFix_ != kAny && profile.GetBugFixVersion() > bugFix_;
}

void GOVCheckICCProfileVersion::CheckDocument(GODocument& document) {
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  // An intent without an embedded profile stream is passed over, and so is an unreadable profile,
  // since IsNewer gives false for it.
  const auto isNewer = [&](const GOOutputIntent* intent) {
    const GAObject profile = intent ? intent->GetDestOutputProfile() : GAObject();
    return profile.Is(kGAStream) && IsNewer(*GOICC2GCICCSpaceMap::Instance().Lookup(GAStream::FromObject(profile)));
  };
  // The search stops at the first hit, so a document gets one such finding however many intents
  // have newer profiles.
  if (std::ranges::any_of(intents, isNewer)) Finding(kIntentFinding);
}

void GOVCheckICCProfileVersion::CheckColorSpace(GOColorSpaceResource& space) {
  if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return;
  GOColorSpaceRef described = space.GetBaseSpace();
  // Special colour spaces carry no profile themselves; the one that describes their colours is in
  // the alternate space.
  if (const auto spots = GOSpaceAs<GOSpecialColorSpace>(described)) described = spots->GetAlternateSpace();
  const GOICCSpaceRef tagged = GOSpaceAs<GOICCSpace>(described);
  if (!tagged) return;
  const GCICCProfileRef profile = GOICCBasedProfile(*tagged);
  // The order matters: an unreadable profile has no version to compare, and each space gets at
  // most one of the three findings.
  if (!profile->IsValid()) {
    Finding(kDamagedFinding);
  } else if (GOHasMisfitProfile(*tagged)) {
    Finding(kMisfitFinding);
  } else if (IsNewer(*profile)) {
    Finding();
  }
}

void GOVCheckICCProfileVersion::CheckTransparencyGroup(GOTransparencyGroup& group) {
  if (const GOColorSpaceRef space = group.HasTransparencyGroup() ? group.GetGroupColorSpace() : nullptr)
    CheckColorSpace(*space);
}

const GOVRegistration<GOVCheckICCProfileVersion> kRegisterCheckICCProfileVersion;

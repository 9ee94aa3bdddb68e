/*
 * Changes the output intent of a document to a chosen condition, a profile or both. ChangeDocument
 * checks the settings, may pick an existing intent to follow, and has MakePlan decide what the
 * result will state before WriteTexts and WriteProfile carry it out. Afterwards it settles
 * conflicts between PDF/X and PDF/A, by removing intents or a version key, and reports what the
 * plan led to. Reading the old intent has to come before writing, since both work on the same
 * objects.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFXOutputIntent.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVOldFixes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/standards/GOVOutputIntentSettings.h"
#include "PDFObjectActions/support/standards/GOVOutputProfile.h"
#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCOutputConditions.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {
namespace IntentFix {

const GText kName{492637, "Change Output Intent"};
const GText kNothingChosen{492635, "Line %1: At least one of the check boxes should be selected"};
const GText kNeedsProfile{472466, "Line %1: Must enable fix for ICC profile for %2"};
const GText kNeedsURL{492636, "Line %1: No URL path to external ICC profile provided"};
const GText kFailure{4309850, "Failed to change Output Intent because the ICC profile is not %PDFXVersion% compatible"};
const GText kChangedOne{4309851, "Changed %PDFXVersion% Output Intent to %RequiredICCInformation%"};
const GText kChangedBoth{4309852,
                         "Changed %PDFXVersion% Output Intent to %RequiredICCRegistration% and %RequiredICCProfile%"};
const GText kRemovedProfile{4309853, "Removed ICC profile from %PDFXVersion% Output Intent"};
const GText kKeptProfile{
    4311307, "Changed %PDFXVersion% Output Intent to %RequiredICCRegistration%, for which its ICC profile is"};
const GText kOldProfile{4311310,
                        "Changed %PDFXVersion% Output Intent to %RequiredICCRegistration%, but it still has the ICC "
                        "profile %RequiredICCProfile%"};
const GText kOtherPress{4311359, "Output Intent was for %RequiredICCRegistration% before"};
const GText kNoLongerPDFX{4311357, "Document no longer says that it is PDF/X, whose Output Intent does not fit PDF/A"};
const GText kNoLongerPDFA{4380440,
                          "Document no longer says that it is PDF/A, which does not fit its new Output Intent"};
const GText kRemoved{4309854, "Removed %PDFXVersion% Output Intent"};
const GText kIncomplete{4310799,
                        "Output Intent was not changed because it would lack its ICC profile or its characterization"};
const GText kFailureReadout{308486, "Failed to change Output Intent because the ICC profile is not PDF/X compatible"};
const GText kReadout{308487, "Changed PDF/X Output Intent to %1"};
const GText kAnd{300549, " and "};

// These numbers are those of entries in old reports and have to stay. kConditionTag follows
// kProfileTag and so is 27.
enum OldTag : std::int32_t {
  kFailedTag = 17,
  kHasConditionTag = 20,
  kHasProfileTag = 24,
  kProfileTag = 26,
  kConditionTag
};

template <class Test>
void RemoveIntents(GODocument& document, Test isUnwanted) {
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  // An intent that is listed twice is gone with its first removal.
  GTable<std::int32_t> unwanted;
  // All intents are judged before the first one goes. The indices are collected from the end, so
  // with 0 and 2 unwanted, 2 is removed first and 0 still points at the right one.
  for (std::int32_t i = intents.GetCount() - 1; i >= 0; --i) {
    if (isUnwanted(intents[i])) unwanted.Append(i);
  }
  for (const std::int32_t index : unwanted) document.RemoveOutputIntent(index);
}

// The first one, or null.
const GOOutputIntent* FindFor(GODocument& document, GOPDFXSupport::StandardCode standard) {
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  for (const GOOutputIntent* intent : intents) {
    if (HasSubtypeOf(intent, standard)) return intent;
  }
  return nullptr;
}

// PDF/A wants all intents that have a profile to have the same stream, and PDF/A-2 none that lies outside the file.
void RemoveIntentsOfOtherProfiles(GODocument& document, const GOOutputIntent& chosen) {
  const GCICCProfileRef wanted = GOVGetOutputProfile(&chosen);
  const GAObject stream = chosen.GetDestOutputProfile();
  RemoveIntents(document, [&](GOOutputIntent* intent) {
    if (!intent) return true;  // a null among them
    if (intent->HasDestOutputProfileRef()) return true;
    // An intent without a profile can't contradict the chosen one.
    if (!intent->HasDestOutputProfile()) return false;
    const GCICCProfileRef profile = GOVGetOutputProfile(intent);
    // With only one of the two profiles readable they can't be the same, so the intent goes. With
    // neither readable it stays.
    if (!wanted || !profile) return wanted || profile;
    if (!profile->IsEqual(*wanted)) return true;
    // An equal profile in another stream is not enough, so the intent is pointed at the chosen
    // stream.
    if (intent->GetDestOutputProfile() != stream) intent->SetDestOutputProfile(stream);
    return false;
  });
}

// Whether the document can't be both. PDF/X without a profile is for CMYK, which PDF/A allows only by an intent.
bool HasContraryIntents(GODocument& document) {
  const GOOutputIntent* const intent = FindFor(document, GOPDFXSupport::kPDFX4);
  // A profile outside the file is contrary to PDF/A, whatever it is.
  if (intent && intent->HasDestOutputProfileRef()) return true;
  const GCICCProfileRef forPDFX = GOVGetOutputProfile(intent),
                        forPDFA = GOVGetOutputProfile(FindFor(document, GOPDFXSupport::kPDFA1));
  // With no PDF/A profile, all depends on PDF/X having one: if it has, the two can go together, if
  // not, they are contrary.
  if (!forPDFA) return !forPDFX;
  // Two profiles have to be equal. A PDF/A profile alone has to be CMYK, since that is what PDF/X
  // without a profile stands for.
  return forPDFX ? !forPDFX->IsEqual(*forPDFA) : forPDFA->GetColorSpace() != kGCCMYK;
}

// Whether the profile of the intent may stand beside that condition.
bool IsFor(const GCICCProfileRef& profile, const GString& named, const GString& identifier) {
  // Two empty names count as equal. Otherwise an empty identifier matches no profile.
  return named == identifier || (profile && !identifier.IsEmpty() && GCFindConditionOfProfile(*profile) == identifier);
}

bool StatesComponentCount(const GOOutputIntent& intent, const GCICCProfile& profile) {
  return GOPDFXSupport::HasComponentCountOf(profile.GetColorSpace(),
                                            GAStream::FromObject(intent.GetDestOutputProfile()));
}

// The profile of the intent, or a copy that states the right number of components: colours may use the stream, too.
// Other intents that have it take the copy, for PDF/A wants them to have the same.
GAStream GetSoundProfile(GODocument& document, const GOOutputIntent& intent) {
  // The intent must have a readable profile, since it is used without a check for null.
  const GCICCProfileRef profile = GOVGetOutputProfile(&intent);
  GAStream stream = GAStream::FromObject(intent.GetDestOutputProfile());
  if (StatesComponentCount(intent, *profile)) return stream;
  // Kept before the handle is replaced, to find the other intents that still use this stream.
  const GAObject old = stream;
  GADeepCloneStrategy strategy;
  stream.ReplaceWithCopy(strategy, document.GetGADocRef());
  const GADict dict = stream.GetDict();
  // A CMYK profile whose stream said 3 gets 4 here, in the copy only. Colours that use the old
  // stream are not touched.
  dict.Put("N"_name, GANumber(dict.GetDoc(), GOPDFXSupport::GetProfileComponentCount(profile->GetColorSpace())));
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  for (GOOutputIntent* other : intents) {
    if (other && other->GetDestOutputProfile() == old) other->SetDestOutputProfile(stream);
  }
  return stream;
}

// Returns a reference to one of its arguments. CreateMessages passes a temporary and therefore has
// to copy the result.
const GString& FirstOf(const GString& a, const GString& b) { return a.IsEmpty() ? b : a; }

bool NamesRegisteredCondition(const GOOutputIntent& intent) {
  GString identifier, registry;
  intent.GetOutputConditionIdentifier(identifier);
  intent.GetRegistryName(registry);
  // Only registered conditions for CMYK count. One for another colour space gives false.
  return GOPDFXSupport::GetRegisteredConditionColorSpace(identifier, registry) == GOPDFXSupport::kCMYKOutput;
}

// "Custom" says that the condition has no name.
GString NameOf(const GString& identifier) {
  return identifier == GString(GOPDFXSupport::kCustomCondition) ? GString() : identifier;
}

bool IsFit(const GCICCProfileRef& profile, GOPDFXSupport::StandardCode standard) {
  // Tests the profile as if it were the whole requirement, with no condition beside it. A null
  // profile, which is not set, does not fit.
  const GOPDFXSupport::OutputIntentRequirement asIt{false, {{}, {}, {}}, true, GOPDFXSupport::ICCProfileInfo(profile)};
  return asIt.profile.isSet && GOPDFXSupport::IsOutputIntentRequirementValid(standard, asIt);
}

// Whether the intent has a registered condition, which is enough, beside a profile that the standard refuses.
bool DoesWithoutProfile(const GOOutputIntent& intent, const GCICCProfileRef& profile,
                        GOPDFXSupport::StandardCode standard) {
  if (!GOPDFXSupport::IsPDFX1a(standard) || !HasSubtypeOf(&intent, standard)) return false;
  // A stream that gives no readable profile counts as refused, too. Without a stream there is
  // nothing to drop.
  if (!intent.HasDestOutputProfile() || (profile && IsFit(profile, standard))) return false;
  return NamesRegisteredCondition(intent);
}

}  // namespace IntentFix
}  // namespace

GOVChangePDFXOutputIntent::GOVChangePDFXOutputIntent(GOPDFXSupport::StandardCode standard, bool setCondition,
                                                     bool setProfile, const GOPDFXSupport::OutputCondition& condition,
                                                     const GOColorSpaceRef& profile, const GTable<GString>& profileURLs,
                                                     bool profileOnlyIfMissing)
    : GOVClass({.id = 3173,
                .name = IntentFix::kName,
                .certify = GOVCertify::kMetadata | GOVCertify::kColor,
                .kinds = GOVKinds::kDocument,
                .version = 5,
                // Conversions in front of it go by the old intent, so they have to be done.
                .needs = GOVFacts::kOthers}),
      standard_(standard),
      setCondition_(setCondition),
      setProfile_(setProfile),
      condition_(condition),
      profileSpace_(profile),
      profileURLs_(profileURLs),
      profileOnlyIfMissing_(profileOnlyIfMissing) {
  Ready();
}

void GOVChangePDFXOutputIntent::Fields(GOVFields& f) {
  f("CheckICCregistration", 5, setCondition_, 2);
  f("CheckICCProfile", 6, setProfile_, 2);
  // The first version stored one switch for both: true chose the condition, false the profile.
  if (f.IsReading() && f.GetVersion() == 1) {
    f(3, setCondition_);
    setProfile_ = !setCondition_;
  }
  GOVOutputIntentFields(f, standard_, condition_);
  GOVSettingsCarrier(f, GetVisitorID()).Space(0, profileSpace_);
  URLFields(f);
  f("IgnorePDFXVersion", 14, ignoreStandard_, 7);
  f(15, outputConditionText_, 7);
  f(16, infoText_, 7);
  f.Since(8, standard_ >= GOPDFXSupport::kPDFA1);
  f("SetICCProfileOnlyIfMissing", 17, profileOnlyIfMissing_, 9);
}

void GOVChangePDFXOutputIntent::URLFields(GOVFields& f) {
  constexpr std::int32_t kTag = 13;
  f("ProfileRefURLs", profileURLs_);
  if (!f.Since(6, !profileURLs_.IsEmpty() || standard_ >= GOPDFXSupport::kPDFX4)) return;
  // Writes the addresses as a list of text values, in their order.
  if (f.IsWriting()) {
    const GAArray list(f.GetTarget().GetDoc());
    for (const GString& url : profileURLs_) list.Append(f.GetTarget().MakeTextValue(url));
    f.GetTarget().PutObject(kTag, list);
  } else if (GAObject stored; f.IsReading() && f.GetSource().GetObject(kTag, stored) && stored.Is(kGAArray)) {
    // The old addresses go first, so that reading replaces them and doesn't add to them.
    profileURLs_ = {};
    const GAArray list = GAArray::FromObject(stored);
    GString url;
    // Ends at the first entry that is no string and keeps those before it.
    for (std::int32_t i = 0; i < list.GetCount() && GSettingsStore::ReadString(list.GetAt(i), url); ++i)
      profileURLs_.Append(url);
  }
}

GCICCProfileRef GOVChangePDFXOutputIntent::GetOwnProfile() const {
  // Null has two meanings for callers: with setProfile_ off the intent's profile is not to be set,
  // with it on and no space given the profile is to be taken away.
  return setProfile_ && profileSpace_ ? GOPDFXSupport::GetICCProfileOfColor(GOColor(profileSpace_)) : GCICCProfileRef();
}

bool GOVChangePDFXOutputIntent::CheckSettings(GString& message) const {
  if (ignoreStandard_) return true;
  const auto complain = [&](const GText& text) {
    // "%1" is put in for itself, so that the caller can still fill in the line. Only the name of
    // the standard is settled here.
    message = text.Format(GString("%1"), GOPDFXSupport::GetStandardName(standard_));
    return false;
  };
  if (!setCondition_ && !setProfile_) return complain(IntentFix::kNothingChosen);
  const GOPDFXSupport::ICCProfileInfo profile(GetOwnProfile());
  if (!GOVCheckOutputIntentRequirement(standard_, {setCondition_, condition_, setProfile_, profile}, message))
    return false;
  // Without a profile of its own PDF/A is accepted only when paired_ is set. ChangeDocument then
  // checks with IsComplete what the document's intent offers.
  if (GOPDFXSupport::IsPDFAStandard(standard_) && !setProfile_ && !paired_) return complain(IntentFix::kNeedsProfile);
  if (standard_ == GOPDFXSupport::kPDFX4p && setProfile_ && profileURLs_.IsEmpty())
    return complain(IntentFix::kNeedsURL);
  return true;
}

const GText& GOVChangePDFXOutputIntent::GetChangedMessage() const {
  const bool hasProfile = GetOwnProfile().Get() != nullptr;
  // Without a condition the profile is the only change, so having none means that it was removed.
  if (!setCondition_) return hasProfile ? IntentFix::kChangedOne : IntentFix::kRemovedProfile;
  // Both are named only when the condition has an identifier and there is a profile. A profile
  // without a condition name leads to the message for one.
  return hasProfile && !condition_.GetIdentifier().IsEmpty() ? IntentFix::kChangedBoth : IntentFix::kChangedOne;
}

void GOVChangePDFXOutputIntent::CreateMessages() {
  const GString profile = GetOwnProfile() ? GetOwnProfile()->GetDescription() : GString();
  const GString identifier = IntentFix::FirstOf(condition_.GetIdentifier(), GString(GOPDFXSupport::kCustomCondition));
  FailureMessage(IntentFix::kFailure).Constant("PDFXVersion", GOVStandardValue(standard_));
  FailureMessage(IntentFix::kIncomplete);
  Message(IntentFix::kOtherPress);
  Message(IntentFix::kNoLongerPDFX);
  Message(IntentFix::kNoLongerPDFA);
  Message(IntentFix::kRemoved).Constant("PDFXVersion", GOVStandardValue(standard_));
  Message(IntentFix::kRemovedProfile).Constant("PDFXVersion", GOVStandardValue(standard_));
  // These values are known from the settings. Findings that depend on the document's old intent
  // get theirs in ChangeDocument.
  Message(GetChangedMessage())
      .Constant("PDFXVersion", GOVStandardValue(standard_))
      .Constant("RequiredICCInformation", setCondition_ ? identifier : profile)
      .Constant("RequiredICCRegistration", identifier)
      .Constant("RequiredICCProfile", profile);
}

GOVEdit::Result GOVChangePDFXOutputIntent::ChangeDocument(GODocument& document) {
  if (!setCondition_ && !setProfile_) return kUnchanged;
  if (GString complaint; !CheckSettings(complaint)) {
    Failure(IntentFix::kFailure);
    return kUnchanged;
  }
  // A condition without a name, or called "Custom", counts as nothing when there is no profile
  // either.
  const bool hasNothingToWrite =
      (!setCondition_ || IntentFix::NameOf(condition_.GetIdentifier()).IsEmpty()) && !GetOwnProfile();
  if (hasNothingToWrite && document.GetOutputIntentCount() == 0) {
    if (paired_) Failure(IntentFix::kIncomplete);
    document.RemoveAllOutputIntents();
    return kUnchanged;
  }

  const GOOutputIntent* const followed = FindToFollow(document);
  if (const GOOutputIntent* present = IntentFix::FindFor(document, standard_); !followed) {
    // This plan is only for the check, so that a refusal comes before anything in the document has
    // changed. It is made again once the intent to write is known.
    const Plan plan = MakePlan(present, false);
    if ((paired_ || plan.losesProfile) && !IsComplete(plan, KeepsReference(present))) {
      Failure(IntentFix::kIncomplete);
      return kUnchanged;
    }
  }
  // Profile and plan are taken now, because FindOutputIntent removes further intents of the
  // standard and the followed one may be among them. The pointer must not be used after that.
  const GAObject followedProfile = followed ? followed->GetDestOutputProfile() : GAObject();
  const Plan followedPlan = followed ? MakePlan(followed, true) : Plan();
  GOOutputIntent& intent = FindOutputIntent(document);
  // Has to be read before the followed profile is put in, or the intent would seem to have had one
  // already.
  const bool hadProfile = intent.HasDestOutputProfile();
  // WriteProfile takes a kept profile from the intent that it writes, so the followed stream has
  // to be there first.
  if (followed) intent.SetDestOutputProfile(followedProfile);
  const Plan plan = followed ? followedPlan : MakePlan(&intent, false);
  const bool keepsReference = KeepsReference(&intent);
  // With no profile, no reference and no name the intent would state nothing, so it is removed as
  // a whole.
  if (!plan.profile && !keepsReference && plan.identifier.IsEmpty()) {
    IntentFix::RemoveIntents(document, [&](const GOOutputIntent* other) { return other == &intent; });
    // The second call runs only when no intent is left. Otherwise the finding is the general one,
    // since other intents remain.
    const bool wasLast = document.GetOutputIntentCount() == 0 && document.RemoveAllOutputIntents();
    Finding(wasLast ? IntentFix::kRemoved : GetChangedMessage());
    return kChanged;
  }
  GString press;
  // Read before WriteTexts overwrites it, for the comparison with the new condition further down.
  intent.GetOutputConditionIdentifier(press);
  press = IntentFix::NameOf(press);
  WriteTexts(intent, plan);
  WriteProfile(document, intent, plan);
  if (GOPDFXSupport::IsPDFAStandard(standard_)) {
    // Noted before other intents go, since their removal may take the one for PDF/X along.
    const bool wasForPDFX = IntentFix::FindFor(document, GOPDFXSupport::kPDFX4);
    IntentFix::RemoveIntentsOfOtherProfiles(document, intent);
    const bool isForPDFX =
        IntentFix::FindFor(document, GOPDFXSupport::kPDFX4) && !IntentFix::HasContraryIntents(document);
    // The key goes when the PDF/X intent was removed or contradicts the new one. It is reported
    // only if there was a key to remove.
    if (wasForPDFX && !isForPDFX && GOVRemovePDFXKey(document)) SeparateFinding(IntentFix::kNoLongerPDFX);
  } else if (IntentFix::HasContraryIntents(document) && GOVRemovePDFAKey(document)) {
    // A later conversion to PDF/A would take the colours for those of its intent.
    IntentFix::RemoveIntents(document,
                             [](const GOOutputIntent* other) { return HasSubtypeOf(other, GOPDFXSupport::kPDFA1); });
    SeparateFinding(IntentFix::kNoLongerPDFA);
  } else if (GString part; !IntentFix::FindFor(document, GOPDFXSupport::kPDFA1) &&
                           document.ReadXMPInfoEntry("PDFAVersion"_name, part) == GOXMPMetadata::kFound) {
    // PDF/A needed none while all colours had profiles of their own, which PDF/X may take off.
    GOOutputIntent& forPDFA = *document.AddOutputIntent();
    forPDFA.SetSubtype(GetOutputIntentSubtype(GOPDFXSupport::kPDFA1));
    WriteTexts(forPDFA, plan);
    // The same stream is used, not a second copy of the profile, as PDF/A wants of intents that
    // stand side by side.
    forPDFA.SetDestOutputProfile(intent.GetDestOutputProfile());
  }
  // Tells of a profile that went because of the new condition. A planned drop is left out here,
  // since it becomes the main finding below.
  if (hadProfile && !plan.profile && !plan.dropsProfile && setCondition_) SeparateFinding(IntentFix::kRemovedProfile);
  // The colours stay as they are, and mean others now.
  if (followsOthers_ && !press.IsEmpty() && press != plan.identifier)
    SeparateFinding(IntentFix::kOtherPress).Value("RequiredICCRegistration", press);
  // One main finding follows, by the first case that holds: profile dropped, profile kept in place
  // of what was asked, profile left beside a condition it may not belong to, or the plain change.
  if (plan.dropsProfile) {
    Finding(IntentFix::kRemovedProfile);
  } else if (plan.keepsCondition || (setProfile_ && plan.keepsProfile)) {
    Finding(IntentFix::kKeptProfile)
        .Value("PDFXVersion", GOVStandardValue(standard_))
        .Value("RequiredICCRegistration",
               IntentFix::FirstOf(plan.identifier, GString(GOPDFXSupport::kCustomCondition)));
  } else if (plan.mayMislead) {
    Finding(IntentFix::kOldProfile)
        .Value("PDFXVersion", GOVStandardValue(standard_))
        .Value("RequiredICCRegistration", plan.identifier)
        .Value("RequiredICCProfile", plan.profile->GetDescription());
  } else {
    Finding(GetChangedMessage());
  }
  return kChanged;
}

bool GOVChangePDFXOutputIntent::IsComplete(const Plan& plan, bool keepsReference) const {
  // A profile decides alone: an unfit one is not made good by a registered condition.
  if (plan.profile) return IntentFix::IsFit(plan.profile, standard_);
  // A kept reference is enough, unless the plan gives it up for the new condition.
  if (keepsReference) return !plan.losesProfile;
  // With neither profile nor reference a name has to do. That is never enough for PDF/A or
  // PDF/X-4, and outside kPDFX1a2001 and kPDFX32002 it also has to come from the ICC registry.
  return !GOPDFXSupport::IsPDFAStandard(standard_) && !plan.identifier.IsEmpty() &&
         !GOPDFXSupport::IsPDFX4(standard_) &&
         (plan.registryName == GString(kGCICCRegistry) || standard_ == GOPDFXSupport::kPDFX1a2001 ||
          standard_ == GOPDFXSupport::kPDFX32002);
}

bool GOVChangePDFXOutputIntent::KeepsReference(const GOOutputIntent* intent) const {
  // Only PDF/X-4p may refer to a profile, and a profile of the settings replaces the reference.
  return standard_ == GOPDFXSupport::kPDFX4p && !setProfile_ && intent && intent->HasDestOutputProfileRef();
}

// Null when there is none.
const GOOutputIntent* GOVChangePDFXOutputIntent::FindToFollow(GODocument& document) const {
  const GCICCProfileRef own = GetOwnProfile();
  const GOOutputIntent* misworded = nullptr;  // for the standard, which refuses no more than its texts
  GTable<GOOutputIntent*> intents;
  // Unless others are to be followed the table stays empty, and the result is null.
  if (followsOthers_) document.GetOutputIntents(intents);
  for (const GOOutputIntent* intent : intents) {
    const GCICCProfileRef profile = GOVGetOutputProfile(intent);
    // An intent without a readable profile, or with one that the standard refuses, is no model.
    if (!profile || !IntentFix::IsFit(profile, standard_)) continue;
    const bool isForStandard = HasSubtypeOf(intent, standard_);
    // Taken at once, even when its colour space differs from that of the own profile.
    // GetSoundProfile later corrects the number of components.
    if (isForStandard && !IntentFix::StatesComponentCount(*intent, *profile)) return intent;
    // With an own CMYK profile, an intent for RGB is passed over.
    if (own && profile->GetColorSpace() != own->GetColorSpace()) continue;
    if (!isForStandard) return intent;
    // Only the first is remembered, and it is used only if no later intent returns from the loop.
    // PDF/A intents are never remembered.
    if (!misworded && !GOPDFXSupport::IsPDFAStandard(standard_)) misworded = intent;
  }
  return misworded;
}

// The first one for the standard, or a new one; further ones go.
GOOutputIntent& GOVChangePDFXOutputIntent::FindOutputIntent(GODocument& document) const {
  // When the standard is ignored, the intent is still looked up and created with the subtype of
  // kPDFX1a2001.
  const GOPDFXSupport::StandardCode standard = ignoreStandard_ ? GOPDFXSupport::kPDFX1a2001 : standard_;
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  GTable<std::int32_t> matches;
  for (std::int32_t i = 0; i < intents.GetCount(); ++i) {
    if (HasSubtypeOf(intents[i], standard)) matches.Append(i);
  }
  if (matches.IsEmpty()) {
    GOOutputIntent& intent = *document.AddOutputIntent();
    intent.SetSubtype(GetOutputIntentSubtype(standard));
    return intent;
  }
  // The dictionary identifies the intent across the removals, after which the pointers in the
  // table are no longer relied on.
  const GADict first = intents[matches[0]]->GetDict();
  // Goes from the last match down to the second. With matches 0, 2 and 3 it removes 3, then 2, and
  // no index shifts before its turn.
  for (std::int32_t i = matches.GetCount() - 1; i > 0; --i) document.RemoveOutputIntent(matches[i]);
  return *document.GetOutputIntentFor(first);
}

GOVChangePDFXOutputIntent::Plan GOVChangePDFXOutputIntent::MakePlan(const GOOutputIntent* intent, bool follows) const {
  // Changes nothing in the document, so ChangeDocument can call it for a check as well as for the
  // real work. The intent may be null, and then the plan rests on the settings alone.
  Plan plan;
  const GCICCProfileRef present = intent ? GOVGetOutputProfile(intent) : GCICCProfileRef();
  GString named;
  if (intent) intent->GetOutputConditionIdentifier(named);
  named = IntentFix::NameOf(named);
  if (followsOthers_ && !setProfile_ && intent && IntentFix::DoesWithoutProfile(*intent, present, standard_)) {
    plan.dropsProfile = true;
    plan.identifier = named;
    intent->GetRegistryName(plan.registryName);
    intent->GetInfo(plan.information);
    // The profile of the plan is still null here, which makes WriteProfile remove the refused one.
    // The registered condition stays with its old texts.
    return plan;
  }
  const GString wanted = IntentFix::NameOf(condition_.GetIdentifier());
  // With setProfile_ off the present profile is left alone. With it on, the present one wins only
  // if there is one and it is followed or the settings fill gaps only, and never for PDF/X-4p.
  plan.keepsProfile =
      !setProfile_ || ((follows || profileOnlyIfMissing_) && present && standard_ != GOPDFXSupport::kPDFX4p);
  // The profile that stays outweighs the condition asked for: if A is wanted but the kept profile
  // is known only for B, the intent goes on naming its old condition.
  plan.keepsCondition =
      setCondition_ && (setProfile_ || follows) && plan.keepsProfile && !IntentFix::IsFor(present, named, wanted);
  if (setCondition_ && !plan.keepsCondition) {
    plan.identifier = wanted;
    plan.registryName = condition_.GetRegistryName();
    plan.information = condition_.GetInformation();
  } else if (intent) {
    // All three texts come from the same intent, so that name, registry and information belong
    // together.
    plan.identifier = named;
    intent->GetRegistryName(plan.registryName);
    // Nothing may stand behind it, as in "http://www.color.org/".
    if (plan.registryName.ToUTF8().starts_with(kGCICCRegistry)) plan.registryName = GString(kGCICCRegistry);
    intent->GetInfo(plan.information);
  }
  if (plan.identifier.IsEmpty()) {
    // Registry and information describe a named condition and mean nothing without the name.
    plan.registryName = plan.information = GString();
    // The profile can't be null here: keepsCondition needs either a present profile that is kept
    // or a followed intent, and FindToFollow returns only those with a profile.
    if (plan.keepsCondition) plan.identifier = GCFindConditionOfProfile(*present);
    if (!plan.identifier.IsEmpty()) plan.registryName = GString(kGCICCRegistry);
  }
  if (!setProfile_ && !plan.identifier.IsEmpty()) {
    const bool isForIt = IntentFix::IsFor(present, named, plan.identifier);
    // The old profile goes when it doesn't belong to the new condition and the old intent named a
    // registered one. The first test has to stay in front, since it makes sure that the intent is
    // not null.
    plan.losesProfile = (present || KeepsReference(intent)) && !isForIt && IntentFix::NamesRegisteredCondition(*intent);
    // No profile at all suits as well, as long as the names agree.
    const bool suits = isForIt && (!present || IntentFix::IsFit(present, standard_));
    if (plan.losesProfile || (paired_ && !suits)) {
      // Returning here leaves the profile null, so the intent will have its texts only.
      plan.keepsProfile = false;
      return plan;
    }
    // The profile stays although nothing shows that it belongs to the condition, and
    // ChangeDocument reports that.
    plan.mayMislead = present && !isForIt;
  }
  // A kept profile may still be null, when the old intent had none.
  plan.profile = plan.keepsProfile ? present : GetOwnProfile();
  if (!setProfile_) {
    // The old wording stays with the old profile. A new profile brings its own description
    // instead.
    if (intent) intent->GetOutputCondition(plan.description);
  } else if (plan.profile) {
    plan.description = plan.profile->GetDescription();
  }
  return plan;
}

void GOVChangePDFXOutputIntent::WriteTexts(GOOutputIntent& intent, const Plan& plan) const {
  // An intent without a named condition says "Custom", which NameOf turns back into an empty name
  // on reading.
  intent.SetOutputConditionIdentifier(IntentFix::FirstOf(plan.identifier, GString(GOPDFXSupport::kCustomCondition)));
  plan.identifier.IsEmpty() ? intent.RemoveRegistryName() : intent.SetRegistryName(plan.registryName);

  const bool isRegistered = plan.registryName == GString(kGCICCRegistry);
  const GString& condition = IntentFix::FirstOf(outputConditionText_, plan.description);
  // A registered condition needs no text of its own, except for PDF/X-4, where it is written
  // whenever there is one.
  const bool namesCondition = !condition.IsEmpty() && (!isRegistered || GOPDFXSupport::IsPDFX4(standard_));
  namesCondition ? intent.SetOutputCondition(condition) : intent.RemoveOutputCondition();

  GString information = IntentFix::FirstOf(plan.information, plan.description);
  // Line breaks go only from texts taken over from intent, condition or profile. infoText_ is
  // chosen after this and stays as it was entered.
  for (const char* lineEnd : {"\n", "\r"}) information.Replace(0, GString(lineEnd), GString(""));
  information = IntentFix::FirstOf(infoText_, information);
  // A registered condition without any text gets "-". For others an empty text leaves the intent's
  // old information as it is.
  if (!information.IsEmpty() || isRegistered) intent.SetInfo(IntentFix::FirstOf(information, GString("-")));
}

void GOVChangePDFXOutputIntent::WriteProfile(GODocument& document, GOOutputIntent& intent, const Plan& plan) const {
  const bool mayRefer = standard_ == GOPDFXSupport::kPDFX4p;
  // A reference without an address would only lose the profile.
  if (plan.profile && mayRefer && !profileURLs_.IsEmpty()) {
    // The profile is either referred to or embedded, so the stream is removed right after.
    SetDestOutputProfileRef(intent, plan);
    return intent.RemoveDestOutputProfile();
  }
  // For PDF/X-4p without a profile in the settings the old reference survives. In all other cases
  // it goes.
  if (!mayRefer || setProfile_) intent.RemoveDestOutputProfileRef();
  if (!plan.profile) return intent.RemoveDestOutputProfile();
  // A kept profile must already be in the intent. For a new one profileSpace_ can't be null, since
  // plan.profile then came from GetOwnProfile.
  intent.SetDestOutputProfile(plan.keepsProfile ? IntentFix::GetSoundProfile(document, intent)
                                                : GOVGetOutputProfileStream(document, *profileSpace_));
}

void GOVChangePDFXOutputIntent::SetDestOutputProfileRef(GOOutputIntent& intent, const Plan& plan) const {
  const GADoc doc = intent.GetDict().GetDoc();
  const GAArray urls(doc);
  for (const GString& url : profileURLs_) {
    const GADict file(doc, kGAIndirect);
    // Each address becomes a file specification of its own, with "URL" as its file system.
    file.Put("F"_name, GAString(doc, GBuffer::FromStdString(url.ToUTF8())));
    file.Put("FS"_name, GAName(doc, "URL"_name));
    urls.Append(file);
  }
  GBuffer version;
  // Writes the version as four bytes, highest first: 0x04200000 becomes 04 20 00 00.
  for (const std::int32_t shift : {24, 16, 8, 0})
    version.AppendByte(static_cast<std::uint8_t>(plan.profile->GetVersion() >> shift));
  const GADict reference(doc, kGAIndirect);
  reference.Put("ProfileName"_name, GAString(doc, plan.profile->GetDescription()));
  reference.Put("URLs"_name, urls);
  // GOVChangePDFX4pOutpIntToX4 finds the profile again by this MD5 sum, so it has to be that of
  // the profile itself.
  reference.Put("CheckSum"_name, GAString(doc, plan.profile->GetMD5()));
  reference.Put("ProfileCS"_name, GAString(doc, GOPDFXSupport::GetProfileRefColorSpace(plan.profile->GetColorSpace())));
  reference.Put("ICCVersion"_name, GAString(doc, version));
  intent.SetDestOutputProfileRef(reference);
}

bool GOVChangePDFXOutputIntent::InterpretRecord(GrReportDataV1& data) {
  bool failed = false;
  const bool passed = GOVForEachOldEntry(data, GetVisitorID(), [&](GOVOldEntry& entry) {
    if (entry.GetBool(IntentFix::kFailedTag)) {
      // A recorded failure is logged as an error and makes the whole result false, while the other
      // entries are still handled.
      failed = true;
      return GODBInterpreter::Current()->LogText(GODBKind::kError, IntentFix::kFailureReadout.ToString(),
                                                 GODBCountMode::kAddCount);
    }
    const bool hasCondition = entry.GetBool(IntentFix::kHasConditionTag);
    GString text = hasCondition ? entry.GetText(IntentFix::kConditionTag) : GString();
    const GString profile =
        entry.GetBool(IntentFix::kHasProfileTag) ? entry.GetSystemText(IntentFix::kProfileTag) : GString();
    // The joining word comes in only with both parts, so a condition or a profile alone stands by
    // itself.
    if (hasCondition && !profile.IsEmpty()) text += IntentFix::kAnd.ToString();
    GOVPutOldOutcome(entry, IntentFix::kReadout.Format(text + profile));
  });
  return passed && !failed;
}

const GOVRegistration<GOVChangePDFXOutputIntent> kRegisterChangePDFXOutputIntent;

/*
 * Compares a document's output intent with a standard and, if wanted, with a condition and a
 * profile. GOVSelectPDFXOutputIntent::Check() decides and returns a status. ChooseMessage() turns
 * that into a text, from a table where the status alone is enough and from a switch where the
 * settings or the names in the document matter too. CheckDocument() then fills the placeholders
 * and files the finding. InterpretEntry() stands apart from this path and words old entries from
 * their stored kind and text.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFXOutputIntent.h"

#include "PDFObjectActions/selectors/standards/GOVSelectPDFXOutputIntent.h"
#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {
namespace IntentCheck {

const GText kName{492638, "Check Output Intent"};
const GText kMissing{4309855, "%PDFXVersion% Output Intent is missing"};
const GText kMissingForPDFA{4310115, "PDF/A Output Intent is missing"};
// For an intent without an identifier, where the next text would have no name to show.
const GText kNotRegistered{4310106,
                           "ICC characterization was not found in standard ICC registry (http://www.color.org)"};
const GText kNameNotRegistered{
    4310527,
    "ICC characterization %[]CharacterizationName% was not found in standard ICC registry (http://www.color.org)"};
const GText kOtherProfile{4308518, "Output Intent does not use %ReferenceICCProfile% as ICC profile"};
const GText kAnyProfile{4308520, "Output Intent uses an ICC profile"};
const GText kSameName{4310975,
                      "Output Intent ICC profile %ReferenceICCProfile% has the same name but is not equivalent"};
const GText kOtherCondition{4308519, "Output Intent does not use %ReferenceStandard% as characterization"};
const GText kAnyCondition{4308521, "Output Intent uses a characterization"};
// Holds the statuses that have one text whatever the settings are. ChooseMessage() searches here
// first, so a status listed here never reaches its switch.
const std::pair<GOPDFXSupport::OutputIntentStatus, GText> kMessages[] = {
    {GOPDFXSupport::kSeveralIntents, {4309856, "Multiple %PDFXVersion% Output Intents have been found"}},
    {GOPDFXSupport::kNoIdentifier,
     {4309857, "OutputConditionIdentifier key (characterization registry name) is missing in Output Intent"}},
    {GOPDFXSupport::kNoConditionAndNoProfile,
     {4309858, "Destination output ICC profile and ICC characterization are missing in Output Intent"}},
    {GOPDFXSupport::kBadRegistryName, {4309860, "Registry name in Output Intent is not valid"}},
    {GOPDFXSupport::kNoProfile, {4309861, "Destination output ICC profile is missing in Output Intent"}},
    {GOPDFXSupport::kUnsupportedStandard, {4310109, "Unsupported PDF/X version"}},
    {GOPDFXSupport::kProfileTooNew, {4309925, "Destination output profile version is not allowed"}},
    {GOPDFXSupport::kBadProfile, {4310110, "ICC profile is invalid for a %PDFXVersion% Output Intent"}},
    {GOPDFXSupport::kProfileNotAllowed,
     {4310111, "Destination output profile key is not allowed in a %PDFXVersion% Output Intent."}},
    {GOPDFXSupport::kProfileRefNotAllowed,
     {4310112, "Destination output ICC profile reference is not allowed in a %PDFXVersion% Output Intent"}},
    {GOPDFXSupport::kBadProfileRef,
     {4310113, "Destination output ICC profile reference in PDF/X Output Intent is not valid"}},
    {GOPDFXSupport::kProfilesDiffer, {4310116, "Multiple different destination output profiles have been found"}},
    {GOPDFXSupport::kOtherConditionAndProfile, {4308565, "Output Intent uses an ICC profile and a characterization"}},
};

const GText kOldNotPDFX1a{308483, "Output Intent does not conform to PDF/X-1a standard"};
const GText kOldNotPDFX3{308517, "Output Intent does not conform to PDF/X-3:2002 standard"};
const GText kOldOtherProfile{308518, "Output Intent does not use %1 as ICC profile"};
const GText kOldOtherCondition{308519, "Output Intent does not use %1 as characterization"};
const GText kOldAnyProfile{308520, "Output Intent uses an ICC profile"};
const GText kOldAnyCondition{308521, "Output Intent uses a characterization"};
enum OldTag : std::int32_t { kOldTextTag = 16, kOldKindTag };
// Counts on from 2, so a profile is 3 and a condition is 4. InterpretEntry() takes any other
// number for PDF/X-1a.
enum OldKind : std::int32_t { kOldPDFX3 = 2, kOldProfile, kOldCondition };

}  // namespace IntentCheck
}  // namespace

GOVCheckPDFXOutputIntent::GOVCheckPDFXOutputIntent(GOPDFXSupport::StandardCode standard, bool checkCondition,
                                                   bool checkProfile, const GOPDFXSupport::OutputCondition& condition,
                                                   const GOColorSpaceRef& profile)
    : GOVClass({.id = 3174,
                .name = IntentCheck::kName,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = GOVOutputIntentSettings::kNewestVersion}),
      settings_(standard, checkCondition, checkProfile, condition, profile) {
  Ready();
}

void GOVCheckPDFXOutputIntent::Fields(GOVFields& f) {
  settings_.Fields(f, GetVisitorID());
  const GOPDFXSupport::OutputCondition& condition = settings_.requirement.condition;
  // Without an identifier the index written is that of no condition, whatever condition.index
  // holds.
  std::int32_t index = condition.GetIdentifier().IsEmpty() ? GOPDFXSupport::OutputCondition::kNone : condition.index;
  // This number is written but not read back: when settings are read, settings_.Fields() alone
  // restores them.
  if (f.IsWriting()) f(GOVOutputIntentSettings::kOldIndexTag, index);
}

void GOVCheckPDFXOutputIntent::CheckDocument(GODocument& document) {
  const GOPDFXSupport::OutputIntentRequirement& required = settings_.requirement;
  GString profileName;
  // Also hands back the name of the intent's profile, which ChooseMessage() needs to tell a
  // profile of another name from one of the same name.
  const GOPDFXSupport::OutputIntentStatus status = GOVSelectPDFXOutputIntent::Check(document, settings_, &profileName);
  if (status == GOPDFXSupport::kIntentConforms) return;
  const GString identifier = GetOutputIntentInfo(document, settings_.standard).identifier;
  const GOVMessage message = Message(ChooseMessage(status, identifier, profileName));
  // These three depend on the settings alone and are constants of the message, whereas
  // CharacterizationName comes from the document and goes with the finding.
  message.Constant("PDFXVersion", GOVStandardValue(settings_.standard))
      .Constant("ReferenceICCProfile", required.profile.GetName())
      .Constant("ReferenceStandard", required.condition.GetIdentifier());
  File(message, false).Value("CharacterizationName", identifier);
}

GText GOVCheckPDFXOutputIntent::ChooseMessage(GOPDFXSupport::OutputIntentStatus status, const GString& identifier,
                                              const GString& profileName) const {
  for (const auto& [known, message] : IntentCheck::kMessages) {
    if (known == status) return message;
  }
  const GOPDFXSupport::OutputIntentRequirement& required = settings_.requirement;
  switch (status) {
    case GOPDFXSupport::kConditionNotRegistered:
      return identifier.IsEmpty() ? IntentCheck::kNotRegistered : IntentCheck::kNameNotRegistered;
    case GOPDFXSupport::kOtherCondition:
      // Without a required identifier there is nothing to name, so the text only says that the
      // intent has a characterization.
      return required.condition.GetIdentifier().IsEmpty() ? IntentCheck::kAnyCondition : IntentCheck::kOtherCondition;
    case GOPDFXSupport::kOtherProfile:
      // Both tests guard the comparison below: if the required name were empty, an unnamed profile
      // in the document would count as having the same name.
      if (!required.profile.IsSet() || required.profile.GetName().IsEmpty()) return IntentCheck::kAnyProfile;
      // The status has already settled that the profiles differ, so equal names mean another
      // profile under the same name. If "Coated" is required, a found "Coated" gives kSameName and
      // a found "Uncoated" gives kOtherProfile.
      return profileName == required.profile.GetName() ? IntentCheck::kSameName : IntentCheck::kOtherProfile;
    default:
      // A status handled neither above nor in the table is reported as a missing intent.
      return GOPDFXSupport::IsPDFAStandard(settings_.standard) ? IntentCheck::kMissingForPDFA : IntentCheck::kMissing;
  }
}

void GOVCheckPDFXOutputIntent::InterpretEntry(GOVOldEntry& entry) {
  const GString text = entry.GetText(IntentCheck::kOldTextTag);
  switch (entry.GetInteger(IntentCheck::kOldKindTag)) {
    case IntentCheck::kOldPDFX3:
      return entry.Put(IntentCheck::kOldNotPDFX3.ToString());
    case IntentCheck::kOldProfile:
      // An empty text means that no profile was named. Kind 3 with "Coated" gives "Output Intent
      // does not use Coated as ICC profile", and with an empty text "Output Intent uses an ICC
      // profile".
      return entry.Put((text.IsEmpty() ? IntentCheck::kOldAnyProfile : IntentCheck::kOldOtherProfile).Format(text));
    case IntentCheck::kOldCondition:
      return entry.Put((text.IsEmpty() ? IntentCheck::kOldAnyCondition : IntentCheck::kOldOtherCondition).Format(text));
    default:
      return entry.Put(IntentCheck::kOldNotPDFX1a.ToString());
  }
}

const GOVRegistration<GOVCheckPDFXOutputIntent> kRegisterCheckPDFXOutputIntent;

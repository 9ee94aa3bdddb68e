/*
 * Stores and reads what is demanded of output intents, in the forms of several versions, and
 * checks whether a standard can meet it. Fields handles the profile and leaves the standard and
 * the condition to GOVOutputIntentFields. Versions before 6 hold the profile as a colour space,
 * from which the values to compare are worked out after reading; later ones hold these values
 * themselves.
 */
#include "PDFObjectActions/support/standards/GOVOutputIntentSettings.h"

#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

const GText kIncompatibleProfile{472465, "Line %1: ICC profile incompatible with %2"};

}  // namespace

GOVOutputIntentSettings::GOVOutputIntentSettings(GOPDFXSupport::StandardCode standard, bool checkCondition,
                                                 bool checkProfile, const GOPDFXSupport::OutputCondition& condition,
                                                 const GOColorSpaceRef& profile)
    : standard(standard), requirement{checkCondition, condition, checkProfile, {}} {
  if (profile) color = GOColor(profile);
  requirement.profile.SetFromColor(color);
}

void GOVOutputIntentSettings::Fields(GOVFields& f, std::int32_t visitorID) {
  constexpr std::int32_t kProfileInfoTag = 13, kFirstVersionWithInfo = 6;
  f("CheckICCregistration", 5, requirement.checkCondition, 2);
  f("CheckICCProfile", 6, requirement.checkProfile, 2);
  GOVOutputIntentFields(f, standard, requirement.condition);
  f("StoreICCProfile", storeProfile);
  f("ICCColor", color);
  f("ICCProfileInfo", requirement.profile);

  // Reading does not ask storeProfile, which is set from the version only further down.
  if (f.IsReading() || (f.IsWriting() && storeProfile)) {
    GOColorSpaceRef space = color.GetColorSpace();
    GOVSettingsCarrier(f, visitorID).Space(0, space);
    if (f.IsReading()) color = space ? GOColor(space) : GOColor();
  }
  if (f.IsWriting()) requirement.profile.WriteSettings(f.GetTarget(), kProfileInfoTag);
  if (!f.IsReading()) return;
  // Version 5 gives true and version 6 false. The colour must have been read by now, since
  // SetFromColor takes the values to compare from it.
  storeProfile = f.GetVersion() < kFirstVersionWithInfo;
  if (storeProfile) {
    requirement.profile.SetFromColor(color);
  } else {
    requirement.profile.ReadSettings(f.GetSource(), kProfileInfoTag);
  }
}

void GOVOutputIntentFields(GOVFields& f, GOPDFXSupport::StandardCode& standard,
                           GOPDFXSupport::OutputCondition& condition) {
  constexpr std::int32_t kStandardTag = 7, kConditionTag = 8;
  f("ICCRegistration", condition.index);
  f("RegShowedName", condition.shownName);
  // Version 1 has no entry for the standard, so PDF/X-1a stands. Versions 2 and 3 hold a bool
  // under tag 7, and from version 4 on the same tag holds the code of the standard, so the version
  // must be known before the tag is read.
  if (f.IsReading() && f.GetVersion() < 4) {
    bool isPDFX1a = true;
    if (f.GetVersion() > 1) f.GetSource().GetBool(kStandardTag, isPDFX1a);
    standard = isPDFX1a ? GOPDFXSupport::kPDFX1a2001 : GOPDFXSupport::kPDFX32002;
  } else {
    f("PDFXVersion", kStandardTag, standard);
  }
  if (f.IsWriting()) condition.WriteSettings(f.GetTarget(), kConditionTag);
  if (!f.IsReading()) return;
  // Versions 1 and 2 hold only the index of the condition, under a tag of its own.
  if (f.GetVersion() < 3) {
    f(GOVOutputIntentSettings::kOldIndexTag, condition.index);
  } else {
    condition.ReadSettings(f.GetSource(), kConditionTag);
  }
}

bool GOVCheckOutputIntentRequirement(GOPDFXSupport::StandardCode standard,
                                     const GOPDFXSupport::OutputIntentRequirement& requirement, GString& message) {
  if (GOPDFXSupport::IsOutputIntentRequirementValid(standard, requirement)) return true;
  // "%1" is put in for itself, so that the place for the line number stays open while "%2" gets
  // the standard.
  message = kIncompatibleProfile.Format(GString("%1"), GOPDFXSupport::GetStandardName(standard));
  return false;
}

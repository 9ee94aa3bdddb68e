#pragma once

#include <cstdint>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

// What the check and the selector of output intents are set to.
struct GOVOutputIntentSettings {
  static constexpr std::int32_t kNewestVersion = 7;
  static constexpr std::int32_t kOldIndexTag = 4;

  // `profile` is the ICCBased space of the required profile, or empty.
  GOVOutputIntentSettings(GOPDFXSupport::StandardCode standard, bool checkCondition, bool checkProfile,
                          const GOPDFXSupport::OutputCondition& condition, const GOColorSpaceRef& profile);
  void Fields(GOVFields& f, std::int32_t visitorID);
  // Versions up to 5 hold the profile itself, later ones only what is compared of it.
  bool NeedsVersionWithProfile() const { return storeProfile && standard < GOPDFXSupport::kPDFA1; }

  GOPDFXSupport::StandardCode standard;
  GOPDFXSupport::OutputIntentRequirement requirement;
  bool storeProfile = false;
  GOColor color;  // in the space of the profile
};

// For the fix too. False, with a complaint that still has its "%1", when no document could meet both.
bool GOVCheckOutputIntentRequirement(GOPDFXSupport::StandardCode standard,
                                     const GOPDFXSupport::OutputIntentRequirement& requirement, GString& message);
// The standard and the condition, as they are stored from version 2 on.
void GOVOutputIntentFields(GOVFields& f, GOPDFXSupport::StandardCode& standard,
                           GOPDFXSupport::OutputCondition& condition);

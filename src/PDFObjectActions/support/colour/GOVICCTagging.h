#pragma once

#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "colour/GCICCProfile.h"

class GOVFields;

// How colours are to be tagged with ICC profiles: the settings of the selector and of the check.
struct GOVICCTagging {
  enum CheckType : std::int32_t { kTagged = 0, kTaggedWithProfile = 1, kNotTagged = 2 };

  GOVICCTagging() = default;
  // The profile counts only with kTaggedWithProfile.
  GOVICCTagging(CheckType checkType, GOVSideMode mode, const GCICCProfileRef& profile);

  bool CheckSettings(GString& message) const;
  // The mode is stored from the version `sidesSince` on.
  void Fields(GOVFields& f, std::int32_t visitorID, std::int32_t sidesSince);

  CheckType type = kTagged;
  GOVSideMode sides = kGOVFillsAndStrokes;
  std::int32_t family = kGCGray;  // of the profile; 0 for none that is known
  GOICCSpaceRef space;
  GString description;
};

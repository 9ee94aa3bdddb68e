#pragma once

#include "MutatorLayer/itemcore/GpetList.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "colour/GCICCProfile.h"

// What the output intent for PDF/X must be, and what a fix gives it; for items and old profiles.
struct GpetOutputIntentRule {
  // Whether a check looks at it, and whether it must be this one; else there must be none.
  struct Part {
    bool isChecked, mustBeThis;
    bool IsExpected() const { return isChecked && mustBeThis; }
    bool IsGiven(bool isSet) const { return isSet && (!isChecked || mustBeThis); }
  };

  GOPDFXSupport::StandardCode standard;
  Part condition, profile;
  GOPDFXSupport::OutputCondition expectedCondition;
  GCICCProfileRef expectedProfile;

  // The check and the fix are for the same documents.
  void AppendCheck(GpetList& list) const;
  // `newCondition` is for a rule that does not check the condition. Nothing when a profile is to be set and there is
  // none: that would take the document's own away.
  void AppendFix(GpetList& list, bool setCondition, bool setProfile, const GOPDFXSupport::OutputCondition& newCondition,
                 const GString& profileAddress) const;

 private:
  GOPDFXSupport::OutputCondition GetWantedCondition() const;
  GOColorSpaceRef GetWantedProfile() const;
  void AppendSelector(GpetList& list) const;
};

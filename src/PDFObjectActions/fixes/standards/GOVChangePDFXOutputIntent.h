#pragma once

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "colour/GCICCProfile.h"

class GOOutputIntent;

// Gives a document one output intent for a standard, with a printing condition, a profile, or both. What is not asked
// for stays as the intent has it; no condition, or no profile, takes that away.
class GOVChangePDFXOutputIntent final : public GOVClass<GOVChangePDFXOutputIntent, GOVDefaultChange> {
 public:
  // `profile` is an ICCBased space, or empty. PDF/X-4p refers to it by the addresses.
  explicit GOVChangePDFXOutputIntent(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFX1a2001,
                                     bool setCondition = false, bool setProfile = false,
                                     const GOPDFXSupport::OutputCondition& condition = {{}, {}, {}},
                                     const GOColorSpaceRef& profile = {}, const GTable<GString>& profileURLs = {},
                                     bool profileOnlyIfMissing = false);
  // For items: a profile goes with the condition that it was for, and an intent that would lack what its standard asks
  // for stays as it is.
  void SetPaired() { paired_ = true; }
  // For conversions: where an intent for another standard has a profile for the same kind of colours, the document is
  // meant for that one, and takes it here, too. Of an intent for this standard the profile stays when only its texts
  // are refused, and a registered condition when only its profile is.
  void SetFollowsOthers() { followsOthers_ = true; }
  bool CheckSettings(GString& message) const override;
  bool GetExtraFlag() const override { return true; }
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  // What the intent is to say.
  struct Plan {
    GString identifier, registryName, information;
    GCICCProfileRef profile;
    bool keepsProfile = false;    // it is the one that the intent has
    bool keepsCondition = false;  // for that one is not for the wanted condition
    bool losesProfile = false;    // for that one is for another registered condition
    bool mayMislead = false;      // for that one may be for another condition
    bool dropsProfile = false;    // which is all that is wrong
    GString description;          // of the profile
  };

  void Fields(GOVFields& f) override;
  void URLFields(GOVFields& f);
  void CreateMessages() override;
  GCICCProfileRef GetOwnProfile() const;
  const GText& GetChangedMessage() const;
  GOOutputIntent& FindOutputIntent(GODocument& document) const;
  bool KeepsReference(const GOOutputIntent* intent) const;
  bool IsComplete(const Plan& plan, bool keepsReference) const;
  const GOOutputIntent* FindToFollow(GODocument& document) const;
  Plan MakePlan(const GOOutputIntent* intent, bool follows) const;
  void WriteTexts(GOOutputIntent& intent, const Plan& plan) const;
  void WriteProfile(GODocument& document, GOOutputIntent& intent, const Plan& plan) const;
  void SetDestOutputProfileRef(GOOutputIntent& intent, const Plan& plan) const;

  GOPDFXSupport::StandardCode standard_;
  bool setCondition_, setProfile_;
  GOPDFXSupport::OutputCondition condition_;
  GOColorSpaceRef profileSpace_;
  GTable<GString> profileURLs_;
  bool profileOnlyIfMissing_;
  bool paired_ = false, followsOthers_ = false;  // not stored
  bool ignoreStandard_ = false;                  // the intent is one for PDF/X, and the settings are not judged
  GString outputConditionText_, infoText_;       // go before what the fix would write there
};

/*
 * Sets the output intent of a PDF/A document from an ICC profile, an output condition, or both.
 * The defaults derive the condition from the default CMYK profile, so the two agree until someone
 * edits one of them. CreateFixes checks that there is something to set and passes the rest,
 * including the wish to keep an existing profile, to GpetAppendOutputIntentFix.
 */
#include "MutatorLayer/itemcore/GpetOutputCondition.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "MutatorLayer/standards/GpetOutputIntentFix.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

// Gives a document for PDF/A an output intent with a profile.
class GpetFixPDFAOutputIntent final : public GpetFixItem<kGpetFixPDFAOutputIntent> {
 public:
  GpetFixPDFAOutputIntent() : GpetItem({.name = kGpetOutputIntentName}) {}

 private:
  GpetBool setsCondition_{this, 30002, "SetCondition", true};
  GpetBool keepsProfile_{this, 30060, "OnlyIfMissing", false};
  GpetICC profile_{this, 30003, "Profile"};
  GpetOutputCondition condition_{{this, 30005, "Condition"}, {this, 30006, "Registry"}, {this, 30007, "ColorSpace"}};

  void SetDefaultParameters() override {
    // The base goes first, so that the profile and condition set below are the values that last.
    GpetItem::SetDefaultParameters();
    const GCICCProfileRef profile = GpetGetDefaultProfile(kGCCMYK);
    profile_.Set(profile);
    condition_.Set(GpetGetConditionOf(profile));
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // With both switches off no step is added, whatever the profile.
    if (!setsCondition_ && !keepsProfile_) return;
    const GCICCProfileRef icc = *profile_;
    // Without an ICC profile the colour space stays empty. The step is then still added if
    // setsCondition_ is on, with the condition alone.
    const GOColorSpaceRef profile = icc ? GOCreateICCBasedColorSpace(icc) : GOColorSpaceRef();
    if (!profile && !setsCondition_) return;
    GpetAppendOutputIntentFix(list, GOPDFAStandardCode(GetVariant()),
                              setsCondition_ ? condition_.Get() : GOPDFXSupport::OutputCondition({}, {}, {}), profile,
                              keepsProfile_);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // Keys 40204 and 40218 stand in both lists: they mark the fix as present and also fill a
    // switch each.
    return ImportOldFix(old, {40204, 40206, 40218},
                        {{&setsCondition_, 40204},
                         {&keepsProfile_, 40218},
                         {&condition_.identifier, 40207},
                         {&condition_.registry, 40208},
                         {&condition_.colorSpace, 40209},
                         {&profile_, 40205}});
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetRepairText;
    lines.Fix(kHeading, kSetOutputProfile, profile_.GetProfileName());
    lines.FixIf(keepsProfile_, kOnlyIfMissing);
    if (setsCondition_) lines.Fix(kSetOutputCondition, *condition_.identifier);
  }

  static inline const GText kHeading{205170, "Set the output intent for PDF/A"};
  static inline const GText kOnlyIfMissing{202970, "where there is none"};
};

const GpetRegistration<GpetFixPDFAOutputIntent> kRegisterFixPDFAOutputIntent;

}  // namespace

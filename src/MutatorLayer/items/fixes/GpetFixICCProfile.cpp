/*
 * Sets an output intent from a printing condition, an ICC profile, or both, as two switches
 * decide. The defaults depend on the PDF/X variant, and both parts come from the same usual CMYK
 * profile, so they name the same condition. If the settings leave nothing to write, no fix is
 * added.
 */
#include "MutatorLayer/itemcore/GpetOutputCondition.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "MutatorLayer/standards/GpetOutputIntentFix.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

// Gives a document for PDF/X an output intent with a printing condition, a profile, or both.
class GpetFixICCProfile final : public GpetFixItem<kGpetFixICCProfile> {
 public:
  GpetFixICCProfile() : GpetItem({.name = kGpetOutputIntentName}) {}

 private:
  GpetBool setsCondition_{this, 30002, "SetCondition", true};
  GpetBool setsProfile_{this, 30004, "SetProfile", false};
  GpetICC profile_{this, 30003, "Profile"};
  GpetOutputCondition condition_{{this, 30005, "Condition"}, {this, 30006, "Registry"}, {this, 30007, "ColorSpace"}};

  void SetDefaultParameters() override {
    GpetItem::SetDefaultParameters();
    // PDF/X-3 needs one, too, as soon as a colour has a profile, or a default space.
    const bool needsProfile = Is(GpetPDFXVariant::k4) || Is(GpetPDFXVariant::k3_2002) || Is(GpetPDFXVariant::k3_2003);
    // The usual profile is kept apart from the one to embed: the condition is derived from it even
    // where no profile is needed.
    const GCICCProfileRef usual = GpetGetDefaultProfile(kGCCMYK), profile = needsProfile ? usual : nullptr;
    profile_.Set(profile);
    // Goes by the profile and not by the variant, so the switch stays off if no default profile
    // was found.
    setsProfile_.Set(profile.Get() != nullptr);
    condition_.Set(GpetGetConditionOf(usual));  // RGB becomes CMYK for that press, whatever the variant
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // The variant k4p gets no fix from this item, whatever the switches say.
    if ((!setsCondition_ && !setsProfile_) || Is(GpetPDFXVariant::k4p)) return;
    const GCICCProfileRef icc = setsProfile_ ? *profile_ : nullptr;
    const GOColorSpaceRef profile = icc ? GOCreateICCBasedColorSpace(icc) : GOColorSpaceRef();
    // Catches a profile that is switched on but not there. With the condition off as well, nothing
    // would be left to set; with it on, the condition is still written.
    if (!profile && !setsCondition_) return;
    // A condition that is switched off is passed as three empty texts, so the values kept in
    // condition_ don't reach the document.
    GpetAppendOutputIntentFix(list, static_cast<GOPDFXSupport::StandardCode>(GetVariant()),
                              setsCondition_ ? condition_.Get() : GOPDFXSupport::OutputCondition({}, {}, {}), profile);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // Keys 37201 and 37203 are the two switches and appear in both lists, since either is enough
    // for the fix to be in use.
    return ImportOldFix(old, {37201, 37203},
                        {{&setsCondition_, 37201},
                         {&setsProfile_, 37203},
                         {&condition_.identifier, 37204},
                         {&condition_.registry, 37205},
                         {&condition_.colorSpace, 37206},
                         {&profile_, 37202}});
  }

  void Describe(GpetItemDescription& lines) const override {
    // The name of the profile is put in for %1 before the line joins the heading.
    if (setsProfile_) lines.Fix(kHeading, GLngMessage(kEmbed).AddArgString(profile_.GetProfileName()));
    if (setsCondition_) lines.Fix(GpetRepairText::kSetOutputCondition, *condition_.identifier);
  }

  static inline const GText kHeading{204284, "Set the output intent"};
  static inline const GText kEmbed{202941, "Embed the ICC profile %1"};
};

const GpetRegistration<GpetFixICCProfile> kRegisterFixICCProfile;

}  // namespace

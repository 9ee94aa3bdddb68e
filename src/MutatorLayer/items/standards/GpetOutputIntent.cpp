/*
 * Gathers the PDF/X version, two optional expectations, for the profile and for the printing
 * condition, and the values to set into a GpetOutputIntentRule, which appends the checks and
 * fixes. Either expectation may ask for a given value or for none at all. Describe works out by
 * itself what the rule is asked to do, so a change in the meaning of a switch has to be made in
 * both places.
 */
#include "MutatorLayer/itemcore/GpetOutputCondition.h"
#include "MutatorLayer/itemcore/GpetPDFXVersion.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "MutatorLayer/standards/GpetOutputIntentRule.h"

namespace {

// Reports documents whose output intent does not suit PDF/X, or is not that for a printing condition or with a profile;
// and can set it.
class GpetOutputIntent final : public GpetItem<7> {
 public:
  GpetOutputIntent()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .oldSection = 1029,
                  .oldItem = 31001,
                  .moreOldKeys = {kOldICCData}}) {}

 private:
  // What a check wants that is switched on: what stands here, or that there is nothing.
  enum Expected : std::int32_t { kThisOne, kNone };
  static constexpr char kExpectedWords[] = "this none";
  // The second key is derived from the first, so a new kOldICC moves both. The first goes to
  // profile_, the second to the constructor as a further old key.
  static constexpr std::int32_t kOldICC = 31201, kOldICCData = kOldICC + kOldICCDataOffset;

  GpetPDFXVersion version_{this, 30056, 39003};
  GpetBool checksProfile_{this, 30048, "CheckProfile", false, 31006};
  GpetChoice<Expected> expectedProfile_{this, 30049, "ExpectedProfile", kExpectedWords, kThisOne, 31007};
  GpetBool checksCondition_{this, 30050, "CheckCondition", false, 31008};
  GpetChoice<Expected> expectedCondition_{this, 30051, "ExpectedCondition", kExpectedWords, kThisOne, 31009};
  GpetOutputCondition condition_{{this, 30045, "Condition", GString(), 35004},
                                 {this, 30046, "Registry", GString(), 35005},
                                 {this, 30047, "ColorSpace", GString(), 35006}};
  // Kept apart from condition_, so that a condition can be set even when none is checked.
  GpetOutputCondition fixCondition_{{this, 30005, "FixCondition", GString(), 35007},
                                    {this, 30006, "FixRegistry", GString(), 35008},
                                    {this, 30007, "FixColorSpace", GString(), 35009}};
  GpetBool setsCondition_{this, 30002, "Fix", false, 31202};
  GpetBool setsProfile_{this, 30004, "SetProfile", false, 31200};
  GpetString profileURL_{this, 30057, "ProfileURL", GString(), 39201};
  GpetICC profile_{this, 30052, "Profile", kOldICC};

  // The base class goes first. In the other order its defaults, empty strings for these
  // parameters, could overwrite the two conditions.
  void SetDefaultParameters() override {
    GpetItem::SetDefaultParameters();
    condition_.Set(GpetGetConditionOf(nullptr));
    fixCondition_.Set(GpetGetConditionOf(nullptr));
  }

  // False also when the check is switched off, even though kThisOne is the default. Callers that
  // want to know whether nothing is expected must therefore test the switch too.
  bool ExpectsThisCondition() const { return checksCondition_ && expectedCondition_ == kThisOne; }
  bool ExpectsThisProfile() const { return checksProfile_ && expectedProfile_ == kThisOne; }
  // The single source for checks and fixes, so that both work from the same version and
  // expectations.
  GpetOutputIntentRule GetRule() const {
    return {version_.GetStandard(),
            {checksCondition_, expectedCondition_ == kThisOne},
            {checksProfile_, expectedProfile_ == kThisOne},
            condition_.Get(),
            *profile_};
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override { GetRule().AppendCheck(list); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Called even if both switches are off. They are passed on as arguments, and nothing is
    // decided here.
    GetRule().AppendFix(list, setsCondition_, setsProfile_, fixCondition_.Get(), profileURL_);
  }

  void Describe(GpetItemDescription& lines) const override {
    const auto checkOne = [&](bool expectsThis, const GString& text) {
      expectsThis ? lines.Check(kMustBe, text) : lines.Check(kMustBeThere);
    };
    lines.Check(kHeading, version_.GetWord(), kIsWrong);
    lines.CheckIf(checksProfile_, kOfProfile);
    if (checksProfile_) checkOne(ExpectsThisProfile(), profile_.GetProfileName());
    lines.CheckIf(checksCondition_, kOfCondition);
    if (checksCondition_) checkOne(ExpectsThisCondition(), condition_.identifier);

    // The switch is tested as well, because the negation alone would hold for a check that is off.
    // With the check off, setsProfile_ therefore means setting the profile, not removing it.
    const bool removesProfile = checksProfile_ && !ExpectsThisProfile();
    const bool removesCondition = checksCondition_ && !ExpectsThisCondition();
    lines.FixIf(setsProfile_ && removesProfile, kRemoveProfile);
    if (setsProfile_ && !removesProfile) {
      lines.Fix(GpetRepairText::kSetOutputProfile, profile_.GetProfileName());
      // The URL is shown for the 4p variant alone, and after the name of the profile.
      if (version_ == GpetPDFXVariant::k4p) lines.Fix(*profileURL_);
    }
    lines.FixIf(setsCondition_ && removesCondition, kRemoveCondition);
    if (setsCondition_ && !removesCondition) {
      // Names the condition that was checked, if there is one, and otherwise the one meant for the
      // fix. The branch is not reached when the check expects no condition, so condition_ is then
      // one that is really wanted.
      lines.Fix(GpetRepairText::kSetOutputCondition, *(checksCondition_ ? condition_ : fixCondition_).identifier);
    }
  }

  // Identifier and registry decide; the color space is not compared. If both items expect no
  // condition, the strings do not matter.
  bool ChecksSameCondition(const GpetOther& other) const {
    return expectedCondition_.IsSameIn(other) &&
           (expectedCondition_ != kThisOne || SameParameters(other, condition_.identifier, condition_.registry));
  }
  bool ChecksSameProfile(const GpetOther& other) const {
    return expectedProfile_.IsSameIn(other) && (expectedProfile_ != kThisOne || profile_.IsSameIn(other));
  }
  // Adds equal switches to the test of IsMatchedBy. What the item would set is not compared.
  bool Matches(const GpetOther& other) const override {
    return SameParameters(other, version_, checksCondition_, checksProfile_) && IsMatchedBy(other);
  }
  // The expected values are compared just for the checks that the other item has switched on. If
  // it does not check the profile, a different profile here is no obstacle.
  bool IsMatchedBy(const GpetOther& other) const override {
    return version_.IsSameIn(other) && CoversFlags(other, checksCondition_, checksProfile_) &&
           (!checksCondition_.Of(other) || ChecksSameCondition(other)) &&
           (!checksProfile_.Of(other) || ChecksSameProfile(other));
  }

  static inline const GText kName{204640, "Output intent for PDF/X"};
  static inline const GText kDescription{203881, "The output intent tells for which printing the document was made."};
  static inline const GText kHeading{202910, "Output intent for"};
  static inline const GText kIsWrong{202912, "is missing or wrong"};
  static inline const GText kOfProfile{202915, "Its ICC profile"};
  static inline const GText kOfCondition{202925, "Its printing condition"};
  static inline const GText kMustBe{202976, "must be"};
  static inline const GText kMustBeThere{202977, "must not be there"};
  static inline const GText kRemoveProfile{202942, "Remove the ICC profile"};
  static inline const GText kRemoveCondition{202945, "Remove the printing condition"};
};

const GpetRegistration<GpetOutputIntent> kRegisterOutputIntent;

}  // namespace

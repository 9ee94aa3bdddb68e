/*
 * Turns a rule about output intents into steps of a list: a check, or a fix, each behind the same
 * selector. The wanted condition and profile are worked out in one place, so a change there
 * reaches the selector and the check together. What the fix writes is worked out apart from that,
 * since it may set a part that the rule does not check.
 */
#include "MutatorLayer/standards/GpetOutputIntentRule.h"

#include "PDFObjectActions/checks/standards/GOVCheckPDFXOutputIntent.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFXOutputIntent.h"
#include "PDFObjectActions/selectors/standards/GOVSelectPDFXOutputIntent.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

GOColorSpaceRef MakeOutputSpace(const GCICCProfileRef& profile) {
  return profile ? GOCreateICCBasedColorSpace(profile) : GOColorSpaceRef();
}

}  // namespace

GOPDFXSupport::OutputCondition GpetOutputIntentRule::GetWantedCondition() const {
  // An output intent says "Custom" where it names none.
  const bool isNamed = expectedCondition.GetIdentifier() != GString(GOPDFXSupport::kCustomCondition);
  // An empty condition stands for unchecked, for none allowed and for Custom alike; the isChecked
  // flag passed along with it tells the first from the others.
  return condition.IsExpected() && isNamed ? expectedCondition : GOPDFXSupport::OutputCondition({}, {}, {});
}

GOColorSpaceRef GpetOutputIntentRule::GetWantedProfile() const {
  return profile.IsExpected() ? MakeOutputSpace(expectedProfile) : GOColorSpaceRef();
}

void GpetOutputIntentRule::AppendSelector(GpetList& list) const {
  list.Select<GOVSelectPDFXOutputIntent>(standard, condition.isChecked, profile.isChecked, GetWantedCondition(),
                                         GetWantedProfile());
}

void GpetOutputIntentRule::AppendCheck(GpetList& list) const {
  AppendSelector(list);
  list.Check<GOVCheckPDFXOutputIntent>(standard, condition.isChecked, profile.isChecked, GetWantedCondition(),
                                       GetWantedProfile());
}

void GpetOutputIntentRule::AppendFix(GpetList& list, bool setCondition, bool setProfile,
                                     const GOPDFXSupport::OutputCondition& newCondition,
                                     const GString& profileAddress) const {
  if (!setCondition && !setProfile) return;
  const bool givesCondition = condition.IsGiven(setCondition), givesProfile = profile.IsGiven(setProfile);
  GOPDFXSupport::OutputCondition given({}, {}, {});
  // Where the rule checks the condition and wants none, givesCondition is false and the fix is
  // told to set an empty one.
  if (givesCondition) given = condition.isChecked ? expectedCondition : newCondition;
  const GOColorSpaceRef space = givesProfile ? MakeOutputSpace(expectedProfile) : GOColorSpaceRef();
  if (givesProfile && !space) return;

  GTable<GString> addresses;
  if (standard == GOPDFXSupport::kPDFX4p && !profileAddress.IsEmpty()) addresses.Append(profileAddress);
  AppendSelector(list);
  // A new profile brings the condition along: with setCondition false and setProfile true the fix
  // still sets both, here with an empty condition.
  list.Fix<GOVChangePDFXOutputIntent>(standard, /*setCondition=*/setCondition || givesProfile, setProfile, given, space,
                                      addresses)
      .SetPaired();
}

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

void GpetOutputIntentRule::AppendCheck(GpetList& list) const {
  const GOPDFXSupport::OutputCondition wanted =
      condition.IsExpected() ? expectedCondition : GOPDFXSupport::OutputCondition({}, {}, {});
  const GOColorSpaceRef space = profile.IsExpected() ? MakeOutputSpace(expectedProfile) : GOColorSpaceRef();
  list.Select<GOVSelectPDFXOutputIntent>(standard, condition.isChecked, profile.isChecked, wanted, space);
  list.Check<GOVCheckPDFXOutputIntent>(standard, condition.isChecked, profile.isChecked, wanted, space);
}

void GpetOutputIntentRule::AppendFix(GpetList& list, bool setCondition, bool setProfile,
                                     const GOPDFXSupport::OutputCondition& newCondition,
                                     const GString& profileAddress) const {
  if (!setCondition && !setProfile) return;
  const bool givesCondition = condition.IsGiven(setCondition), givesProfile = profile.IsGiven(setProfile);
  GOPDFXSupport::OutputCondition given({}, {}, {});
  if (givesCondition) given = condition.isChecked ? expectedCondition : newCondition;
  const GOColorSpaceRef space = givesProfile ? MakeOutputSpace(expectedProfile) : GOColorSpaceRef();
  if (givesProfile && !space) return;

  GTable<GString> addresses;
  if (standard == GOPDFXSupport::kPDFX4p && !profileAddress.IsEmpty()) addresses.Append(profileAddress);
  list.Select<GOVSelectPDFXOutputIntent>(standard, condition.isChecked, profile.isChecked, given, space);
  list.Fix<GOVChangePDFXOutputIntent>(standard, /*setCondition=*/setCondition || givesProfile,
                                      /*setProfile=*/setProfile || givesCondition, given, space, addresses);
}

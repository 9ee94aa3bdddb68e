/*
 * Queues one selector and one fix behind it; the condition is set in either case, the profile
 * where a space was passed.
 */
#include "MutatorLayer/standards/GpetOutputIntentFix.h"

#include "PDFObjectActions/fixes/standards/GOVChangePDFXOutputIntent.h"
#include "PDFObjectActions/selectors/standards/GOVSelectPDFXOutputIntent.h"

void GpetAppendOutputIntentFix(GpetList& list, GOPDFXSupport::StandardCode standard,
                               const GOPDFXSupport::OutputCondition& condition, const GOColorSpaceRef& profile,
                               bool keepsProfile) {
  list.Select<GOVSelectPDFXOutputIntent>(standard);
  // An empty space turns setProfile off, for setting none would take the document's own away.
  auto& fix =
      list.Fix<GOVChangePDFXOutputIntent>(standard, /*setCondition=*/true, /*setProfile=*/profile.Get() != nullptr,
                                          condition, profile, GTable<GString>(), keepsProfile);
  if (!profile) fix.SetPaired();
  fix.SetFollowsOthers();
}

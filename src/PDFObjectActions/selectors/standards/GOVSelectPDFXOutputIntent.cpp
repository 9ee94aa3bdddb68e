#include "PDFObjectActions/selectors/standards/GOVSelectPDFXOutputIntent.h"

#include "pdf-core/settings/GSettingsStore.h"

GOVSelectPDFXOutputIntent::GOVSelectPDFXOutputIntent(GOPDFXSupport::StandardCode standard, bool checkCondition,
                                                     bool checkProfile, const GOPDFXSupport::OutputCondition& condition,
                                                     const GOColorSpaceRef& profile)
    : GOVClass({.id = 3175,
                .name = kName,
                .certify = GOVCertify::kMetadata,
                .barrier = GOVBarrier::kShares,
                .version = GOVOutputIntentSettings::kNewestVersion,
                .needs = GOVFacts::kOthers}),
      settings_(standard, checkCondition, checkProfile, condition, profile) {
  Ready();
}

void GOVSelectPDFXOutputIntent::Fields(GOVFields& f) {
  settings_.Fields(f, GetVisitorID());
  if (!f.IsWriting()) return;
  for (const std::int32_t tag : {1, 2}) f.GetTarget().SetString(tag, GString());  // older readers expect them
}

std::int32_t GOVSelectPDFXOutputIntent::WriteVersion(std::int32_t needed) const {
  if (!settings_.NeedsVersionWithProfile()) return needed;
  return GOPDFXSupport::IsPDFX4(settings_.standard) ? 5 : 4;
}

const GOVRegistration<GOVSelectPDFXOutputIntent> kRegisterSelectPDFXOutputIntent;

/*
 * Sets up the change of suffixes and words its description by the setting: taking the suffix off
 * has its own text, while the others show the new suffix.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeSpotSuffix.h"

GOVChangeSpotSuffix::GOVChangeSpotSuffix(GOVSpotSuffix suffix)
    : GOVClass({.id = 3184,
                .name = kName,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .version = 3}),
      suffix_(suffix) {
  Ready();
}

GString GOVChangeSpotSuffix::GetDescription() const {
  return suffix_ == kGOVNoSuffix ? kRemove.ToString() : kChangeTo.Format(GOVSpotNameText(GOVSpotSuffixText(suffix_)));
}

const GOVRegistration<GOVChangeSpotSuffix> kRegisterChangeSpotSuffix;

/*
 * Reports annotations by whether they print; the one bool decides on both the selector and the
 * text.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotPrintSetting.h"

#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"

GOVCheckAnnotPrintSetting::GOVCheckAnnotPrintSetting(bool printed)
    : GOVClass({.id = 3180,
                .name = kName,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}),
      printed_(printed) {
  Ready();
}

// The text depends on printed_, so it is set here with the selector and not in the constructor's
// list. A changed value thus changes both.
void GOVCheckAnnotPrintSetting::FieldsChanged() {
  SetSelector(std::make_unique<GOVSelectAnnotationByPrint>(printed_));
  SetFinding(printed_ ? kPrinted : kNotPrinted);
}

// An old entry has only the bool, from which its text is chosen again.
void GOVCheckAnnotPrintSetting::InterpretEntry(GOVOldEntry& entry) {
  entry.PutAtObject((entry.GetBool(kOldPrintedTag) ? kOldPrinted : kOldNotPrinted).ToString());
}

const GOVRegistration<GOVCheckAnnotPrintSetting> kRegisterCheckAnnotPrintSetting;

/*
 * Looks for a Ref key in the stream dictionary of a form as the form begins, and reports the form
 * on the key's presence alone, without reading what it refers to.
 */
#include "PDFObjectActions/checks/standards/GOVCheckReferenceXObjects.h"

#include "PDFObjectLayer/elements/GOForm.h"

GOVCheckReferenceXObjects::GOVCheckReferenceXObjects()
    : GOVClass({.id = 4389,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent,
                .kinds = GOVKinds::kAllContents | GOVKinds::kForm,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckReferenceXObjects::CheckBeginForm(GOForm& form) {
  if (form.GetStream().GetDict().Contains("Ref"_name)) Finding();
}

const GOVRegistration<GOVCheckReferenceXObjects> kRegisterCheckReferenceXObjects;

/*
 * Reports the form once for the document if viewers are to draw its fields, and then single
 * annotations whose appearance breaks the rule. The constructor names no finding, because the two
 * methods report different texts.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckAppearances.h"

#include "PDFObjectActions/support/annotations/GOVSoleAppearance.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckAppearances::GOVCheckAppearances(bool mustHaveOne)
    : GOVClass({.id = 4608,
                .name = kName,
                .certify = GOVCertify::kMetadata | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares,
                // Fixes that take fields off the pages change the form.
                .needs = GOVFacts::kOthers}),
      mustHaveOne_(mustHaveOne) {}

void GOVCheckAppearances::CheckDocument(GODocument& document) {
  // This is a setting of the whole form, so it is not tested for each widget.
  if (GOVWrittenField::AreDrawnByViewers(document.GetGADocRef())) Finding(kNeedAppearances);
}

void GOVCheckAppearances::CheckAnnotation(GOAnnotation& annotation) {
  // With mustHaveOne_ a missing appearance can fail too, not only a wrong one.
  if (!GOVHasSoleAppearance(annotation, mustHaveOne_)) Finding(kBadAppearance);
}

const GOVRegistration<GOVCheckAppearances> kRegisterCheckAppearances;

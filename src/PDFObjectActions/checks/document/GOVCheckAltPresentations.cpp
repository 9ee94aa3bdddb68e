/*
 * Reports a document whose catalog has an AlternatePresentations entry in its Names dictionary.
 */
#include "PDFObjectActions/checks/document/GOVCheckAltPresentations.h"

#include "PDFObjectLayer/document/GODocument.h"

GOVCheckAltPresentations::GOVCheckAltPresentations()
    : GOVClass({.id = 4392,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {
  SetMode(GrWarningLevel::kEnforce);
}

void GOVCheckAltPresentations::CheckDocument(GODocument& document) {
  const GAObject names = document.GetGADocRef().GetRoot().Get("Names"_name);
  // Only the entry's presence counts: an empty tree is reported too, while a null is taken as
  // absent.
  if (names.Is(kGADict) && !GADict::FromObject(names).Get("AlternatePresentations"_name).IsNull()) Finding();
}

const GOVRegistration<GOVCheckAltPresentations> kRegisterCheckAltPresentations;

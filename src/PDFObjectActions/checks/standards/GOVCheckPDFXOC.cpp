/*
 * Does no testing itself: it asks for no kinds of content and, when it is expanded into a list,
 * lets a GOVCheckOptionalContent with four fixed tests expand there.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFXOC.h"

#include "PDFObjectActions/checks/layers/GOVCheckOptionalContent.h"

GOVCheckPDFXOC::GOVCheckPDFXOC()
    : GOVClass({.id = 4399,
                .name = kName,
                .certify = GOVCertify::kOptionalContent,
                .kinds = GOVKinds::kNone,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckPDFXOC::ExpandInto(GOVisitorList& list) const {
  GOVCheckOptionalContent check(GOVCheckOptionalContent::kUnnamed | GOVCheckOptionalContent::kSameNames |
                                GOVCheckOptionalContent::kMissingFromOrder |
                                GOVCheckOptionalContent::kUsageApplication);
  // These settings have to be passed on before the expansion, so that the other check runs with
  // this one's mode and level and shares its failure flag.
  check.SetMode(GetMode());
  check.SetLevel(GetLevel());
  check.SetFailureMode(GetFailureMode());
  check.ShareFailureFlag(GetFailureFlag());
  check.ExpandInto(list);
}

const GOVRegistration<GOVCheckPDFXOC> kRegisterCheckPDFXOC;

#include "PDFObjectActions/fixes/document/GOVChangeRemoveJavascript.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVOldFixes.h"

GOVChangeRemoveJavascript::GOVChangeRemoveJavascript()
    : GOVClass({.id = 3204,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument}) {}  // pages and annotations come to every fix

bool GOVChangeRemoveJavascript::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(),
                            [](GOVOldEntry& entry) { GOVPutOldOutcome(entry, kReadout.ToString()); });
}

const GOVRegistration<GOVChangeRemoveJavascript> kRegisterChangeRemoveJavascript;

/*
 * Writes the entries by which a document claims a flavour of PDF/X, in its Info dictionary and,
 * for PDF/X-4 kinds, with its XMP made ready too. WriteKey first clears old keys, then sets the
 * ones for standard_. InterpretRecord serves old report entries instead, and rebuilds their text
 * from a stored tag.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFXVersionKey.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/standards/GOVersionKeys.h"

GOVChangePDFXVersionKey::GOVChangePDFXVersionKey(GOPDFXSupport::StandardCode standard)
    : GOVClass({.id = 3168,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument},
               kWithdrawn),
      standard_(standard) {
  Ready();
}

void GOVChangePDFXVersionKey::CreateMessages() {
  Constant("RequiredPDFXVersionKey", GOVStandardValue(standard_));
  // The withdrawal text has the same placeholder as the finding but is a message of its own, so it
  // needs the value as well.
  Message(kWithdrawn).Constant("RequiredPDFXVersionKey", GOVStandardValue(standard_));
}

bool GOVChangePDFXVersionKey::WriteKey(GODocument& document) {
  // Leaves before the first write, so a document with valid keys stays untouched.
  if (HasValidVersionKeys(document, standard_)) return false;
  if (GOPDFXSupport::IsPDFX4(standard_)) GOVXMPRules::GetForWriting(document);  // only there it counts
  GOVXMPRules::RemoveOldPDFXKeys(document);
  document.RemoveInfoEntry("GTS_PDFXVersion"_name);  // the same text may stand there in another encoding
  document.SetInfoEntry("GTS_PDFXVersion"_name, GetRequiredVersion(standard_));
  // Only kPDFX1a2001 has the conformance entry; for kPDFX4, say, one left from an earlier claim
  // goes.
  if (standard_ == GOPDFXSupport::kPDFX1a2001) {
    document.SetInfoEntry("GTS_PDFXConformance"_name, GString(GOPDFXSupport::kPDFX1aConformance));
  } else {
    document.RemoveInfoEntry("GTS_PDFXConformance"_name);
  }
  return true;
}

bool GOVChangePDFXVersionKey::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    entry.AsFixed().Put(kReadout.Format(entry.GetSystemText(kOldVersionTag)));
  });
}

const GOVRegistration<GOVChangePDFXVersionKey> kRegisterChangePDFXVersionKey;

#include "PDFObjectActions/fixes/standards/GOVChangePDFAVersionKey.h"

#include "PDFObjectActions/checks/document/GOVCheckAttachedFiles.h"
#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/standards/GOVersionKeys.h"

GOVChangePDFAVersionKey::GOVChangePDFAVersionKey(GOPDFXSupport::PDFALevel level)
    : GOVClass(
          {.id = 4749, .name = kName, .finding = kFinding, .certify = GOVCertify::kXMP, .kinds = GOVKinds::kDocument},
          kWithdrawn),
      level_(level) {
  Ready();
}

void GOVChangePDFAVersionKey::CreateMessages() {
  Constant("RequiredPDFAVersionKey", GOVStandardValue(level_));
  Message(kWithdrawn).Constant("RequiredPDFAVersionKey", GOVStandardValue(level_));
}

bool GOVChangePDFAVersionKey::WriteKey(GODocument& document) {
  const GString part = GetRequiredVersion(GOPDFAStandardCode(level_)), conformance = GetPDFAConformance(level_);
  if (document.GetXMPInfoEntry("PDFAVersion"_name) == part &&
      document.GetXMPInfoEntry("PDFAConformance"_name) == conformance)
    return false;
  // An invoice with its data can't become PDF/A-2, and is refused without a key.
  if (HasHolder() && GOPDFAStandardCode(level_) == GOPDFXSupport::kPDFA2 && GOVCheckAttachedFiles::NeedsPDFA3(document))
    return false;
  // The year of a newer part says nothing about these.
  if (GOXMPMetadata& xmp = GOVXMPRules::GetForWriting(document); xmp.DoesPropertyExist(GOXMPSchema::kPDFA, "rev")) {
    xmp.DeleteProperty(GOXMPSchema::kPDFA, "rev");
  }
  document.SetXMPInfoEntry("PDFAVersion"_name, part);
  document.SetXMPInfoEntry("PDFAConformance"_name, conformance);
  document.WriteXMPMetadata();
  return true;
}

const GOVRegistration<GOVChangePDFAVersionKey> kRegisterChangePDFAVersionKey;

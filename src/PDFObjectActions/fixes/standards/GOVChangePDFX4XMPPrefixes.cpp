/*
 * Brings XMP and the Info dictionary into line, then parses the XMP again with the standard
 * prefixes and writes it. Documents without XMP stay unchanged.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFX4XMPPrefixes.h"

#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVChangePDFX4XMPPrefixes::GOVChangePDFX4XMPPrefixes()
    : GOVClass(
          {.id = 4412, .name = kName, .finding = kFinding, .certify = GOVCertify::kXMP, .kinds = GOVKinds::kDocument}) {
}

GOVEdit::Result GOVChangePDFX4XMPPrefixes::ChangeDocument(GODocument& document) {
  if (!document.GetXMPMetadata(false)) return kUnchanged;
  // Else the date of this change would make XMP the newer side.
  document.SynchronizeMetadata(true);
  GOVXMPRules::GetForWriting(document).ReparseWithNamespaces(GOVXMPRules::GetStandardPrefixes());
  document.WriteXMPMetadata();
  // Reported for each document with XMP, since the old prefixes are not compared.
  return Changed();
}

const GOVRegistration<GOVChangePDFX4XMPPrefixes> kRegisterChangePDFX4XMPPrefixes;

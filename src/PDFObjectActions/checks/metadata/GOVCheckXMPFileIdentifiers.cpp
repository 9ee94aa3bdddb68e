/*
 * Reports each file identifier that a document's XMP metadata lack, as found by GOVXMPRules, in a
 * finding of its own.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckXMPFileIdentifiers.h"

#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"
#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckXMPFileIdentifiers::GOVCheckXMPFileIdentifiers()
    : GOVClass({.id = 4386,
                .name = kName,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckXMPFileIdentifiers::CheckDocument(GODocument& document) {
  const GOXMPMetadata* xmp = document.GetXMPSnapshot();
  // Without XMP metadata one finding says so, in place of one for each identifier. The return also
  // keeps the null pointer from being dereferenced below.
  if (!xmp) {
    SeparateFinding(GOVMetadataTexts::kNoXMP);
    return;
  }
  for (const char* name : GOVXMPRules::FindMissingFileIdentifiers(*xmp)) {
    SeparateFinding(GOVMetadataTexts::kMissingFromXMP).Value("InfoType", GBuffer(name));
  }
}

const GOVRegistration<GOVCheckXMPFileIdentifiers> kRegisterCheckXMPFileIdentifiers;

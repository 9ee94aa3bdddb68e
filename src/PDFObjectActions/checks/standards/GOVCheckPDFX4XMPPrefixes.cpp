/*
 * Gets the wrong prefixes from GOVXMPRules and files a separate finding for each, so two misnamed
 * namespaces give two findings and an empty result gives none.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFX4XMPPrefixes.h"

#include "PDFObjectActions/support/metadata/GOVXMPRules.h"

GOVCheckPDFX4XMPPrefixes::GOVCheckPDFX4XMPPrefixes()
    : GOVClass({.id = 4411,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckPDFX4XMPPrefixes::CheckDocument(GODocument& document) {
  for (const auto& [uri, used, required] : GOVXMPRules::FindWrongPrefixes(document)) {
    // The three names must match the placeholders in kFinding.
    SeparateFinding()
        .Value("NamespaceURI", uri)
        .Value("UsedNamespacePrefix", used)
        .Value("RequiredNamespacePrefix", required);
  }
}

const GOVRegistration<GOVCheckPDFX4XMPPrefixes> kRegisterCheckPDFX4XMPPrefixes;

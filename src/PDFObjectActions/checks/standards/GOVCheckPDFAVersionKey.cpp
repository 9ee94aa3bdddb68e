/*
 * Asks once, when the run ends, whether the document identifies itself as the configured PDF/A
 * level, and files a single finding if it does not.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFAVersionKey.h"

#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "PDFObjectToolsLayer/standards/GOVersionKeys.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

GOVCheckPDFAVersionKey::GOVCheckPDFAVersionKey(GOPDFXSupport::PDFALevel level)
    : GOVClass({.id = 4750,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}),
      level_(level) {
  Ready();
}

void GOVCheckPDFAVersionKey::CheckEndVisitDocument(GODocument& document) {
  if (!HasPDFAIdentification(document, level_)) Finding();
}

// The key must match the placeholder in kFinding. The wanted level fills it, not the one that the
// document claims.
void GOVCheckPDFAVersionKey::CreateMessages() { Constant("PDFATargetVersion", GOVStandardValue(level_)); }

const GOVRegistration<GOVCheckPDFAVersionKey> kRegisterCheckPDFAVersionKey;

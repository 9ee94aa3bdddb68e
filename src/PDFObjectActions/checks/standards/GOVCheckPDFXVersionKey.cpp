/*
 * Compares the version keys of a document with one standard after the rest of the run, when
 * changes made on the way are in place. CheckVersionKeys returns its problems as bits, and each
 * bit tested here leads to its own finding.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFXVersionKey.h"

#include "PDFObjectActions/support/standards/GOVStandardValue.h"
#include "PDFObjectToolsLayer/standards/GOVersionKeys.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

GOVCheckPDFXVersionKey::GOVCheckPDFXVersionKey(GOPDFXSupport::StandardCode standard)
    : GOVClass({.id = 3167,
                .name = kName,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}),
      standard_(standard) {
  Ready();
}

void GOVCheckPDFXVersionKey::CreateMessages() {
  // kWrongEncoding is left out because its text has no place for the target version.
  for (const GText& text : {kNoVersion, kOtherVersion, kOtherConformance, kConformanceKey}) {
    Message(text).Constant("PDFXTargetVersion", GOVStandardValue(standard_));
  }
  // kPDFA2 gives the three letters and kPDFA1 the text of kAOrB; any other standard gets the
  // PDF/X-1a conformance.
  const GString conformance(standard_ == GOPDFXSupport::kPDFA2 ? "A, B, U" : GOPDFXSupport::kPDFX1aConformance);
  Message(kOtherConformance)
      .Constant("PDFXTargetConformance", standard_ == GOPDFXSupport::kPDFA1 ? GOVValue(kAOrB) : GOVValue(conformance));
}

void GOVCheckPDFXVersionKey::CheckEndVisitDocument(GODocument& document) {
  const std::uint32_t problems = CheckVersionKeys(document, standard_);
  if (problems & GOPDFXSupport::kWrongVersion) {
    // The stated version only selects the text: an empty one gets kNoVersion, which doesn't quote
    // it.
    const GString stated = GetStatedVersion(document, standard_);
    Finding(stated.IsEmpty() ? kNoVersion : kOtherVersion).Value("PDFXVersion", stated);
  }
  if (problems & GOPDFXSupport::kWrongConformance) Finding(kOtherConformance);
  if (problems & GOPDFXSupport::kConformanceNotAllowed) Finding(kConformanceKey);
  if (problems & GOPDFXSupport::kWrongVersionInInfo) Finding(kWrongEncoding);
}

const GOVRegistration<GOVCheckPDFXVersionKey> kRegisterCheckPDFXVersionKey;

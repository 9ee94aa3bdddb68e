/*
 * Checks how the streams of a document are stored. The compression check leaves the search to a
 * selector built with its one setting, while the check for external streams takes a ready list
 * from GOVDocumentFacts and reports its length.
 */
#include "PDFObjectActions/checks/document/GOVCheckModernCompression.h"

#include "PDFObjectActions/selectors/document/GOVSelectModernCompression.h"
#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVCheckModernCompression::GOVCheckModernCompression(bool ignoreUncompressed)
    : GOVClass({.id = 1166,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      ignoreUncompressed_(ignoreUncompressed) {
  // The flag goes to the selector, which does the work, and is also kept as a member because
  // CreateMessages passes it on as a constant.
  SetSelector(std::make_unique<GOVSelectModernCompression>(ignoreUncompressed));
}

GOVCheckExternalStreams::GOVCheckExternalStreams()
    : GOVClass({.id = 4319,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kOthers}) {}

void GOVCheckExternalStreams::CheckDocument(GODocument& document) {
  const std::int32_t count = GOVDocumentFacts::Of(document.GetGADocRef())->externalStreams.GetCount();
  // The key has to be spelled exactly like the placeholder in kFinding, or the number won't reach
  // the message.
  if (count > 0) Finding().Value("Occurences", count);
}

const GOVRegistration<GOVCheckModernCompression> kRegisterCheckModernCompression;
const GOVRegistration<GOVCheckExternalStreams> kRegisterCheckExternalStreams;

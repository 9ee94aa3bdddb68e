/*
 * Wires up a check that has no page logic of its own: the constructor gives its ID, texts and
 * kinds and installs GOVSelectContentCompression, whose selection decides which pages are
 * reported. The registration object at the end enters it in the registry.
 */
#include "PDFObjectActions/checks/pages/GOVCheckContentCompression.h"

#include "PDFObjectActions/selectors/pages/GOVSelectContentCompression.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckContentCompression::GOVCheckContentCompression()
    : GOVClass({.id = 2098,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares,
                // Streams are compressed when all pages are done.
                .needs = GOVFacts::kOthers}) {
  SetSelector(std::make_unique<GOVSelectContentCompression>());
}

const GOVRegistration<GOVCheckContentCompression> kRegisterCheckContentCompression;

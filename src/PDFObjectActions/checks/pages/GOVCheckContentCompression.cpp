#include "PDFObjectActions/checks/pages/GOVCheckContentCompression.h"

#include "PDFObjectActions/selectors/pages/GOVSelectContentCompression.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckContentCompression::GOVCheckContentCompression()
    : GOVClass({.id = 2098,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentEncoding,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectContentCompression>());
}

const GOVRegistration<GOVCheckContentCompression> kRegisterCheckContentCompression;

/*
 * Describes the check to the framework and leaves the choice of objects to a selector of blend
 * modes, which looks for one that is not listed.
 */
#include "PDFObjectActions/checks/transparency/GOVCheckBlendModes.h"

#include "PDFObjectActions/selectors/transparency/GOVSelectBlendModes.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckBlendModes::GOVCheckBlendModes()
    : GOVClass({.id = 4391,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectBlendModes>(GOVSelectBlendModes::kOneNotListed));
}

const GOVRegistration<GOVCheckBlendModes> kRegisterCheckBlendModes;

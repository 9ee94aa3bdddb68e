/*
 * Sets up and registers the check for halftone phases, leaving detection to its selector.
 */
#include "PDFObjectActions/checks/rendering/GOVCheckHalftonePhase.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

// The readout is part of the card, so no InterpretEntry is needed here. The selector has no
// settings and is handed over once.
GOVCheckHalftonePhase::GOVCheckHalftonePhase()
    : GOVClass({.id = 3162,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares},
               std::make_unique<GOVSelectHalftonePhase>()) {
  Ready();
}

const GOVRegistration<GOVCheckHalftonePhase> kRegisterCheckHalftonePhase;

/*
 * Sets up a GOVSelectExtGState for halftones that PDF/X does not allow and hands it to the base
 * class; the content of soft masks is left out of the kinds asked for.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFXHalftone.h"

GOVCheckPDFXHalftone::GOVCheckPDFXHalftone()
    : GOVClass({.id = 4313,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares},
               std::make_unique<GOVSelectExtGState>(GOVSelectExtGState::kNonPDFXHalftone)) {
  Ready();
}

const GOVRegistration<GOVCheckPDFXHalftone> kRegisterCheckPDFXHalftone;

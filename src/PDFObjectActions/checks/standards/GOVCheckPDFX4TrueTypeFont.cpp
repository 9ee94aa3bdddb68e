/*
 * Has no test of its own: a selector set up for PDF/X-4 decides which texts are reported, so a
 * change to the rule for encodings belongs in that selector and not here.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFX4TrueTypeFont.h"

#include "PDFObjectActions/selectors/standards/GOVSelectPDFX4TrueTypeFont.h"

GOVCheckPDFX4TrueTypeFont::GOVCheckPDFX4TrueTypeFont()
    : GOVClass({.id = 4379,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kFont,
                .kinds = GOVKinds::kAllContents | GOVKinds::kClippingObject,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectPDFX4TrueTypeFont>(GOPDFXSupport::kPDFX4));
}

const GOVRegistration<GOVCheckPDFX4TrueTypeFont> kRegisterCheckPDFX4TrueTypeFont;

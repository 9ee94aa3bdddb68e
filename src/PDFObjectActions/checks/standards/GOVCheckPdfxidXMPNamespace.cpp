/*
 * Walks the leaf properties of the PDF/X identification schema and accepts a single path there.
 * Any other leaf is reported with its path during the walk, while a missing version can be
 * reported only after it.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPdfxidXMPNamespace.h"

#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"

GOVCheckPdfxidXMPNamespace::GOVCheckPdfxidXMPNamespace()
    : GOVClass({.id = 4385,
                .name = kName,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckPdfxidXMPNamespace::CheckDocument(GODocument& document) {
  const GOXMPMetadata* xmp = document.GetXMPSnapshot();
  // Returning here keeps a document without metadata from being reported for a missing version as
  // well.
  if (!xmp) {
    SeparateFinding(GOVMetadataTexts::kNoXMP);
    return;
  }
  bool hasVersion = false;
  for (GOXMPPropertyIterator leaf(*xmp, GOXMPPropertyIterator::kLeaves, GOXMPSchema::kPDFX); leaf.Next();) {
    const std::string& path = leaf.GetCurrent().path;
    // Presence is enough; the value of the version isn't looked at.
    if (path == "pdfxid:GTS_PDFXVersion") {
      hasVersion = true;
    } else {
      SeparateFinding(kOtherProperty).Value("PropertyName", GBuffer::FromStdString(path));
    }
  }
  if (!hasVersion) SeparateFinding(kNoVersion);
}

const GOVRegistration<GOVCheckPdfxidXMPNamespace> kRegisterCheckPdfxidXMPNamespace;

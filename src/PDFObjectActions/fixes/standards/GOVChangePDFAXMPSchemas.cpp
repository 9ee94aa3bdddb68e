/*
 * Completes XMP schema descriptions in two passes. A visitor first goes through what the
 * document's root leads to, then the library completes the metadata that GODocument holds and
 * writes it back. The part of PDF/A that the document names decides which rules both passes use.
 */
#include "PDFObjectActions/fixes/standards/GOVChangePDFAXMPSchemas.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/standards/GOVKeptSignature.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

namespace {

bool NeedsStandardNames(GODocument& document, const GOXMPMetadata& xmp) {
  const GAObject stored = document.GetGADocRef().GetRoot().Get("Metadata"_name);
  GBuffer packet;
  // The parsed metadata is compared with the stored packet, so without a readable metadata stream
  // the answer is no.
  return GOXMPMetadata::IsMetadataStream(stored) && GOXMPMetadata::ReadPacket(GAStream::FromObject(stored), packet) &&
         GAVChangePDFAXMPSchemas::NeedsStandardNames(xmp, packet);
}

bool Conforms(const GADoc& doc, GOPDFAStandard standard) {
  GAVCheckPDFAXMPSchemas counter(standard);
  GAVTraverseDeep(counter, doc.GetRoot());
  return counter.GetCount() == 0;
}

}  // namespace

GOVChangePDFAXMPSchemas::GOVChangePDFAXMPSchemas()
    : GOVClass({.id = 4741,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

GOVEdit::Result GOVChangePDFAXMPSchemas::ChangeEndVisitDocument(GODocument& document) {
  GString part;
  const bool isPDFA = document.ReadXMPInfoEntry("PDFAVersion"_name, part) == GOXMPMetadata::kFound;
  if (onlyForPDFA_ && !isPDFA) return kUnchanged;
  // Only part "1" takes the rules of PDF/A-1. Any other part, and a document without a key, takes
  // those of PDF/A-2.
  const GOPDFAStandard standard = isPDFA && part == GString("1") ? GOPDFAStandard::kPDFA1 : GOPDFAStandard::kPDFA2;
  // Some descriptions are only for validators that ask for more than others.
  if (GOVKeepsSignature(document.GetGADocRef()) && Conforms(document.GetGADocRef(), standard)) return kUnchanged;
  GAVChangePDFAXMPSchemas completer(standard);
  const GProgressScope progress(0);
  GAVTraverseDeep(completer, document.GetGADocRef().GetRoot());
  const GOPDFASchemaLibrary library(standard);
  GOXMPMetadata* xmp = document.GetXMPMetadata(false);
  // Complete has to be asked first, since it changes xmp. When neither has work here, the result
  // depends on what the visitor changed.
  if (!xmp || (!library.Complete(*xmp) && !NeedsStandardNames(document, *xmp)))
    return Changed(completer.GetCount() > 0);
  document.WriteXMPMetadata();
  // What comes over from the Info dictionary may want a description too. Once that names an author, PDF/A allows XMP no
  // more than one.
  if (document.SynchronizeMetadata(/*keepAllAuthors=*/!isPDFA) && library.Complete(*xmp)) document.WriteXMPMetadata();
  return Changed();
}

const GOVRegistration<GOVChangePDFAXMPSchemas> kRegisterChangePDFAXMPSchemas;

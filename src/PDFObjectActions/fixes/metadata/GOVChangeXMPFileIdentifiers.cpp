/*
 * Writes a fresh document identifier, a version of "0" and a default rendition class into the XMP
 * packet, then brings the Info dictionary into step. It doesn't look at earlier values, so each
 * run gives another identifier and reports a change.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeXMPFileIdentifiers.h"

#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectActions/support/metadata/GOVXMPRules.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

GBuffer MakeDocumentURI() {
  GBuffer digits;
  GUUIDGenerator().GenerateText(digits);
  std::string text = digits.ToStdString();
  // Goes from back to front, so that a hyphen doesn't shift the places still to come: 32 digits
  // become groups of 8, 4, 4, 4 and 12.
  for (const std::size_t endOfGroup : {20, 16, 12, 8}) text.insert(endOfGroup, 1, '-');
  return GBuffer::FromStdString("uuid:" + text);
}

}  // namespace

GOVChangeXMPFileIdentifiers::GOVChangeXMPFileIdentifiers()
    : GOVClass(
          {.id = 4409, .name = kName, .finding = kFinding, .certify = GOVCertify::kXMP, .kinds = GOVKinds::kDocument}) {
}

GOVEdit::Result GOVChangeXMPFileIdentifiers::ChangeDocument(GODocument& document) {
  GOXMPMetadata& xmp = GOVXMPRules::GetForWriting(document);
  GOXMPMetadata::RegisterNamespace(GOXMPSchema::kMediaManagement, "xmpMM");
  xmp.SetPropertyBytes(GOXMPSchema::kMediaManagement, "DocumentID", MakeDocumentURI());
  xmp.SetPropertyBytes(GOXMPSchema::kMediaManagement, "VersionID", GBuffer("0"));
  xmp.SetPropertyBytes(GOXMPSchema::kMediaManagement, "RenditionClass", GBuffer("Default"));
  // The properties are only set in the packet so far; it is written before the two sides are
  // compared.
  document.WriteXMPMetadata();
  document.SynchronizeMetadata(true);
  return Changed();
}

const GOVRegistration<GOVChangeXMPFileIdentifiers> kRegisterChangeXMPFileIdentifiers;

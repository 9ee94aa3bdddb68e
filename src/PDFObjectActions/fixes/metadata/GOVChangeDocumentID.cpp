/*
 * Marks a document whose file identifier lacks one of its two halves, and leaves making the
 * identifier to the save.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentID.h"

#include "PDFObjectLayer/document/GODocument.h"

GOVChangeDocumentID::GOVChangeDocumentID()
    : GOVClass({.id = 4330,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangeDocumentID::ChangeDocument(GODocument& document) {
  GBuffer first, second;
  document.GetFileID(first, second);
  // A document that is already marked is not reported again.
  if ((!first.IsEmpty() && !second.IsEmpty()) || document.IsFileIDRepaired()) return kUnchanged;
  // The key of an encrypted file rests on the first half, even on an empty one.
  if (first.IsEmpty() && document.GetGADocRef().IsEncrypted()) return kUnchanged;
  document.SetFileIDRepaired(true);
  // Marks the document as changed, since nothing in its objects was altered here.
  document.GetGADocRef().SetModified(true);
  return Changed();
}

const GOVRegistration<GOVChangeDocumentID> kRegisterChangeDocumentID;

/*
 * Drops the "EmbeddedFiles" name tree of a document when it is empty, and lets the helper's answer
 * decide whether a change is reported.
 */
#include "PDFObjectActions/fixes/document/GOVChangeEmptyFileList.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GONameTree.h"

GOVChangeEmptyFileList::GOVChangeEmptyFileList()
    : GOVClass(
          {.name = kName, .finding = kFinding, .certify = GOVCertify::kLabelsAndTrees, .kinds = GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangeEmptyFileList::ChangeDocument(GODocument& document) {
  return Changed(GORemoveEmptyNameTree(document.GetGADocRef(), "EmbeddedFiles"_name));
}

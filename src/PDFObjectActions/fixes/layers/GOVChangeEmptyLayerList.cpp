/*
 * Removes the OCProperties entry from the document's root when it is there but holds no groups.
 * The change is made straight in the root dictionary, and a document without the entry, or with a
 * group left, stays unchanged.
 */
#include "PDFObjectActions/fixes/layers/GOVChangeEmptyLayerList.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"

GOVChangeEmptyLayerList::GOVChangeEmptyLayerList()
    : GOVClass(
          {.name = kName, .finding = kFinding, .certify = GOVCertify::kOptionalContent, .kinds = GOVKinds::kDocument}) {
}

GOVEdit::Result GOVChangeEmptyLayerList::ChangeDocument(GODocument& document) {
  GOOCProperties* const layers = document.GetOCProperties();
  // One that a fix before has emptied goes by itself.
  if (!layers || !layers->GetGroups().IsEmpty() || layers->HasBecomeEmpty()) return kUnchanged;
  document.GetGADocRef().GetRoot().Remove("OCProperties"_name);
  return Changed();
}

#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVRemoveAnnot::GOVRemoveAnnot()
    : GOVClass({.id = 2065,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .permissions = kGOMayAnnotate}) {}

GOVEdit::Result GOVRemoveAnnot::RemoveAnnotation(GOAnnotation& annotation) {
  AssignRemovedNumber();
  return Changed(RemoveFromPage(annotation));
}

// A window and its annotation name each other, so the one that stayed would keep the other in the file.
bool GOVRemoveAnnot::RemoveFromPage(GOAnnotation& annotation) {
  const GSharedObject<GOAnnotation> held(&annotation);
  GOPage* page = annotation.GetPage();
  if (!page || !page->RemoveAnnotation(annotation)) return false;
  const GADict& dict = annotation.GetDictionary();
  if (annotation.GetKind() == GOAnnotation::kPopup) {
    const GAObject parent = dict.Get("Parent"_name);
    if (parent.Is(kGADict) && GADict::FromObject(parent).Get("Popup"_name) == dict)
      GADict::FromObject(parent).Remove("Popup"_name);
  } else if (annotation.IsMarkup()) {
    const GAObject window = dict.Get("Popup"_name);
    for (GTableIterator<GSharedObject<GOAnnotation>> others(page->GetAnnotations()); others.Next();) {
      const GSharedObject<GOAnnotation> other = others.Get();
      const GADict& entries = other->GetDictionary();
      if ((entries == window || entries.Get("Parent"_name) == dict) && other->GetKind() == GOAnnotation::kPopup)
        page->RemoveAnnotation(*other);
    }
  }
  return true;
}

const GOVRegistration<GOVRemoveAnnot> kRegisterRemoveAnnot;

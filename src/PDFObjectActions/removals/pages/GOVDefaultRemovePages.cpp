/*
 * Removes one page per call and refuses when it is the last one left in the page tree. Before the
 * first removal in a document it shares the form field values, once, with areValuesShared_ as the
 * memory of that.
 */
#include "PDFObjectActions/removals/pages/GOVDefaultRemovePages.h"

#include <utility>

#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVDefaultRemovePages::GOVDefaultRemovePages()
    : GOVClass({.id = 2076,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentComposition | GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kPage,
                .permissions = kGOMayAssemble,
                .changes = GOVFacts::kPageCount}) {}

GOVEdit::Result GOVDefaultRemovePages::RemovePage(GOPage& page) {
  GODocument& document = page.GetDocument();
  // The document's own count still has the pages that later visitors have removed.
  if (GOPageTree::For(document.GetGADocRefConst())->GetCount() < 2) {
    Failure(kOnlyPage);
    return kUnchanged;
  }
  // exchange returns the old value, so only the first removal gets past it.
  if (!std::exchange(*areValuesShared_, true)) GOVShareFieldValues(document.GetGADocRef());
  // Keeps the page object alive through DeletePage, since the caller still has a reference to it.
  const GSharedObject<GOPage> held(&page);
  // Page numbers start at 1, the index for DeletePage at 0.
  document.DeletePage(GOVSelectPages::GetPageNumber(page) - 1);
  const auto noPage = GOContextGuard::GOContextGuardPage(nullptr);
  SeparateFinding();
  return kChanged;
}

const GOVRegistration<GOVDefaultRemovePages> kRegisterDefaultRemovePages;

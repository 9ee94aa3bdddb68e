/*
 * Removes form fields by narrowing the selection to widgets, collecting those of a page and taking
 * them off together when it ends. The end of the document then tries to remove the form itself,
 * either because fields were taken or because the caller wants forms without shown fields gone
 * too. The set lasts for a page, the flag for a document.
 */
#include "PDFObjectActions/removals/annotations/GOVRemoveFormFields.h"

#include <utility>

#include "PDFObjectActions/removals/annotations/GOVTakeOffPage.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVRemoveFormFields::GOVRemoveFormFields(bool alsoUnshown)
    : GOVClass({.id = 3163,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent | GOVCertify::kAnnotations | GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument | GOVKinds::kAnnotation,
                .permissions = kGOMayModify | kGOMayAnnotate}),
      alsoUnshown_(alsoUnshown) {}

void GOVRemoveFormFields::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).Narrow(GOVSelectAnnotation(GOAnnotation::kWidget)).AddClone(*this).Pop();
}

// The form went as a whole, however many fields it had.
bool GOVRemoveFormFields::InterpretRecord(GrReportDataV1& data) {
  // Whatever the count, 1 or 50, the entry gets the same fixed text. A count of 0 leaves it as it
  // is.
  GOVOldEntry entry(data);
  if (entry.GetCount() > 0) entry.AsFixed().Put(kReadout.ToString());
  return true;
}

GOVEdit::Result GOVRemoveFormFields::RemoveAnnotation(GOAnnotation& annotation) {
  // A dictionary met a second time on the page is passed over, so it is neither numbered nor
  // reported again.
  if (!taken_->insert(annotation.GetDictionary()).second) return kUnchanged;
  structure_->Forget(annotation.GetDictionary());
  AssignRemovedNumber();
  return Changed();
}

void GOVRemoveFormFields::EndPage(GOPage& page) {
  if (taken_->empty()) return;
  if (GOVRemoveFromPage(page, *taken_)) *tookFields_ = true;
  taken_.Reset();
}

void GOVRemoveFormFields::EndVisitDocument(GODocument& document) {
  // The exchange stands first so that the flag is cleared in either case. Nothing taken and
  // alsoUnshown_ false is the one combination that leaves the form alone.
  if (!std::exchange(*tookFields_, false) && !alsoUnshown_) return;
  if (GOVRemoveEmptyForm(document.GetGADocRef())) GOVChangeLogger::GetCurrent().LogChange(*this);
}

const GOVRegistration<GOVRemoveFormFields> kRegisterRemoveFormFields;

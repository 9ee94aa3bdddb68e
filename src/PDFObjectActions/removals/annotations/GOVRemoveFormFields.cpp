#include "PDFObjectActions/removals/annotations/GOVRemoveFormFields.h"

#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

// A field goes with the last of its widgets.
void TakeOutOfForm(GADict field) {
  GOInteractiveFormManager& form =
      *GOObjectFactory::GetInstance()->GetInteractiveFormManager<GOInteractiveFormManager>(field.GetDoc());
  for (bool isEmpty = true; isEmpty;) {
    const GAObject above = field.Get("Parent"_name);
    form.RemoveField(field);
    isEmpty = above.Is(kGADict) && !GADict::FromObject(above).Contains("Kids"_name);
    if (isEmpty) field = GADict::FromObject(above);
  }
}

}  // namespace

GOVRemoveFormFields::GOVRemoveFormFields()
    : GOVClass({.id = 3163,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kDocument | GOVKinds::kAnnotation,
                .permissions = kGOMayModify | kGOMayAnnotate}) {}

void GOVRemoveFormFields::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).Narrow(GOVSelectAnnotation(GOAnnotation::kWidget)).AddClone(*this).Pop();
}

// The form went as a whole, however many fields it had.
bool GOVRemoveFormFields::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  if (entry.GetCount() > 0) entry.AsFixed().Put(kReadout.ToString());
  return true;
}

GOVEdit::Result GOVRemoveFormFields::RemoveAnnotation(GOAnnotation& annotation) {
  const GSharedObject<GOAnnotation> held(&annotation);
  GOPage* const page = annotation.GetPage();
  if (!page || !page->RemoveAnnotation(annotation)) return kUnchanged;
  structure_->Forget(annotation.GetDictionary());
  TakeOutOfForm(annotation.GetDictionary());
  AssignRemovedNumber();
  return Changed();
}

void GOVRemoveFormFields::EndVisitDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  GOObjectFactory::GetInstance()->GetInteractiveFormManager<GOInteractiveFormManager>(doc)->PurgeUnusedFields();
  const GADict catalog = doc.GetRoot();
  if (!catalog.Contains("AcroForm"_name) || GOVAnyWidget(doc, [](const GADict&) { return true; })) return;
  catalog.Remove("AcroForm"_name);
  GOVChangeLogger::GetCurrent().LogChange(*this);
}

const GOVRegistration<GOVRemoveFormFields> kRegisterRemoveFormFields;

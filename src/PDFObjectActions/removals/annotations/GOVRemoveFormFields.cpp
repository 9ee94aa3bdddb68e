#include "PDFObjectActions/removals/annotations/GOVRemoveFormFields.h"

#include "PDFObjectActions/removals/annotations/GOVTakeOffPage.h"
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
void TakeOutOfForm(const GADoc& doc, std::unordered_set<GAObject> fields) {
  GOInteractiveFormManager& form =
      *GOObjectFactory::GetInstance()->GetInteractiveFormManager<GOInteractiveFormManager>(doc);
  for (std::unordered_set<GAObject> met = fields; !fields.empty();) {
    std::unordered_set<GAObject> parents;
    for (const GAObject& field : fields) {
      if (const GAObject above = GADict::FromObject(field).Get("Parent"_name); above.Is(kGADict)) parents.insert(above);
    }
    form.RemoveFields(fields);
    std::erase_if(parents, [&](const GAObject& above) {
      return GADict::FromObject(above).Contains("Kids"_name) || !met.insert(above).second;
    });
    fields = std::move(parents);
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
  if (!annotation.GetPage() || !taken_->insert(annotation.GetDictionary()).second) return kUnchanged;
  structure_->Forget(annotation.GetDictionary());
  AssignRemovedNumber();
  return Changed();
}

void GOVRemoveFormFields::EndPage(GOPage& page) {
  if (taken_->empty()) return;
  GOVTakeOffPage(page, *taken_);
  TakeOutOfForm(page.GetDocument().GetGADocRef(), *taken_);
  taken_.Reset();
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

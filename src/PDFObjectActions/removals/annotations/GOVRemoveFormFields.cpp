#include "PDFObjectActions/removals/annotations/GOVRemoveFormFields.h"

#include <unordered_set>
#include <vector>

#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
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

bool HasWidget(const GAObject& annotations) {
  if (!annotations.Is(kGAArray)) return false;
  GAArrayIterator each(GAArray::FromObject(annotations));
  for (GAObject annotation; each.Next(annotation);) {
    if (annotation.Is(kGADict) && GOAnnotation::GetKind(GADict::FromObject(annotation)) == GOAnnotation::kWidget)
      return true;
  }
  return false;
}

bool HasFormField(const GADict& catalog) {
  std::vector<GAObject> waiting{catalog.Get("Pages"_name)};
  std::unordered_set<GAObject> seen;
  while (!waiting.empty()) {
    const GAObject object = waiting.back();
    waiting.pop_back();
    if (!object.Is(kGADict) || !seen.insert(object).second) continue;
    const GADict node = GADict::FromObject(object);
    if (HasWidget(node.Get("Annots"_name))) return true;
    const GAObject kids = node.Get("Kids"_name);
    if (!kids.Is(kGAArray)) continue;
    GAArrayIterator each(GAArray::FromObject(kids));
    for (GAObject kid; each.Next(kid);) waiting.push_back(kid);
  }
  return false;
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
  TakeOutOfForm(annotation.GetDictionary());
  AssignRemovedNumber();
  return Changed();
}

void GOVRemoveFormFields::EndVisitDocument(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  GOObjectFactory::GetInstance()->GetInteractiveFormManager<GOInteractiveFormManager>(doc)->PurgeUnusedFields();
  const GADict catalog = doc.GetRoot();
  if (!catalog.Contains("AcroForm"_name) || HasFormField(catalog)) return;
  catalog.Remove("AcroForm"_name);
  GOVChangeLogger::GetCurrent().LogChange(*this);
}

const GOVRegistration<GOVRemoveFormFields> kRegisterRemoveFormFields;

#include "PDFObjectActions/removals/GOVDefaultRemove.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVDefaultRemove::GOVDefaultRemove(bool removeNonEmptyForms)
    : GOVClass({.id = 1021,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject |
                         GOVKinds::kAnnotation | GOVKinds::kSubPath}),
      removeNonEmptyForms_(removeNonEmptyForms) {}

void GOVDefaultRemove::BeforePage() {
  if (*annotationRemover_) (*annotationRemover_)->BeforePage();
}

void GOVDefaultRemove::EndRun() {
  if (*annotationRemover_) (*annotationRemover_)->EndRun();
}

// The object is out of its content by now, and lives until the walk ends.
void GOVDefaultRemove::LogRemoval(GOContentObject& object) {
  if (!HasRecord()) return;
  if (const auto* path = dynamic_cast<const GOPathBase*>(&object); path && path->GetSubPathCount() == 0) return;
  const auto context = GOContextGuard::GOContextGuardElement(object);
  AssignRemovedNumber();
  const bool isPostScript = object.GetTypeMask().Meets(GOVKinds::kPSXObject | GOVKinds::kInlinePS);
  Finding().Value("ObjectType", isPostScript ? kPostScript : kObject);
}

GOVEdit::Result GOVDefaultRemove::RemoveContentElement(GOContentObject& object) {
  GOContent* content = object.GetParent();
  if (!content) return kUnchanged;
  content->RequireWhole();
  if (object.IsKind(GOObjectKind::kForm) && !removeNonEmptyForms_) {
    const GOContent& inside = *static_cast<GOForm&>(object).ReadContent();
    if (inside.GetObjectCount() > 0 || !inside.IsComplete()) return kUnchanged;
  }
  if (!content->IsBeingWalked()) LogRemoval(object);  // nothing keeps it alive then
  const bool outlives = content->IsBeingWalked();
  content->DeleteObject(object);
  if (outlives) LogRemoval(object);
  return kChanged;
}

GOVEdit::Result GOVDefaultRemove::RemoveClippingObject(GOClippingObject& clip) {
  GetProcessingStrategy().ReplaceResource(GOClipRef(&clip), {}, false);
  if (GOContent* content = GOContextStack::GetCurrentContent()) content->SetModified();
  LogRemoval(clip);
  return kChanged;
}

GOVEdit::Result GOVDefaultRemove::RemoveSubPath(GOSubPath& path) {
  GOPathBase* owner = path.GetOwner();
  if (!owner || owner->IsSelected()) return kUnchanged;
  LogRemoval(path);  // only its owner knows where it lies, and taking it out can't fail
  owner->DeleteSubPath(path);
  return kChanged;
}

// The other remover files the finding and reports the change.
GOVEdit::Result GOVDefaultRemove::RemoveAnnotation(GOAnnotation& annotation) {
  std::unique_ptr<GOVRemoveAnnot>& remover = *annotationRemover_;
  if (!remover) {
    remover = std::make_unique<GOVRemoveAnnot>();
    remover->EnableLogging(GetMode() != GrWarningLevel::kIgnore);
  }
  remover->MakeConstants();
  remover->VisitAnnotation(annotation);
  return kUnchanged;
}

void GOVDefaultRemove::EndPage(GOPage& page) {
  if (const std::unique_ptr<GOVRemoveAnnot>& remover = *annotationRemover_) remover->EndPage(page);
  GOVClass::EndPage(page);
}

bool GOVDefaultRemove::InterpretRecord(GrReportDataV1& data) {
  return InterpretRecordWithMessage(data,
                                    GOVOldEntry(data).GetBool(kOldPostScriptTag) ? kPostScriptReadout : kObjectReadout);
}

const GOVRegistration<GOVDefaultRemove> kRegisterDefaultRemove;

/*
 * Deletes selected objects, with one path for each kind: elements leave their content, clips are
 * replaced by nothing, sub-paths leave their owner, and annotations go to a second remover that is
 * made on first use. That one does part of its work when a page, a document or the run ends, so
 * those calls must be passed on to it. Whether clips may go is settled earlier, when the visitor
 * is put into a list, from the selectors that stand in front of it.
 */
#include "PDFObjectActions/removals/GOVDefaultRemove.h"

#include <algorithm>
#include <vector>

#include "PDFObjectActions/selectors/GOVSelectObjects.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/support/GOVObjectPlaces.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

// A selector by type counts when its kinds touch clips, paths or texts. One by given objects or by
// the user's choice counts whatever it holds.
bool NamesClips(const GOVSelect& selector) {
  if (const auto* type = dynamic_cast<const GOVSelectType*>(&selector))
    return type->GetKinds().Meets(GOVKinds::kClippingObjects | GOVKinds::kPathBase | GOVKinds::kTextBase);
  return dynamic_cast<const GOVSelectObjects*>(&selector) || dynamic_cast<const GOVSelectFromUser*>(&selector);
}

// Whether what is selected behind the list has to do with a selector that names clips.
bool SelectsNamedClips(const GOVisitorList& list) {
  // Replays the selection stack with one flag for each selection: whether a selector that names
  // clips had a part in it. A first selector that names clips pushes true, a second that doesn't
  // pushes false, and an operator that removes two merges them into true. The flag on top at the
  // end is the answer, and an empty stack means no.
  std::vector<bool> stack;
  for (const std::unique_ptr<GOVisitorBase>& visitor : list) {
    const auto* selector = dynamic_cast<const GOVSelect*>(visitor.get());
    if (!selector) continue;
    const GOVSelectOperator* single = GOVSelectOperator::From(*selector);
    const auto code = single ? single->GetOperatorCode() : GOVSelectOperator::kPushAll;
    const std::int32_t removals = selector->GetSelectionRemovals(), count = static_cast<std::int32_t>(stack.size());
    // A duplicate takes nothing off the stack, so its flag has to be copied from the top.
    bool named = NamesClips(*selector) || (code == GOVSelectOperator::kDup && count > 0 && stack.back());
    // A negative number takes everything but the bottom entry: with three on the stack, two go.
    // Otherwise the number is capped at what is there, since popping an empty vector is undefined.
    for (std::int32_t left = removals < 0 ? count - 1 : std::min(removals, count); left > 0; --left) {
      named = named || stack.back();
      stack.pop_back();
    }
    if (code != GOVSelectOperator::kPop && code != GOVSelectOperator::kClearAll) stack.push_back(named);
  }
  return !stack.empty() && stack.back();
}

}  // namespace

GOVDefaultRemove::GOVDefaultRemove(bool removeNonEmptyForms)
    : GOVClass({.id = 1021,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent | GOVCertify::kAnnotations,
                .kinds = GOVKinds::kDocument | GOVKinds::kPageContent | GOVKinds::kFormContent |
                         GOVKinds::kClippingObject | GOVKinds::kAnnotation | GOVKinds::kSubPath}),
      removeNonEmptyForms_(removeNonEmptyForms) {}

// The flag is set on the clone, as this object is const here and may be put into other lists. It
// must be worked out before the clone is appended, from the visitors that precede it.
void GOVDefaultRemove::ExpandInto(GOVisitorList& list) const {
  std::unique_ptr<GOVisitorBase> clone = Clone();
  static_cast<GOVDefaultRemove&>(*clone).removeClips_ = SelectsNamedClips(list);
  list.Append(std::move(clone));
}

// The second remover exists only once an annotation has been met, hence the test before each call
// that is passed on.
void GOVDefaultRemove::BeforePage() {
  tags_.Reset();
  if (*annotationRemover_) (*annotationRemover_)->BeforePage();
}

void GOVDefaultRemove::EndRun() {
  if (*annotationRemover_) (*annotationRemover_)->EndRun();
}

// The object is out of its content by now, and lives until the walk ends.
void GOVDefaultRemove::LogRemoval(GOContentObject& object) {
  if (!HasRecord()) return;
  // A path without sub-paths gets no finding of its own. When RemoveSubPath has emptied it, the
  // last sub-path has been logged already.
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
  // A form stays if it holds objects, but also if its content is incomplete: a count of 0 then
  // doesn't prove that it is empty.
  if (object.IsKind(GOObjectKind::kForm) && !removeNonEmptyForms_) {
    const GOContent& inside = *static_cast<GOForm&>(object).ReadContent();
    if (inside.GetObjectCount() > 0 || !inside.IsComplete()) return kUnchanged;
  }
  if (!leavesTags_) tags_->Note(object);
  // The finding needs the living object. Outside a walk the deletion may destroy it, so logging
  // comes first. During a walk it comes afterwards, so that a deletion that throws leaves no
  // finding.
  if (!content->IsBeingWalked()) LogRemoval(object);  // nothing keeps it alive then
  // Asked before the deletion, because the object may not be used afterwards unless this holds.
  const bool outlives = content->IsBeingWalked();
  content->DeleteObject(object);
  if (outlives) LogRemoval(object);
  if (const GOPage* page = GOContextStack::GetCurrentPage()) GOVTellMovedObjects(page->GetPageIndex());
  return kChanged;
}

// The clip is swapped for an empty reference instead of being deleted from a parent. The current
// content is then marked as modified by hand, since DeleteObject, which serves the other elements,
// isn't called here.
GOVEdit::Result GOVDefaultRemove::RemoveClippingObject(GOClippingObject& clip) {
  if (!removeClips_) return kUnchanged;
  GetProcessingStrategy().ReplaceResource(GOClipRef(&clip), {}, false);
  if (GOContent* content = GOContextStack::GetCurrentContent()) content->SetModified();
  LogRemoval(clip);
  return kChanged;
}

GOVEdit::Result GOVDefaultRemove::RemoveSubPath(GOSubPath& path) {
  GOPathBase* owner = path.GetOwner();
  // A selected owner is left to its own removal, so its sub-paths aren't taken out one at a time.
  // Sub-paths of a clip path follow the same rule as whole clips.
  if (!owner || owner->IsSelected() || (!removeClips_ && owner->GetTypeMask().Contains(GOObjectKind::kClipPath)))
    return kUnchanged;
  LogRemoval(path);  // only its owner knows where it lies, and taking it out can't fail
  owner->DeleteSubPath(path);
  GOContentObject& object = owner->GetContentObject();
  // The emptied path goes as well, but only during a walk, when it outlives its deletion. An owner
  // that belongs to something other than a path object, such as a clip, stays.
  const bool isEmptyPath = owner->GetSubPathCount() == 0 && object.IsKind(GOObjectKind::kPath);
  // Nothing would be left to see, but checks would find it outside of every box.
  if (isEmptyPath && object.GetParent() && object.GetParent()->IsBeingWalked()) RemoveContentElement(object);
  return kChanged;
}

// The other remover files the finding and reports the change.
GOVEdit::Result GOVDefaultRemove::RemoveAnnotation(GOAnnotation& annotation) {
  std::unique_ptr<GOVRemoveAnnot>& remover = *annotationRemover_;
  if (!remover) {
    // Logging is set once, when the remover is made, and follows this visitor's own mode: on
    // ignore, neither files findings.
    remover = std::make_unique<GOVRemoveAnnot>();
    remover->EnableLogging(GetMode() != GrWarningLevel::kIgnore);
  }
  remover->MakeConstants();
  remover->VisitAnnotation(annotation);
  return kUnchanged;
}

void GOVDefaultRemove::EndPage(GOPage& page) {
  // The tags noted for removed elements are dealt with together once the page is done. The reset
  // then keeps them from being applied to the next page.
  tags_->Forget(page);
  tags_.Reset();
  // The annotations are still on the page up to here. This call takes them off.
  if (const std::unique_ptr<GOVRemoveAnnot>& remover = *annotationRemover_) remover->EndPage(page);
  GOVClass::EndPage(page);
}

// The second remover decides here whether the form goes too, after the fields have left their
// pages.
void GOVDefaultRemove::EndVisitDocument(GODocument& document) {
  if (const std::unique_ptr<GOVRemoveAnnot>& remover = *annotationRemover_) remover->EndVisitDocument(document);
  GOVClass::EndVisitDocument(document);
}

bool GOVDefaultRemove::InterpretRecord(GrReportDataV1& data) {
  return InterpretRecordWithMessage(data,
                                    GOVOldEntry(data).GetBool(kOldPostScriptTag) ? kPostScriptReadout : kObjectReadout);
}

const GOVRegistration<GOVDefaultRemove> kRegisterDefaultRemove;

/*
 * Strips content objects of marked content one at a time, and deletes from the catalog what
 * describes the structure once each page has been through it. The shared work carries the marks, a
 * count of the pages begun and whether anything was removed, which the end of the document needs
 * for its decision.
 */
#include "PDFObjectActions/fixes/document/GOVRemoveMarkedContent.h"

#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVRemoveMarkedContent::GOVRemoveMarkedContent()
    : GOVClass(
          {.id = 3160,
           .name = kName,
           .finding = kFinding,
           .readout = kReadout,
           .certify = GOVCertify::kNonRenderingContent,
           .kinds = (GOVKinds::kDocument | GOVKinds::kAllContents | GOVKinds::kContentObjects) - GOVKinds::kSubPath}) {}

void GOVRemoveMarkedContent::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

GOVChange::Result GOVRemoveMarkedContent::ChangeContentElement(GOContentObject& object) {
  const GSharedObject<GOMarkedContentState> state = object.GetMarkedContentState();
  const GSharedObject<GOMarkedContentState>& rest = work_->marks.TakeOut(state);
  // The same state back means that there was nothing to take out, so nothing is logged.
  if (rest == state) return kUnchanged;
  object.SetMarkedContentState(rest);
  work_->removed = true;
  return Changed();
}

GOVChange::Result GOVRemoveMarkedContent::ChangeMark(GOMark& mark) {
  // A mark that isn't deleted can still stand in marked content itself, so it is handled like
  // other objects.
  if (!GOVOtherMarks::IsOne(mark.GetOperands())) return ChangeContentElement(mark);
  SetRemovedContentMode(true);
  AssignRemovedNumber();
  // Logged while the mark still stands in its parent.
  LogInstance();
  SetRemovedContentMode(false);
  mark.GetParent()->DeleteObject(mark);
  work_->removed = true;
  return kChanged;
}

GOVChange::Result GOVRemoveMarkedContent::ChangeEndVisitDocument(GODocument& document) {
  // After 3 of 5 pages the structure stays, since the other 2 may still use it.
  if (!work_->removed || work_->pages < document.GetPageCount()) return kUnchanged;
  const GADict catalog = document.GetGADocRef().GetRoot();
  for (const GInternedName& key : {"StructTreeRoot"_name, "MarkInfo"_name}) catalog.Remove(key);
  GOVRemoveAccessibilityKeys(document);
  return kChanged;
}

const GOVRegistration<GOVRemoveMarkedContent> kRegisterRemoveMarkedContent;

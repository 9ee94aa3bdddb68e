#include "PDFObjectActions/fixes/document/GOVRemoveMarkedContent.h"

#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMark.h"

GOVRemoveMarkedContent::GOVRemoveMarkedContent()
    : GOVClass({.id = 3160,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kNonRenderingContent,
                .kinds = (GOVKinds::kAllContents | GOVKinds::kContentObjects) - GOVKinds::kSubPath}) {}

void GOVRemoveMarkedContent::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

GOVChange::Result GOVRemoveMarkedContent::ChangeContentElement(GOContentObject& object) {
  if (object.GetMarkedContent().IsEmpty()) return kUnchanged;
  object.SetMarkedContentState(GOMarkedContentState::GetEmpty());
  return Changed();
}

GOVChange::Result GOVRemoveMarkedContent::ChangeMark(GOMark& mark) {
  SetRemovedContentMode(true);
  AssignRemovedNumber();
  LogInstance();
  SetRemovedContentMode(false);
  mark.GetParent()->DeleteObject(mark);
  return kChanged;
}

const GOVRegistration<GOVRemoveMarkedContent> kRegisterRemoveMarkedContent;

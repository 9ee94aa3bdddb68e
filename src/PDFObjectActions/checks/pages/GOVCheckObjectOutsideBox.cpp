/*
 * Reports elements outside a page box or a custom rectangle. The geometry is not tested in
 * CheckElement: ExpandInto puts selectors for region and type in front of a clone of the check, so
 * only what they select arrives there.
 */
#include "PDFObjectActions/checks/pages/GOVCheckObjectOutsideBox.h"

#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckObjectOutsideBox::GOVCheckObjectOutsideBox(GOPage::PageBoxType box)
    : GOVClass({.id = 3108,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .kinds = kDefaultKinds | GOVKinds::kFormContent,
                .barrier = GOVBarrier::kShares}),
      box_(box) {
  Ready();
}

void GOVCheckObjectOutsideBox::Fields(GOVFields& f) {
  f("PageBox", 1, box_);
  // The numbered fields go x0, x1, y0, y1, with both x edges first; stored settings depend on this
  // order.
  f("Box", custom_);
  f(2, custom_.x0);
  f(3, custom_.x1);
  f(4, custom_.y0);
  f(5, custom_.y1);
  f("SelectObjects", 6, selectObjects_);
}

void GOVCheckObjectOutsideBox::ExpandInto(GOVisitorList& list) const {
  GOVScopes scopes(list);
  // Dup, the last And and Pop belong together: they narrow a copy of the earlier selection and
  // then drop it. With selectObjects_ all three are left out, so the selection made here outlasts
  // the check.
  if (!selectObjects_) scopes.Dup();
  if (box_ == kCustomBox) {
    scopes.Add(GOVSelectInRegion(custom_, false, false, false, false));
  } else {
    scopes.Add(GOVSelectInRegion(static_cast<GOPage::PageBoxType>(box_), false, false));
  }
  scopes.Add(GOVSelectType(GOVKinds::kDrawableElements - GOVKinds::kClippingObjects)).And();
  if (!selectObjects_) scopes.And();
  scopes.AddClone(*this);
  if (!selectObjects_) scopes.Pop();
}

void GOVCheckObjectOutsideBox::CheckElement(GOElement&) {
  // Annotations are left out here and not in the scopes, so this does not change what
  // selectObjects_ leaves selected.
  if (!GOContextStack::GetCurrentAnnotation()) Finding();
}

void GOVCheckObjectOutsideBox::CreateMessages() {
  Constant("BoxType", box_ == kCustomBox ? kCustomWord : GOVBoxTexts::Word(box_));
}

void GOVCheckObjectOutsideBox::InterpretEntry(GOVOldEntry& entry) {
  // An entry without the tag is taken as box 0.
  const std::int32_t box = entry.GetInteger(kOldBoxTag, 0);
  entry.PutAtObject(kReadout.Format(box == kCustomBox ? kCustomLabel : GOVBoxTexts::Label(box)));
}

const GOVRegistration<GOVCheckObjectOutsideBox> kRegisterCheckObjectOutsideBox;

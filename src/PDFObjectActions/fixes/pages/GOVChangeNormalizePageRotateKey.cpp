/*
 * Puts together a list of selectors and fixes, depending on the method, and changes no page
 * itself. ExpandInto opens a selection, adds the fixes that are to work within it, and closes it
 * again; the order of the fixes matters, as each starts from the rotation the one before has left.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeNormalizePageRotateKey.h"

#include "PDFObjectActions/fixes/pages/GOVChangeApplyPageRotation.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageRotation.h"
#include "PDFObjectActions/selectors/pages/GOVSelectByPageOrientation.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPageRotation.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeNormalizePageRotateKey::GOVChangeNormalizePageRotateKey(Method method, GOPage::PageBoxType box)
    : GOVClass({.id = 4701,
                .name = kName,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kNone,
                .permissions = kGOMayAssemble}),
      method_(method),
      box_(box) {
  Ready();
}

void GOVChangeNormalizePageRotateKey::ExpandInto(GOVisitorList& list) const {
  GOVScopes scopes(list);
  const auto fix = [&](GOVisitorBase&& step) {
    step.EnableLogging(GetMode() != GrWarningLevel::kIgnore);
    scopes.Add(step);
  };
  const auto select = [&](GOVSelectByPageOrientation::Action orientation, std::int32_t degrees) {
    // Both conditions must hold: the orientation, and a rotation of the given degrees or of half a
    // turn more, so 90 also takes 270.
    scopes.Add(GOVSelectByPageOrientation(orientation, box_));
    scopes.Add(GOVSelectPageRotation(degrees)).Add(GOVSelectPageRotation(degrees + 180)).Or().And();
  };
  switch (method_) {
    case kApply:
      scopes.All();
      fix(GOVChangeApplyPageRotation());
      break;
    case kReset:
      scopes.All();
      fix(GOVChangePageRotation(0));
      break;
    case kByOrientation:
      select(GOVSelectByPageOrientation::kLandscape, 0);
      fix(GOVChangeApplyPageRotation());  // or a page at 180 degrees would end upside down
      // A landscape page of 842 by 595 is turned by 270, which the next step works into the page
      // as 595 by 842; the final 90 completes the full turn, so it looks as before.
      fix(GOVChangePageRotation(270, /*onlyWholePages=*/true));
      fix(GOVChangeApplyPageRotation());
      fix(GOVChangePageRotation(90, /*onlyWholePages=*/true));
      scopes.Pop();
      select(GOVSelectByPageOrientation::kPortrait, 90);
      fix(GOVChangeApplyPageRotation());
      break;
    default:
      // No selection was opened here, so the Pop below must not be reached.
      return;
  }
  scopes.Pop();
}

const GOVRegistration<GOVChangeNormalizePageRotateKey> kRegisterChangeNormalizePageRotateKey;

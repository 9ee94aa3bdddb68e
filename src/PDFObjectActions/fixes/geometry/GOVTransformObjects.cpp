#include "PDFObjectActions/fixes/geometry/GOVTransformObjects.h"

#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/lists/GOVChangeIsolateClippaths.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"

void GOVTransformObjects::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).Add(GOVChangeIsolateClippaths()).AddClone(*this);
}

void GOVTransformObjects::ExpandForWholeForms(GOVisitorList& list) const {
  GOVScopes scopes(list);
  scopes.Narrow(GOVSelectContentsFromForm());
  GOVTransformObjects::ExpandInto(list);
  scopes.Pop();
}

bool GOVTransformObjects::Prepare(const GOContentObject& object, const GRect& box) {
  const GMatrix matrix = GOVTransformPage::WithoutCrumbs(FindMatrix(object, box));
  if (!GOVTransformPage::IsUsable(matrix) || GMatrix::IsClose(matrix, {})) return false;
  std::unique_ptr<GOVChangeMatrix>& mover = *mover_;
  if (!mover) {
    mover = std::make_unique<GOVChangeMatrix>();
    mover->EnableLogging(false);
  }
  mover->SetMatrix(matrix);
  return true;
}

GOVEdit::Result GOVTransformObjects::ChangeElement(GOElement& element) {
  return Changed(Prepare(element, element.GetBoundingBox(kGOUserSpace)) && (*mover_)->ChangeElement(element));
}

GOVEdit::Result GOVTransformObjects::ChangeClipPath(GOClipPath& path) {
  return Changed(Prepare(path, path.GetBounds(kGOUserSpace)) && (*mover_)->ChangeClipPath(path));
}

GOVEdit::Result GOVTransformObjects::ChangeClipText(GOClipText& text) {
  return Changed(Prepare(text, text.GetBounds(kGOUserSpace)) && (*mover_)->ChangeClipText(text));
}

/*
 * Reads the page's rotation as a matrix, moves the whole page by it and then clears the rotation,
 * and leaves a page alone whose matrix turns nothing.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeApplyPageRotation.h"

#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeApplyPageRotation::GOVChangeApplyPageRotation()
    : GOVClass({.id = 4341,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageProperties,
                .kinds = GOVKinds::kPage}) {}

GOVEdit::Result GOVChangeApplyPageRotation::ChangeBeginPage(GOPage& page) {
  if (condition_ && !*condition_) return kUnchanged;
  const GMatrix rotation = page.GetRotationMatrix();
  if (GMatrix::IsClose(rotation, {})) return kUnchanged;
  page.GetDocument().CheckPermission(kGOMayAssemble);  // for the last step
  GOVTransformPage::MoveAll(page, rotation);
  // Comes after the move: the matrix is derived from this rotation, and leaving it set would turn
  // the page twice.
  page.SetRotation(0);
  return Changed();
}

const GOVRegistration<GOVChangeApplyPageRotation> kRegisterChangeApplyPageRotation;

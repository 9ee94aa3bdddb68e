/*
 * Both kinds of PostScript, XObject and inline, end in Delete, which logs the finding and then has
 * the parent content delete the object.
 */
#include "PDFObjectActions/removals/document/GOVRemovePSX.h"

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/elements/GOXObject.h"

GOVRemovePSX::GOVRemovePSX()
    : GOVClass({.id = 1041,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}) {}

GOVEdit::Result GOVRemovePSX::Delete(GOContentObject& object) {
  // Comes before the number and the log, so that a throw here leaves no finding for an object that
  // stays.
  object.GetParent()->RequireWhole();
  AssignRemovedNumber();
  LogInstance();
  object.GetParent()->DeleteObject(object);
  return kChanged;
}

GOVEdit::Result GOVRemovePSX::RemovePSXObject(GOPSXObject& object) { return Delete(object); }
GOVEdit::Result GOVRemovePSX::RemoveInlinePS(GOInlinePS& object) { return Delete(object); }

const GOVRegistration<GOVRemovePSX> kRegisterRemovePSX;

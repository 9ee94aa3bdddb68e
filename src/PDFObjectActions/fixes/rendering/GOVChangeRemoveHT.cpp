/*
 * Resets the halftone of elements to null where the purpose covers them, leaving soft mask content
 * out. Forms get a treatment of their own when the purpose is kGOVForAll.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHT.h"

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAScalars.h"

GOVChangeRemoveHT::GOVChangeRemoveHT(GOVPurpose purpose)
    : GOVClass({.name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent},
               kVariants, purpose) {
  Ready();
}

GOVEdit::Result GOVChangeRemoveHT::ChangeElement(GOElement& element) {
  if (element.GetHalftone().IsNull()) return kUnchanged;
  // Nothing paints with that of an empty form, but the standards forbid some in the file.
  if (GetPurpose() == kGOVForAll && element.IsKind(GOObjectKind::kForm)) element.SetHalftone(GANull());
  // This test has to follow the reset of forms: a form that fails it has already lost its
  // halftone, but is returned as unchanged.
  if (!GOVServesPurpose(element, GetPurpose())) return kUnchanged;
  element.SetHalftone(GANull());
  return Changed();
}

const GOVRegistration<GOVChangeRemoveHT> kRegisterChangeRemoveHT([](auto add) {
  for (const GOVPurpose purpose : {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages}) add(purpose);
});

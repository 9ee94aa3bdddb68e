/*
 * Drops the custom undercolor removal function from the elements that the purpose covers, and
 * registers one change for each of three purposes.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveUCR.h"

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAScalars.h"

GOVChangeRemoveUCR::GOVChangeRemoveUCR(GOVPurpose purpose)
    : GOVClass({.name = kName, .certify = GOVCertify::kRenderingContent, .kinds = GOVKinds::kAllContents}, kVariants,
               purpose) {
  Ready();
}

GOVEdit::Result GOVChangeRemoveUCR::ChangeElement(GOElement& element) {
  // Elements without a function are left alone, so a second run over the same elements finds
  // nothing to count.
  if (!element.GetUndercolorRemoval() || !GOVServesPurpose(element, GetPurpose())) return kUnchanged;
  element.SetUndercolorRemoval({});
  return Changed();
}

const GOVRegistration<GOVChangeRemoveUCR> kRegisterChangeRemoveUCR([](auto add) {
  for (const GOVPurpose purpose : {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages}) add(purpose);
});

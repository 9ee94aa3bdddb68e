/*
 * Drops the custom black generation function from the elements that the purpose covers, and
 * registers the change once for each of three purposes. ChangeElement reports a change only where
 * a function was set.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveBG.h"

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAScalars.h"

GOVChangeRemoveBG::GOVChangeRemoveBG(GOVPurpose purpose)
    : GOVClass({.name = kName, .certify = GOVCertify::kRenderingContent, .kinds = GOVKinds::kAllContents}, kVariants,
               purpose) {
  Ready();
}

GOVEdit::Result GOVChangeRemoveBG::ChangeElement(GOElement& element) {
  // An element without a function stops at the first test, so its purpose is not looked at.
  if (!element.GetBlackGeneration() || !GOVServesPurpose(element, GetPurpose())) return kUnchanged;
  element.SetBlackGeneration({});
  return Changed();
}

const GOVRegistration<GOVChangeRemoveBG> kRegisterChangeRemoveBG([](auto add) {
  for (const GOVPurpose purpose : {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages}) add(purpose);
});

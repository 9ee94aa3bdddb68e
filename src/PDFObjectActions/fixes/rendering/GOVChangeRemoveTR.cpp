/*
 * Removes transfer functions from elements, and for two of the five purposes also from state
 * dictionaries when the document ends. The second step depends on the page count that BeforePage
 * keeps during the visit.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveTR.h"

#include "PDFObjectActions/support/state/GOVStateDictionaries.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAContainers.h"

// No name is given here, because each row of kVariants brings its own.
GOVChangeRemoveTR::GOVChangeRemoveTR(GOVPurpose purpose)
    : GOVClass({.certify = GOVCertify::kColor, .kinds = GOVKinds::kAllContents | GOVKinds::kDocument}, kVariants,
               purpose) {
  Ready();
}

GOVEdit::Result GOVChangeRemoveTR::ChangeElement(GOElement& element) {
  if (element.GetTransferFunctions().IsEmpty() || !GOVServesTransferPurpose(element, GetPurpose())) return kUnchanged;
  element.SetTransferFunctions({});
  return Changed();
}

GOVEdit::Result GOVChangeRemoveTR::ChangeEndVisitDocument(GODocument& document) {
  if (GetPurpose() != kGOVForAllTransfers && GetPurpose() != kGOVForNonDefaultTransfers) return kUnchanged;
  // With 9 of 10 pages seen the dictionaries stay as they are, since the tenth page may share
  // them.
  if (*pagesSeen_ < document.GetPageCount()) return kUnchanged;
  return Changed(GOVWalkPrintedStateDictionaries(document, [&](const GADict& state) {
    // Both answers are taken before anything is removed; whether TR2 goes depends on the purpose,
    // while TR goes whenever it is there.
    const bool first = state.Contains("TR"_name), second = GOVHasSecondTransfer(state, GetPurpose());
    if (first) state.Remove("TR"_name);
    if (second) state.Remove("TR2"_name);
    return first || second;
  }));
}

const GOVRegistration<GOVChangeRemoveTR> kRegisterChangeRemoveTR([](auto add) {
  for (const GOVPurpose purpose :
       {kGOVForAll, kGOVForTextOrLineArt, kGOVForImages, kGOVForAllTransfers, kGOVForNonDefaultTransfers})
    add(purpose);
});

/*
 * Clears the halftone of an element when GOVSelectExtGState finds it unfit for PDF/X; the rule
 * itself lives in that selector, so changing it there changes this too.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveNonPDFXHT.h"

#include "PDFObjectActions/selectors/rendering/GOVSelectExtGState.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAScalars.h"

GOVEdit::Result GOVChangeRemoveNonPDFXHT::ChangeElement(GOElement& element) {
  if (!GOVSelectExtGState::HasNonPDFXHalftone(element)) return kUnchanged;
  element.SetHalftone(GANull());
  return Changed();
}

const GOVRegistration<GOVChangeRemoveNonPDFXHT> kRegisterChangeRemoveNonPDFXHT;

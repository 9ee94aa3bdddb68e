#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

bool GOVSelectInvisible::IsInvisible(GOElement& element) {
  const GOVPaints paints(element);
  return (paints.GetPath() || paints.GetText()) && paints.GetSides() == kGOVNoSide;
}

const GOVRegistration<GOVSelectInvisible> kRegisterSelectInvisible;
const GOVRegistration<GOVSelectNonRenderingObjects> kRegisterSelectNonRenderingObjects;

/*
 * Decides whether a path or text paints neither fill nor stroke, in one static test that both
 * selectors share.
 */
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

bool GOVSelectInvisible::IsInvisible(GOElement& element) {
  const GOVPaints paints(element);
  // Its glyphs don't matter, and may be damaged.
  if (const GOText* const text = paints.GetText()) return !text->IsFilled() && !text->IsStroked();
  // Reached only without a text. An element that isn't a path either, such as an image, doesn't
  // count as invisible.
  return paints.GetPath() && paints.GetSides() == kGOVNoSide;
}

const GOVRegistration<GOVSelectInvisible> kRegisterSelectInvisible;
const GOVRegistration<GOVSelectNonRenderingObjects> kRegisterSelectNonRenderingObjects;

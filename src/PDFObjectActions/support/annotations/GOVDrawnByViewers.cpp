#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"

bool GOVIsDrawnByViewers(const GOAnnotation& annotation) {
  constexpr std::uint32_t kDrawn = GOAnnotation::kMarkupKinds | GOAnnotation::kWidget;
  if ((annotation.GetKind() & kDrawn) == 0 || (annotation.GetFlags() & GOAnnotation::kHidden) != 0) return false;
  GBuffer state;
  GAStream appearance;
  annotation.GetAppearanceState(state);
  return !annotation.GetAppearanceStream(GOAnnotation::kNormal, state, appearance);
}

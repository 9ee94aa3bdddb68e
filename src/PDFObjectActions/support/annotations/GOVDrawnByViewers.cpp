#include "PDFObjectActions/support/annotations/GOVDrawnByViewers.h"

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVDrawnButton.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectLayer/core/GOException.h"
#include "pdf-core/objects/GAStream.h"

bool GOVIsDrawnByViewers(const GOAnnotation& annotation) {
  constexpr std::uint32_t kDrawn = GOAnnotation::kMarkupKinds | GOAnnotation::kWidget;
  if ((annotation.GetKind() & kDrawn) == 0 || (annotation.GetFlags() & GOAnnotation::kHidden) != 0) return false;
  GBuffer state;
  GAStream appearance;
  annotation.GetAppearanceState(state);
  return !annotation.GetAppearanceStream(GOAnnotation::kNormal, state, appearance);
}

GAStream GOVDrawField(GOAnnotation& annotation, const GAStream& stored) {
  const GADict& dict = annotation.GetDictionary();
  const GAKeepModifiedScope unmodified(dict.GetDoc());  // until the drawing is used
  const bool isOutdated = GOVWrittenField::AreDrawnByViewers(dict.GetDoc()), isDrawn = stored.IsValid();
  if (GOVWrittenField::IsOne(dict)) {
    GOVWrittenField field(annotation);
    const bool isGood = isDrawn && !field.IsBetrayedBy(stored) && (!isOutdated || field.IsShownBy(stored));
    if (isGood) return stored;
    const GAStream drawn = field.Draw();
    return isDrawn && field.LooksLike(stored, drawn) ? stored : drawn;
  }
  if (annotation.GetKind() != GOAnnotation::kWidget || !GOVIsButtonField(dict)) return stored;
  if (isOutdated && !GOVDoesButtonShowValue(dict)) throw GOSimpleException(kGOVValueNotDrawn);
  return !isDrawn && GOVIsButtonDrawnByViewers(annotation) ? GOVDrawButton(annotation) : stored;
}

/*
 * Tests whether the appearance dictionary of an annotation holds the normal look alone and in the
 * right kind, and brings it to that form, either from a new stream or by dropping the other looks.
 * The test and the clean-up share one reading of the normal look, which must be a dictionary of
 * states for button widgets and a stream for all others.
 */
#include "PDFObjectActions/support/annotations/GOVSoleAppearance.h"

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "pdf-core/objects/GAStream.h"

namespace {

bool IsButton(const GOAnnotation& annotation) {
  return annotation.GetKind() == GOAnnotation::kWidget && GOVIsButtonField(annotation.GetDictionary());
}

bool MayHaveNone(const GOAnnotation& annotation) {
  const GRect rect = annotation.GetRect();
  // Both sides must be zero: a rectangle 10 wide and 0 high still counts as having extent.
  return (annotation.GetKind() & (GOAnnotation::kLink | GOAnnotation::kPopup)) != 0 ||
         (rect.x0 == rect.x1 && rect.y0 == rect.y1);
}

// Null when it is missing or of the wrong kind.
GAObject GetNormalLook(const GOAnnotation& annotation) {
  GADict looks;
  if (!annotation.GetAppearanceDict(looks)) return {};
  const GAObject normal = looks.Get("N"_name);
  return normal.Is(IsButton(annotation) ? kGADict : kGAStream) ? normal : GAObject();
}

void SetNormalLook(GOAnnotation& annotation, const GAObject& normal) {
  const GADict looks(annotation.GetDictionary().GetDoc());
  looks.Put("N"_name, normal);
  annotation.SetAppearanceDict(looks);
}

}  // namespace

bool GOVHasSoleAppearance(const GOAnnotation& annotation, bool mustHaveOne) {
  GADict looks;
  if (!annotation.GetAppearanceDict(looks)) {
    // Fields need one by every part of the standard, and by the first whatever their size.
    return mustHaveOne ? MayHaveNone(annotation) : annotation.GetKind() != GOAnnotation::kWidget;
  }
  return looks.GetCount() == 1 && !GetNormalLook(annotation).IsNull();
}

void GOVSetSoleAppearance(GOAnnotation& annotation, const GAStream& look) {
  if (!IsButton(annotation)) return SetNormalLook(annotation, look);
  GBuffer state;
  // The look is stored under the state that the annotation names, or viewers would not find it.
  // Without a state both become Off.
  if (!annotation.GetAppearanceState(state)) annotation.SetAppearanceState(state = GBuffer("Off"));
  const GADict states(annotation.GetDictionary().GetDoc());
  states.Put(GInternedName(state), look);
  SetNormalLook(annotation, states);
}

bool GOVKeepNormalAppearance(GOAnnotation& annotation) {
  // Tested before anything is changed, so a false result leaves the annotation as it was.
  if (GetNormalLook(annotation).IsNull()) return false;
  GADict looks;
  annotation.GetAppearanceDict(looks);
  GSet<GInternedName> kept;
  kept.Add("N"_name);
  annotation.SetAppearanceDict(GOCopyEntries(looks, kept));
  return true;
}

/*
 * Folds the box of each element, form and, if asked for, clip into two results at once: one that
 * grows around them and one that shrinks to what they share. Forms count themselves as well as
 * their contents. With clipping applied, limits_ holds for each open form what is left of its box,
 * and Measure cuts against the top of it.
 */
#include "PDFObjectActions/support/bounds/GOVGetFixedBoundingBox.h"

#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

GOVGetFixedBoundingBox::GOVGetFixedBoundingBox(bool selectedOnly, bool includeClips)
    : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent |
                   (includeClips ? GOVKinds::kClippingObject : GOVKinds::kNone)),
      selectedOnly_(selectedOnly),
      includeClips_(includeClips) {}

// Boxes from 0 to 10 and from 5 to 20 give a union of 0 to 20 and a common part of 5 to 10. An
// unbounded box would make the union useless, so it is left out of both.
void GOVGetFixedBoundingBox::Fold(const GRect& box) {
  if (box.IsUnbounded()) return;
  GOVBounds::Unite(union_, box);
  common_ = GOVBounds::Cut(common_, box);
}

GRect GOVGetFixedBoundingBox::Measure(GOElement& element) const {
  // What shows of such a group has already been cut by its own clip, so only the forms around it
  // are still to be applied.
  if (const std::optional<GRect> group = GOVMeasureEndlessGroup(element, onAnyPage_))
    return applyClipping_ ? GOVBounds::Cut(*group, limits_.back()) : *group;
  GRect box = element.GetBoundingBox(kGOContentSpace);
  if (!applyClipping_) return GOVBounds::ToPage(box);
  if (element.GetClipping()) box = GOVBounds::Cut(box, element.GetClipping()->GetBounds(kGOContentSpace));
  return GOVBounds::Cut(GOVBounds::ToPage(box), limits_.back());
}

void GOVGetFixedBoundingBox::VisitElement(GOElement& element) {
  if ((selectedOnly_ && !element.IsSelected()) || (applyClipping_ && GOVIsBlankText(element))) return;
  Fold(Measure(element));
}

// Clips are measured as they stand: neither the forms around them nor `applyClipping_` cut them.
void GOVGetFixedBoundingBox::MeasureClip(const GOClippingObject& clip) {
  if (includeClips_ && (!selectedOnly_ || clip.IsSelected())) Fold(GOVBounds::ToPage(clip.GetBounds(kGOContentSpace)));
}

void GOVGetFixedBoundingBox::VisitClipPath(GOClipPath& path) { MeasureClip(path); }
void GOVGetFixedBoundingBox::VisitClipText(GOClipText& text) { MeasureClip(text); }

void GOVGetFixedBoundingBox::BeginForm(GOForm& form) {
  limits_.push_back(limits_.back());  // before anything can throw: the end comes all the same
  // Measure still reads the outer limit here, from the copy on top. The form itself is then
  // counted against its own limit, which takes nothing more away.
  if (applyClipping_) limits_.back() = Measure(form);
  VisitElement(form);
}

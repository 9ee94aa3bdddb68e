/*
 * Widens the box of a page's content by the rectangles of the annotations that count on paper,
 * each cut to the shown area first, so that one reaching past the edge adds just its visible part.
 */
#include "PDFObjectActions/support/bounds/GOVPrintedAnnotations.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"

namespace {

bool IsPrintedAnnotation(const GOAnnotation& annotation) {
  constexpr std::uint32_t kIcons = GOAnnotation::kText | GOAnnotation::kFileAttachment | GOAnnotation::kSound;
  const std::int32_t flags = annotation.GetFlags();
  if ((flags & GOAnnotation::kHidden) != 0) return false;
  const bool isPrinted = (flags & GOAnnotation::kPrint) != 0;
  // A field other than a push button counts without the print flag, too, so this has to come
  // before the stricter rule below.
  if (annotation.GetKind() == GOAnnotation::kWidget) return isPrinted || !GOVIsPushButton(annotation.GetDictionary());
  return isPrinted && annotation.IsMarkup() && (annotation.GetKind() & kIcons) == 0;
}

}  // namespace

void GOVAddPrintedAnnotations(GOPage& page, const GRect& shown, bool selectedOnly, GRect& box) {
  if (box.IsEmpty()) return;
  for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) {
    const GRect rect = annotation->GetRect();
    if ((!selectedOnly || annotation->IsSelected()) && IsPrintedAnnotation(*annotation) && GOVBoxTests::HasArea(rect) &&
        GOVBoxTests::Meet(rect, shown))
      GOVBounds::Unite(box, GOVBounds::Cut(rect, shown));
  }
}

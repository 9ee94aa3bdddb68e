#include "PDFObjectActions/support/bounds/GOVPrintedAnnotations.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"

namespace {

bool IsPrintedAnnotation(const GOAnnotation& annotation) {
  constexpr std::uint32_t kIcons = GOAnnotation::kText | GOAnnotation::kFileAttachment | GOAnnotation::kSound;
  const std::int32_t flags = annotation.GetFlags();
  return (flags & GOAnnotation::kHidden) == 0 &&
         (annotation.GetKind() == GOAnnotation::kWidget ||
          (annotation.IsMarkup() && (annotation.GetKind() & kIcons) == 0 && (flags & GOAnnotation::kPrint) != 0));
}

}  // namespace

void GOVAddPrintedAnnotations(GOPage& page, const GRect& shown, bool selectedOnly, GRect& box) {
  if (box.IsEmpty()) return;
  for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) {
    const GRect rect = annotation->GetRect();
    if ((!selectedOnly || annotation->IsSelected()) && IsPrintedAnnotation(*annotation) && GOVBoxTests::HasArea(rect) &&
        GOVBoxTests::Meet(rect, shown))
      GOVBounds::Unite(box, rect);
  }
}

/*
 * Walks a page and its forms and joins the visible boxes of the selected elements into one, noting
 * where on the page the first of them lies.
 */
#include "PDFObjectActions/support/bounds/GOVSelectedArea.h"

#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/elements/GOForm.h"

namespace {

class SelectedAreaWalk final : public GOVCollector {
 public:
  SelectedAreaWalk(GOVSelectedArea& area, GOPage& page, const GRect& endless)
      : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent), area_(area), page_(page), endless_(endless) {}

  void BeginForm(GOForm& form) override { VisitElement(form); }
  void VisitElement(GOElement& element) override {
    if (!element.IsSelected() || GOVSelectInvisible::IsInvisible(element) || GOVIsBlankText(element)) return;
    GRect box = GOVFormLimits::GetShown(element);
    if (box.IsUnbounded()) box = GOVBounds::Cut(endless_, box);
    // While the box is empty, nothing has shown yet, so this must run before the box grows. The
    // index is asked of the page's own content, even when the element lies in a form.
    if (area_.box.IsEmpty()) area_.first = page_.GetContent()->GetCurrentIndex();
    GOVBounds::Unite(area_.box, box);
  }

 private:
  GOVSelectedArea& area_;
  GOPage& page_;
  GRect endless_;
};

}  // namespace

GOVSelectedArea::GOVSelectedArea(GOPage& page, const GRect& endless) {
  SelectedAreaWalk walk(*this, page, endless);
  page.Accept(walk);
}

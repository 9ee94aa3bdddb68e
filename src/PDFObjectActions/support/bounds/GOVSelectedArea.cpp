#include "PDFObjectActions/support/bounds/GOVSelectedArea.h"

#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/elements/GOForm.h"

namespace {

class SelectedAreaWalk final : public GOVCollector {
 public:
  SelectedAreaWalk(GOVSelectedArea& area, GOPage& page, const GRect& endless)
      : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent), area_(area), page_(page), endless_(endless) {}

  void BeginForm(GOForm& form) override {
    shown_.BeginForm(form);
    VisitElement(form);
  }
  void EndForm(GOForm& form) override { shown_.EndForm(form); }
  void VisitElement(GOElement& element) override {
    if (!element.IsSelected() || GOVSelectInvisible::IsInvisible(element) || GOVIsBlankText(element)) return;
    GRect box = shown_.ClipToVisible(element.GetBoundingBox(kGOContentSpace), element.GetClipping().Get());
    if (const std::optional<GRect> group = GOVMeasureEndlessGroup(element))
      box = group->IsUnbounded() ? *group : GOVBounds::Cut(*group, box);
    if (box.IsUnbounded()) box = GOVBounds::Cut(endless_, box);
    if (area_.box.IsEmpty()) area_.first = page_.GetContent()->GetCurrentIndex();
    GOVBounds::Unite(area_.box, box);
  }

 private:
  GOVSelectedArea& area_;
  GOPage& page_;
  GRect endless_;
  GOVGetClippedBoundingBox shown_{/*selectedOnly=*/false, GOVGetClippedBoundingBox::kNoLimit};
};

}  // namespace

GOVSelectedArea::GOVSelectedArea(GOPage& page, const GRect& endless) {
  SelectedAreaWalk walk(*this, page, endless);
  page.Accept(walk);
}

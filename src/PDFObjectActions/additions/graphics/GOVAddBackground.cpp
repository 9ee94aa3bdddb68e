#include "PDFObjectActions/additions/graphics/GOVAddBackground.h"

#include "PDFObjectActions/selectors/pages/GOVSelectPageIfObjSel.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

constexpr GOPage::PageBoxType kBackgroundBoxes[] = {GOPage::kMediaBox, GOPage::kCropBox, GOPage::kTrimBox,
                                                    GOPage::kBleedBox, GOPage::kArtBox};

// The box around what shows of the selected elements, and the place of the first of them, or of its form, on the page
// itself. What is hidden by a clip or a form, or has no paint, as the text behind a scan, must not count: the
// background would cover what lies beside it.
class SelectedArea final : public GOVCollector {
 public:
  explicit SelectedArea(GOPage& page) : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent), page_(page) {}
  const GRect& GetBox() const { return box_; }
  std::int32_t GetPlace() const { return place_; }

  void BeginForm(GOForm& form) override {
    shown_.BeginForm(form);
    VisitElement(form);
  }
  void EndForm(GOForm& form) override { shown_.EndForm(form); }
  void VisitElement(GOElement& element) override {
    if (!element.IsSelected() || GOVSelectInvisible::IsInvisible(element)) return;
    GRect box = shown_.ClipToVisible(element.GetBoundingBox(kGOContentSpace), element.GetClipping().Get());
    if (box.IsUnbounded()) box = GOVBounds::Cut(page_.GetBox(GOPage::kMediaBox), box);
    if (box_.IsEmpty()) place_ = page_.GetContent()->GetCurrentIndex();
    GOVBounds::Unite(box_, box);
  }

 private:
  GOPage& page_;
  GOVGetClippedBoundingBox shown_{/*selectedOnly=*/false, GOVGetClippedBoundingBox::kNoLimit};
  GRect box_;
  std::int32_t place_ = 0;
};

}  // namespace

GOVAddBackground::GOVAddBackground(BoxSize size, const GOColor& color)
    : GOVClass({.id = 4306, .name = kName, .finding = kFinding, .certify = GOVCertify::kColor | GOVCertify::kGeometry}),
      size_(size),
      color_(color) {
  Ready();
}

void GOVAddBackground::Fields(GOVFields& f) {
  f("BoxSize", size_);
  f("BackgroundColor", color_);
  if (f.Since(2, size_ != kSelection || !color_.Equals(GOColor::Gray(1)))) {
    f(1, size_);
    GOVSettingsCarrier(f, GetVisitorID()).FillColor(0, color_);
  } else if (f.IsReading()) {
    size_ = kSelection;
    color_ = GOColor();
  }
  if (!color_.HasColorSpace()) color_ = GOColor::Gray(1);
}

void GOVAddBackground::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list)
      .ClearLastAdded()
      .Narrow(GOVSelectContentsFromForm())
      .Add(GOVSelectPageIfObjSel(true))
      .Or()
      .AddClone(*this)
      .Pop();
}

GOVEdit::Result GOVAddBackground::AddAtBeginPage(GOPage& page, Added& added) {
  if (size_ < kSelection || size_ > kArtBox) return kUnchanged;
  page.RequireWholeContent();
  std::int32_t place = 0;
  GRect box;
  if (size_ == kSelection) {
    SelectedArea area(page);
    page.Accept(area);
    box = area.GetBox();
    place = area.GetPlace();
  } else {
    box = GOVGetShownBox(page, kBackgroundBoxes[size_ - kMediaBox], true);
  }
  if (GRect::IsEqual(box, {})) return kUnchanged;
  GPathData rectangle;
  rectangle.AppendRectFromBox(box);
  std::unique_ptr<GOPath> background = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{rectangle, 1});
  background->SetFillMode(kGONonzero);
  if (!colorInDocument_->HasColorSpace()) {
    GOCloneStrategyMergeRes strategy(page.GetDocument().GetGADocRefConst());
    *colorInDocument_ = GOColor(color_, strategy);
  }
  background->SetFillColor(*colorInDocument_);
  background->SetFlags(kGOVLastAdded);
  added.Append(&page.GetContent()->InsertObject(place, std::move(background)));
  return Changed();
}

const GOVRegistration<GOVAddBackground> kRegisterAddBackground;

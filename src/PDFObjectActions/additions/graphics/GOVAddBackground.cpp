#include "PDFObjectActions/additions/graphics/GOVAddBackground.h"

#include "PDFObjectActions/selectors/pages/GOVSelectPageIfObjSel.h"
#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

constexpr GOPage::PageBoxType kBackgroundBoxes[] = {GOPage::kMediaBox, GOPage::kCropBox, GOPage::kTrimBox,
                                                    GOPage::kBleedBox, GOPage::kArtBox};

// The box around the selected elements, and the place of the first of them, or of its form, on the page itself.
GRect MeasureSelected(GOPage& page, std::int32_t& place) {
  GRect sum;
  GOVForEachPageElement(page, [&](const GOVPageElement& measured) {
    if (!measured.element.IsSelected()) return;
    GRect box = measured.box;
    if (box.IsUnbounded()) {
      const GOClippingObject* clip = measured.element.GetClipping().Get();
      const GRect shown = clip ? clip->GetBounds(kGOContentSpace).Transform(measured.matrix) : box;
      box = GOVBounds::Cut(page.GetBox(GOPage::kMediaBox), shown);
    }
    if (sum.IsEmpty()) place = page.GetContent()->GetCurrentIndex();
    GOVBounds::Unite(sum, box);
  });
  return sum;
}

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
  const GRect box =
      size_ == kSelection ? MeasureSelected(page, place) : page.GetBox(kBackgroundBoxes[size_ - kMediaBox], true);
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

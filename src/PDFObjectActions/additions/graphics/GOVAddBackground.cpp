/*
 * Puts a filled rectangle beneath page content, sized by the selected objects or by a page box.
 * AddAtBeginPage finds the box and the place in the content first, then builds, colours and
 * inserts the path. For a selection it goes in just before the area's first object, so it still
 * covers what is painted earlier; for a page box it goes to 0, behind everything. The colour made
 * for the document is kept for later pages until EndRun.
 */
#include "PDFObjectActions/additions/graphics/GOVAddBackground.h"

#include <algorithm>

#include "PDFObjectActions/selectors/pages/GOVSelectPageIfObjSel.h"
#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/bounds/GOVSelectedArea.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// The index is size_ - kMediaBox, so the order must follow BoxSize: kTrimBox is 3 and takes entry
// 2. Changing only one of the two would pick the wrong box.
constexpr GOPage::PageBoxType kBackgroundBoxes[] = {GOPage::kMediaBox, GOPage::kCropBox, GOPage::kTrimBox,
                                                    GOPage::kBleedBox, GOPage::kArtBox};

// A tag around both neighbours goes on through it, since its number may stand only once on a page.
void ContinueTag(const GOContentObject& before, const GOContentObject& behind, GOPath& background) {
  const GOMarkedContentSequence &outer = before.GetMarkedContent(), &marks = behind.GetMarkedContent();
  GOMarkedContentSequence common;
  for (std::int32_t i = 0; i < std::min(outer.GetCount(), marks.GetCount()); ++i) {
    // Only the shared beginning counts: A B C before and A B D behind give A B.
    if (!GOMarkedContentProperty::IsEqual(*outer[i], *marks[i])) break;
    common.Append(marks[i]);
  }
  background.SetMarkedContentSequence(common);
  if (!GOIsTagged(background)) background.SetMarkedContentSequence({});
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
    // When the fields are not read, both values are set here, so nothing of an earlier state
    // remains. The colour without a space turns into Gray(1) below.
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
  // Any other number would index outside kBackgroundBoxes.
  if (size_ < kSelection || size_ > kArtBox) return kUnchanged;
  page.RequireWholeContent();
  std::int32_t place = 0;
  GRect box;
  if (size_ == kSelection) {
    // What is hidden must not count: the background would cover what lies beside it.
    const GOVSelectedArea area(page, page.GetBox(GOPage::kMediaBox));
    box = area.box;
    place = area.first;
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
  GOContent& content = *page.GetContent();
  // At place 0 there is no object before the background, so no tag can enclose it from both sides.
  if (place > 0) ContinueTag(content.GetObjectAt(place - 1), content.GetObjectAt(place), *background);
  added.Append(&content.InsertObject(place, std::move(background)));
  return Changed();
}

const GOVRegistration<GOVAddBackground> kRegisterAddBackground;

/*
 * Works out one pair of factors for a page, scales its boxes with it, and then treats the content
 * as the hint asks. The factors come from the displayed size of the chosen box, so a turned page
 * is measured as the reader sees it, and the matrix is converted to the space of the page before
 * use. The cases that leave the page unchanged are decided before the first box is written. After
 * that the order counts: hidden parts and inner boxes are recorded, the boxes are scaled, and the
 * content follows.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeScaleEntirePage.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/fixes/pages/GOVChangeTransformPage.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVPageFrame.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVChangeScaleEntirePage::GOVChangeScaleEntirePage(GOPage::PageBoxType box, double width, double height, Hint hint,
                                                   bool scaleContent, Mode mode)
    : GOVClass({.id = 4303,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage}),
      box_(box),
      hint_(hint),
      scaleContent_(scaleContent),
      mode_(mode) {
  (mode == kRelative ? factors_ : size_) = {width, height};
  Ready();
}

void GOVChangeScaleEntirePage::Fields(GOVFields& f) {
  if (f.IsReading())
    box_ = GOPage::kCropBox, size_ = {kUsualSide, kUsualSide}, factors_ = {1, 1}, hint_ = kKeepProportions;
  f("SourceBox", 1, box_);
  f("TargetPageWidth", 2, size_.width);
  f("TargetPageheight", 3, size_.height);
  f("ScaleHint", 4, hint_);
  f("ScaleContent", 5, scaleContent_, 2, true);
  f("ScaleMode", mode_);
  f("TargetPageWidthPercent", factors_.width);
  f("TargetPageHeightPercent", factors_.height);
  // Only the version tells the mode.
  const bool hasFactors = f.Since(3, mode_ == kRelative);
  if (f.IsReading()) mode_ = hasFactors ? kRelative : kAbsolute;
  if (!hasFactors) return;
  f(6, factors_.width);
  f(7, factors_.height);
}

void GOVChangeScaleEntirePage::CreateMessages() {
  Constant("BoxType", GOVBoxTexts::Word(box_));
  Constant("RequiredDimensions", GOVValue::Length(size_));
  Constant("ScaleContent", scaleContent_ ? kPageWord : kBoxesWord);
  FailureMessage(GOVBoxTexts::kFailed).Constant("BoxType", GOVBoxTexts::Word(box_));
}

GOVEdit::Result GOVChangeScaleEntirePage::ChangeBeginPage(GOPage& page) {
  constexpr double kTolerance = 0.001;
  const GOPage::PageBoxType box = GOVFindShownBox(page, box_);
  const GRect stored = page.GetBox(box, true), shown = page.GetBox(box, true, GOPage::kDisplaySpace);
  const GSize size = GOVBoxTests::GetSize(shown);
  // For a box displayed as 200 x 100 and a target of 100 x 100 the factors are 0.5 and 1.
  // kKeepProportions takes the smaller one for both, giving 100 x 50, while the other hints give
  // 100 x 100.
  GSize by = mode_ == kRelative ? factors_ : GSize{size_.width / size.width, size_.height / size.height};
  const double smaller = std::min(by.width, by.height);
  if (!(smaller > 0)) Failure(GOVBoxTexts::kFailed);  // a job ticket may order no size
  if (hint_ == kKeepProportions) by = {smaller, smaller};
  const GMatrix matrix = GOVTransformPage::FromDisplay(
      page, GMatrix::TransformAboutPoint(GMatrix::Scaling(by.width, by.height), {shown.x0, shown.y0}));
  // A side of zero length can make an infinite factor, which passes for a positive one, so the
  // size is tested as well.
  if (!(smaller > 0 && size.width > 0 && size.height > 0) || !GOVTransformPage::IsUsable(matrix)) return kUnchanged;
  if (std::fabs(by.width - 1) <= kTolerance && std::fabs(by.height - 1) <= kTolerance) return kUnchanged;

  if (scaleContent_) page.RequireWholeContent();
  const bool hasMargins = scaleContent_ && hint_ == kKeepContentProportions;
  if (hasMargins) GOVPageFrame(page).KeepHidden(page, box_);
  const GOVTransformPage::InnerBoxes inner(page, box, GOVTransformPage::InnerBoxes::kSmaller);
  // The media box comes last, so the others are read while it still has its old size.
  for (const auto type : {GOPage::kBleedBox, GOPage::kTrimBox, GOPage::kArtBox, GOPage::kCropBox, GOPage::kMediaBox}) {
    const bool isShown = GOVBoxTests::HasArea(page.GetBox(type, true));
    GRect box = page.GetBox(type, isShown);
    if (page.HasBox(type) && GOVBoxTests::HasArea(box)) page.SetBox(type, box.Transform(matrix), false);
  }
  if (hasMargins) {
    // The boxes have their new size by now, and this centres the content in it. When 200 x 100 is
    // made 100 x 100, the content is scaled by 0.5 to 100 x 50, and 25 remain above and below. The
    // old box is the reference, so the content isn't measured.
    GOVChangeTransformPage centred(smaller, smaller, GPositionSupport::kCentre, box_, false, false);
    centred.SetReferenceRect(stored);
    const GMatrix move = centred.GetMatrix(page);
    centred.Transform(page);
    inner.Move(page, move);
  } else if (scaleContent_ && (hint_ == kKeepProportions || hint_ == kStretch)) {
    GOVTransformPage::MoveContent(page, matrix);
  }
  return Changed();
}

const GOVRegistration<GOVChangeScaleEntirePage> kRegisterChangeScaleEntirePage;

/*
 * Turns path segments given in display coordinates into stroked or filled paths in a page's
 * content, and works out where marks of the two styles lie. Begin has to run before anything is
 * drawn, because it sets the content, the list of added objects, the matrix and the two colours
 * that the drawing methods use. Stroking and filling both end in Emit, which gives each path its
 * matrix and flag and records it. The functions for places are static and read only the page's
 * boxes, so they need no Begin.
 */
#include "PDFObjectActions/additions/marks/GOPrinterMarkPainter.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

constexpr double kMarkWidth = 0.25;
constexpr double kUnderlayWidths[] = {1.25, 0.65};  // by style
constexpr double kQuarkXPressSmoothness = 0.001;
constexpr double kQuarkXPressMargin = 23;
constexpr double kInDesignTarget = 12, kInDesignDistance = 13.5;        // of its centre from the trim box
constexpr double kQuarkXPressTarget = 14, kQuarkXPressTargetSide = 28;  // the long side runs along the trim box

// Edges that coincide count as held, so a bleed box exactly 23 points outside the trim box still
// fits the frame around it.
bool Holds(const GRect& outer, const GRect& inner) {
  return inner.x0 >= outer.x0 && inner.x1 <= outer.x1 && inner.y0 >= outer.y0 && inner.y1 <= outer.y1;
}

}  // namespace

GOColor GOPrinterMarkPainter::MakeRegistrationColor(const GADoc& doc, double tint) {
  constexpr double kBlack = 0;  // at full tint, where the alternate space has to stand in
  const GOColorSpaceRef all =
      GOObjectFactory::GetInstance()->CreateGraySeparationSpace(doc, GBuffer(GOColorantNames::kAll), kBlack);
  return GOColor(all, std::make_unique<GOTintValue>(tint));
}

void GOPrinterMarkPainter::Begin(GOPage& page, GOVAdd::Added& added) {
  page.RequireWholeContent();
  content_ = page.GetContent();
  added_ = &added;
  // Shapes arrive in display space, so each path needs the way back to the page's own space.
  toPage_ = page.GetDefaultMatrix().GetInverse();
  // The colours use a colour space made for one document, so they last from page to page until
  // another document comes. What belongs to the page has to be set above this return.
  if (document_ == &page.GetDocument()) return;
  document_ = &page.GetDocument();
  ink_ = MakeRegistrationColor(document_->GetGADocRefConst(), 1);
  paper_ = GOColor(ink_.GetColorSpace(), std::make_unique<GOTintValue>(0));
}

// Paths are painted in the order of these calls, so a later one covers an earlier one. The content
// takes ownership; the list only gets the address of the object there.
void GOPrinterMarkPainter::Emit(std::unique_ptr<GOPath> path) {
  path->SetMatrix(toPage_);
  path->SetFlags(kGOVLastAdded);
  added_->Append(&content_->AppendObject(std::move(path)));
}

void GOPrinterMarkPainter::Stroke(const GPathData& shape, GOPrinterMarkStyle style, const GOColor& color,
                                  bool underlay) {
  std::unique_ptr<GOPath> path = GOPath::GOPathFromSegments({}, shape);
  path->SetStroked(true);
  path->SetStrokeColor(color);
  // The wider line leaves a rim without ink on both sides of the mark: (1.25 - 0.25) / 2 = 0.5
  // points for InDesign, 0.2 for QuarkXPress.
  path->SetLineWidth(underlay ? kUnderlayWidths[style] : kMarkWidth);
  if (style == kGOInDesignMarks) {
    path->SetStrokeAdjustment(kGOAdjustmentOn);
  } else {
    path->SetSmoothness(kQuarkXPressSmoothness);
  }
  Emit(std::move(path));
}

void GOPrinterMarkPainter::Fill(const GPathData& shape, bool withInk) {
  std::unique_ptr<GOPath> path = GOPath::GOPathFromSegments({}, shape);
  path->SetFillMode(kGONonzero);
  path->SetFillColor(withInk ? ink_ : paper_);
  Emit(std::move(path));
}

std::array<GRect, 4> GOPrinterMarkPainter::GetTargets(const GOPage& page, GOPrinterMarkStyle style) {
  const GRect trim = page.GetBox(GOPage::kTrimBox, false, GOPage::kDisplaySpace);
  const bool isInDesign = style == kGOInDesignMarks;
  // For a trim box from 0 to 800 in height, the upper InDesign target is centred at 813.5 and
  // reaches from 807.5 to 819.5. A QuarkXPress target is centred 7 points inside the frame, so
  // that its outer edge lies on the frame.
  const GRect centres = isInDesign ? GOVBoxTests::Grow(trim, kInDesignDistance)
                                   : GOVBoxTests::Grow(GetQuarkXPressFrame(page), -kQuarkXPressTarget / 2);
  const double across = (isInDesign ? kInDesignTarget : kQuarkXPressTarget) / 2;
  const double along = (isInDesign ? kInDesignTarget : kQuarkXPressTargetSide) / 2;
  const double x = (trim.x0 + trim.x1) / 2, y = (trim.y0 + trim.y1) / 2;
  const auto lying = [&](double at) { return GRect{x - along, at - across, x + along, at + across}; };
  const auto upright = [&](double at) { return GRect{at - across, y - along, at + across, y + along}; };
  return {lying(centres.y1), lying(centres.y0), upright(centres.x0), upright(centres.x1)};
}

GRect GOPrinterMarkPainter::GetQuarkXPressFrame(const GOPage& page) {
  constexpr GOPage::BoxMode kShown = GOPage::kDisplaySpace;
  const GRect bleed = GOVGetShownBox(page, GOPage::kBleedBox, false, kShown);
  const GRect media = page.GetBox(GOPage::kMediaBox, false, kShown);
  const GRect trim = page.GetBox(GOPage::kTrimBox, false, kShown);
  const GRect aroundTrim = GOVBoxTests::Grow(trim, kQuarkXPressMargin);
  // Otherwise the frame moves out to 23 points beyond the bleed box, is cut to the media box, and
  // is then widened again to at least 14 points around the trim box.
  if (!Holds(aroundTrim, bleed)) return aroundTrim;
  // Marks never lie on the artwork: where the sheet has no room for them, its edge cuts them off.
  return media.Intersect(GOVBoxTests::Grow(bleed, kQuarkXPressMargin))
      .AddRect(GOVBoxTests::Grow(trim, kQuarkXPressTarget));
}

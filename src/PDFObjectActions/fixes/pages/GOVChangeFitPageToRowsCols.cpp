/*
 * Measures the shown box as displayed, works out for each checked direction how far it is from a
 * whole number of cells, and moves the upper and right edges of the page's boxes by that much. The
 * content is then scaled to fit, and the smaller boxes inside follow with the same matrix. What
 * depends on the old box is recorded before the boxes are resized.
 */
#include "PDFObjectActions/fixes/pages/GOVChangeFitPageToRowsCols.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/fixes/pages/GOVChangeTransformPage.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVPageFrame.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

// To the most cells that fit, at least one. A page that was only rounded down keeps its last one.
double GrowthToGrid(double length, double cell, double spacing) {
  if (!GOVPageGrid::Misses(length, cell, spacing)) return 0;
  if (length < cell) return cell - length;
  // What is left after the first cell and all further pairs of spacing and cell: a length of 250
  // with cells of 100 and spacing of 10 leaves 40, so it shrinks to 210, which is two cells and
  // one gap.
  const double rest = std::fmod(length - cell, cell + spacing);
  const double missing = cell + spacing - rest;
  return missing <= GOVBoxTests::kBoxRounding ? missing : -rest;
}

}  // namespace

GOVChangeFitPageToRowsCols::GOVChangeFitPageToRowsCols(const GOVPageGrid& grid)
    : GOVClass({.id = 3169,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage}),
      grid_(grid) {
  Ready();
}

void GOVChangeFitPageToRowsCols::Fields(GOVFields& f) {
  f("FitToColumns", 1, grid_.checkWidth);
  f("FitToRows", 2, grid_.checkHeight);
  f("ColumnWidth", 3, grid_.columnWidth);
  f("ColumnSpacing", 4, grid_.columnSpacing);
  f("RowHeight", 5, grid_.rowHeight);
  f("RowSpacing", 6, grid_.rowSpacing);
  double unread = GOVPageGrid::kTolerance;
  // Tag 7 carries the fixed tolerance; a value read from it stays in this local and has no effect.
  f(7, unread);
  std::int32_t box = grid_.box;
  f("PageBoxType", 8, box);
  grid_.box = static_cast<GOPage::PageBoxType>(box);
}

void GOVChangeFitPageToRowsCols::CreateMessages() {
  Constant("FitToColumns", grid_.checkWidth);
  Constant("FitToRows", grid_.checkHeight);
  Constant("ColumnWidth", GOVValue::Length(grid_.columnWidth));
  Constant("ColumnSpacing", GOVValue::Length(grid_.columnSpacing));
  Constant("RowHeight", GOVValue::Length(grid_.rowHeight));
  Constant("RowSpacing", GOVValue::Length(grid_.rowSpacing));
  Constant("PageBoxType", GOVBoxTexts::Word(grid_.box));
}

GOVEdit::Result GOVChangeFitPageToRowsCols::ChangeBeginPage(GOPage& page) {
  const GSize size = GOVBoxTests::GetSize(GOVGetShownBox(page, grid_.box, true, GOPage::kDisplaySpace));
  double dx = grid_.checkWidth ? GrowthToGrid(size.width, grid_.columnWidth, grid_.columnSpacing) : 0;
  double dy = grid_.checkHeight ? GrowthToGrid(size.height, grid_.rowHeight, grid_.rowSpacing) : 0;
  if (dx == 0 && dy == 0) return kUnchanged;
  // The sizes were taken as displayed, but the boxes below are in the page's own axes: at 90 or
  // 270 degrees a change of width moves y1.
  if (page.GetRotation() % 180 != 0) std::swap(dx, dy);

  page.RequireWholeContent();
  GOVPageFrame(page).KeepHidden(page, grid_.box);
  const GRect old = GOVGetShownBox(page, grid_.box, true);
  const GOVTransformPage::InnerBoxes inner(page, GOVFindShownBox(page, grid_.box),
                                           GOVTransformPage::InnerBoxes::kSmaller);
  for (const GOPage::PageBoxType type : GOVTransformPage::kAllBoxes) {
    GRect box = page.GetBox(type);
    if (!page.HasBox(type) || !GOVBoxTests::HasArea(box)) continue;
    // The lower left corner stays. A change of -40 with a user unit of 2 moves the edge by -20,
    // and a box narrower than that ends at zero width instead of turning inside out.
    box.x1 = std::max(box.x0, box.x1 + dx / page.GetUserUnit());
    box.y1 = std::max(box.y0, box.y1 + dy / page.GetUserUnit());
    page.SetBox(type, box, false);
  }
  const GOVChangeTransformPage fit(GOVChangeTransformPage::kScaleToFit, GPositionSupport::kCentre, old, grid_.box,
                                   false);
  // Taken before the content is transformed, so that the inner boxes get the matrix that fits the
  // page as resized.
  const GMatrix matrix = fit.GetMatrix(page);
  fit.Transform(page);
  inner.Move(page, matrix);
  return Changed();
}

const GOVRegistration<GOVChangeFitPageToRowsCols> kRegisterChangeFitPageToRowsCols;

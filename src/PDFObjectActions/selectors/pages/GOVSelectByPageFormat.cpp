/*
 * Finds pages whose shown box cannot be divided into whole columns or rows with spacing between
 * them. Judge measures the box in display space and asks Misses for each direction that is
 * switched on; one miss selects the page.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectByPageFormat.h"

#include <cmath>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

bool GOVPageGrid::Misses(double length, double cell, double spacing) {
  if (cell <= 0 || spacing < 0) return false;
  const GOVComparator less = GOVBoxTests::Coordinates(GComparatorBase::Less, kTolerance);
  const GOVComparator greater = GOVBoxTests::Coordinates(GComparatorBase::Greater, kTolerance);
  // A length below one cell must be caught here: std::fmod would give a negative rest, which the
  // last test takes for a fit.
  if (less.Compare(length - cell, 0)) return true;
  // There is one spacing fewer than cells, so one cell is taken off first. With cells of 100 and a
  // spacing of 10, a length of 320 leaves 220, two pitches of 110; 330 leaves a rest of 10 and
  // misses.
  const double pitch = cell + spacing, rest = std::fmod(length - cell, pitch);
  // A rest just under a full pitch is a fit as well: 319.9 leaves a rest of 109.9, within the
  // tolerance of 110.
  return greater.Compare(rest, 0) && less.Compare(rest, pitch);
}

GOVPageGrid GOVPageGrid::WithRowsOf(const GOVPageGrid& other) const {
  // The values follow the order of the struct's members. The box stays that of this grid.
  return {columnWidth, columnSpacing, other.rowHeight, other.rowSpacing, checkWidth, other.checkHeight, box};
}

GOVSelectByPageFormat::GOVSelectByPageFormat(const GOVPageGrid& grid)
    : GOVClass({.id = 4223, .certify = GOVCertify::kPageProperties, .barrier = GOVBarrier::kShares}), grid_(grid) {
  Ready();
}

void GOVSelectByPageFormat::Fields(GOVFields& f) {
  f("ColumnWidth", 1, grid_.columnWidth);
  f("ColumnSpacing", 2, grid_.columnSpacing);
  f("RowHeight", 3, grid_.rowHeight);
  f("RowSpacing", 4, grid_.rowSpacing);
  f("CheckHeight", 5, grid_.checkHeight);
  f("CheckWidth", 6, grid_.checkWidth);
  f("PageBox", 7, grid_.box);
}

bool GOVSelectByPageFormat::Judge(GOPage& page) {
  const GSize size = GOVBoxTests::GetSize(GOVGetShownBox(page, grid_.box, true, GOPage::kDisplaySpace));
  return (grid_.checkWidth && GOVPageGrid::Misses(size.width, grid_.columnWidth, grid_.columnSpacing)) ||
         (grid_.checkHeight && GOVPageGrid::Misses(size.height, grid_.rowHeight, grid_.rowSpacing));
}

const GOVRegistration<GOVSelectByPageFormat> kRegisterSelectByPageFormat;

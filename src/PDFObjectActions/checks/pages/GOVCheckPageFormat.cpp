/*
 * Reports pages that do not match a grid of columns and rows. The selector is built from the grid
 * and handed to the base, and CreateMessages reads the grid back from it for the texts.
 */
#include "PDFObjectActions/checks/pages/GOVCheckPageFormat.h"

#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVCheckPageFormat::GOVCheckPageFormat(const GOVPageGrid& grid)
    : GOVClass({.id = 3123,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares},
               std::make_unique<GOVSelectByPageFormat>(grid)) {
  Ready();
}

void GOVCheckPageFormat::CreateMessages() {
  // The grid is taken from the selector, so the message shows the values that the selector holds.
  const GOVPageGrid& grid = GetOwnSelector().GetGrid();
  Constant("ColumnWidth", GOVValue::Length(grid.columnWidth));
  Constant("ColumnSpacing", GOVValue::Length(grid.columnSpacing));
  Constant("RowHeight", GOVValue::Length(grid.rowHeight));
  Constant("RowSpacing", GOVValue::Length(grid.rowSpacing));
  Constant("TypeOfBox", GOVBoxTexts::Word(grid.box));
  // Equal flags, both on or both off, give "columns or rows". With just checkWidth on it is
  // "columns", with just checkHeight on it is "rows".
  Constant("ColumnsOrRows", grid.checkWidth == grid.checkHeight ? kColumnsOrRows : grid.checkWidth ? kColumns : kRows);
}

const GOVRegistration<GOVCheckPageFormat> kRegisterCheckPageFormat;

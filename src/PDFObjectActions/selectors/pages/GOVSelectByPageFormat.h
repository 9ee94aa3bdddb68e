#pragma once

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// A format of columns and rows, with the box that is to fit it.
struct GOVPageGrid {
  double columnWidth = 1, columnSpacing = 0, rowHeight = 1, rowSpacing = 0;
  bool checkWidth = true, checkHeight = true;
  GOPage::PageBoxType box = GOPage::kMediaBox;

  static constexpr double kTolerance = 0.25;
  // Whether the length is no whole number of cells. False for a grid that makes no sense.
  static bool Misses(double length, double cell, double spacing);
  // These columns with the rows of another: a fix scales the content, which would fill neither after one for each.
  GOVPageGrid WithRowsOf(const GOVPageGrid& other) const;
};

// Selects the pages, with all on them, whose box as displayed is no whole number of columns wide or of rows high.
class GOVSelectByPageFormat final : public GOVClass<GOVSelectByPageFormat, GOVPageAnswer> {
 public:
  explicit GOVSelectByPageFormat(const GOVPageGrid& grid = {});

  const GOVPageGrid& GetGrid() const { return grid_; }
  bool Judge(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override;

  GOVPageGrid grid_;
};

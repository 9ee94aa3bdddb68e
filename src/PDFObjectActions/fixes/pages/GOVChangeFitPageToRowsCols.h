#pragma once

#include "PDFObjectActions/selectors/pages/GOVSelectByPageFormat.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Makes a box a whole number of columns wide and of rows high, with the other boxes, and fits the content into the
// page.
class GOVChangeFitPageToRowsCols final : public GOVClass<GOVChangeFitPageToRowsCols, GOVDefaultChange> {
 public:
  explicit GOVChangeFitPageToRowsCols(const GOVPageGrid& grid = {0, 0, 0, 0, false, false});

  Result ChangeBeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  static inline const GText kName{405388, "Change page format"};
  static inline const GText kFinding{4308468, "Changed page format"};
  static inline const GText kReadout{308468, "Changed page format"};

  GOVPageGrid grid_;
};

/*
 * Declares the page format check, which keeps no fields of its own: the grid lives in the
 * selector, and the base is the forwarding template around it. The class itself adds the texts and
 * the reading of old entries.
 */
#pragma once

#include "PDFObjectActions/selectors/pages/GOVSelectByPageFormat.h"
#include "PDFObjectActions/support/GOVForwardToSelector.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the pages that do not fit a format of columns and rows.
class GOVCheckPageFormat final
    : public GOVClass<GOVCheckPageFormat, GOVForwardToSelector<GOVSelectByPageFormat, GOVFindSelected<GOVAt::kPage>>> {
 public:
  explicit GOVCheckPageFormat(const GOVPageGrid& grid = {});

 private:
  void CreateMessages() override;
  // The readout has no placeholders, so an old entry yields the same sentence whichever direction
  // was checked.
  void InterpretEntry(GOVOldEntry& entry) override { entry.PutCounted(kReadout.ToString()); }

  static inline const GText kName{492220, "Check page format"};
  static inline const GText kFinding{4311001, "Page doesn't fit multiple of %ColumnsOrRows% (based on %TypeOfBox%)"};
  // CreateMessages puts one of these three into %ColumnsOrRows%.
  static inline const GText kColumnsOrRows{4309578, "columns or rows"};
  static inline const GText kColumns{4309579, "columns"};
  static inline const GText kRows{4309580, "rows"};
  static inline const GText kReadout{308416, "Page doesn't fit multiple of columns or rows"};
};

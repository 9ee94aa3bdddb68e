#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives the strokes of paths and texts one dash pattern, in the units of the page. Type 3 glyphs are left alone: their
// units are not the page's.
class GOVChangeDash final : public GOVClass<GOVChangeDash, GOVDefaultChange> {
 public:
  explicit GOVChangeDash(const GTable<double>& lengths = {}, double phase = 0);
  Result ChangePath(GOPath& path) override;
  Result ChangeText(GOText& text) override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  template <class Element>
  Result Change(Element& element);

  static inline const GText kName{400145, "Change dash pattern"};
  static inline const GText kFinding{4308135, "Changed dash pattern"};
  static inline const GText kReadout{308135, "Changed dash pattern"};

  GTable<double> lengths_;
  double phase_;
};

// Draws stroked paths that are scaled unevenly or skewed in the coordinates of their content, so that their strokes
// become equally wide in all directions.
class GOVChangePathDrawingSpace final : public GOVClass<GOVChangePathDrawingSpace, GOVDefaultChange> {
 public:
  GOVChangePathDrawingSpace();
  Result ChangePath(GOPath& path) override;

 private:
  static inline const GText kName{473330, "Normalize line weight"};
  static inline const GText kFinding{4310526, "Normalized the line weight of a path"};
};

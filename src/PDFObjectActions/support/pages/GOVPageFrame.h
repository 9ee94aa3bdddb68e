#pragma once

#include <optional>

#include "PDFObjectLayer/page/GOPage.h"

class GOElement;

// Where a page ends, as it is before any of its boxes changes. It alone tells what lies on the page, what is its bleed
// or a printer's mark, and what somebody cropped off. All is in the page's user space.
struct GOVPageFrame {
  explicit GOVPageFrame(const GOPage& page);

  // Whether the outer box lies around the other one, no farther from it than bleed reaches. It `MakesBleed` when it is
  // larger, too.
  bool IsBleedOf(const GRect& outer, const GRect& inner) const;
  bool MakesBleed(const GRect& outer, const GRect& inner) const;
  // Whether somebody cropped the page after this box was drawn: the crop box cuts more than bleed off it.
  bool IsCropped(const GRect& box) const;
  // Looks beyond what is shown for trim marks, which may still be drawn there when the sheet itself was cut down.
  void FindHiddenMarks(GOPage& page);
  // Whether the page hides more than bleed. One that ends within a bleed box beyond which the sheet goes on does, too.
  bool HidesPart() const;
  // Whether an element of the current content is a mark there, of which an end may show.
  bool HidesMark(const GOElement& element) const;

  // For a page that is about to get larger in this box: what lay beyond its edge stays hidden, but for bleed, which is
  // up to 10 mm of what reaches over it. A page without a trim box that somebody cropped has none. A sheet keeps its
  // marks where the crop box goes on hiding them.
  void KeepHidden(GOPage& page, GOPage::PageBoxType growing) const;
  // For one whose content is about to move in its crop box by this matrix: the same, but marks stay where they are.
  // Unless it `showsBleed`, what ran off an edge and now moves away from it ends there.
  void KeepHiddenAndMarks(GOPage& page, const GMatrix& move, bool showsBleed) const;
  // For one whose content is about to move by this matrix on a sheet that shows its marks: only these stay.
  void KeepMarks(GOPage& page, const GMatrix& move) const;

  GRect sheet, crop;
  std::optional<GRect> trim, bleed;  // where they show some of the page
  double mostBleed;                  // a little over 10 mm
  bool hidesMarks = false;           // none were looked for
};

#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

class GODocument;
class GOPage;
class GOPath;

// The look of marks, after two layout programs. Both have the numbers of settings.
enum GOPrinterMarkStyle : std::int32_t { kGOInDesignMarks = 0, kGOQuarkXPressMarks = 1 };

// Draws printer's marks in front of a page, in ink on every plate. Beneath each line lies a wider one without ink, so
// that the mark shows on whatever is there. All places are those on the page as it is shown, in points. It is a
// visitor's working state for a run: the colours are made once for a document.
class GOPrinterMarkPainter {
 public:
  // Both for one page; they stay borrowed.
  void Begin(GOPage& page, GOVAdd::Added& added);

  // Each takes the segments of one path. The first draws the wider line, the second the mark itself.
  void DrawUnderlay(const GPathData& shape, GOPrinterMarkStyle style) { Stroke(shape, style, paper_, true); }
  void DrawMark(const GPathData& shape, GOPrinterMarkStyle style) { Stroke(shape, style, ink_, false); }
  void DrawBoth(const GPathData& shape, GOPrinterMarkStyle style) {
    DrawUnderlay(shape, style);
    DrawMark(shape, style);
  }
  // A thin line in no ink, over what is filled.
  void DrawInverse(const GPathData& shape, GOPrinterMarkStyle style) { Stroke(shape, style, paper_, false); }
  void Fill(const GPathData& shape, bool withInk);

  // Where the registration marks of a page go: beyond the top, the bottom, the left and the right of its trim box.
  static std::array<GRect, 4> GetTargets(const GOPage& page, GOPrinterMarkStyle style);
  // The outer ends of the marks in the style of QuarkXPress.
  static GRect GetQuarkXPressFrame(const GOPage& page);

  // "All" at this tint.
  static GOColor MakeRegistrationColor(const GADoc& doc, double tint);

 private:
  void Stroke(const GPathData& shape, GOPrinterMarkStyle style, const GOColor& color, bool underlay);
  void Emit(std::unique_ptr<GOPath> path);

  GOContent* content_ = nullptr;
  GOVAdd::Added* added_ = nullptr;
  const GODocument* document_ = nullptr;
  GOColor ink_, paper_;
  GMatrix toPage_;
};

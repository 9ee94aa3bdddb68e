#pragma once

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "ReportGenerationLayer/document/GotPageBoxDiagram.h"

class GOContent;

struct GrPageBoxStyle {
  GSharedObject<GOFontResource> font;  // of the report
  double fontSize = 10;                // more than 12.5 does not fit between the edges, and is not used
  GotPageBoxSet::ForEachBox<GOColor> boxColors;
  GOColor dimensionColor, labelBackground;
};

// Appends the drawing to the content, centred at the top of the target, and tells the y of its lower edge. It shrinks
// to the target's width, and where that is allowed to its height. False, with nothing drawn, when it is too high.
bool DrawPageBoxDiagram(const GotPageBoxDiagram& diagram, GOContent& content, const GRect& target, bool allowShrinking,
                        const GrPageBoxStyle& style, double& bottom);

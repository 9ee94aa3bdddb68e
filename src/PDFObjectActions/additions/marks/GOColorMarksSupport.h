#pragma once

#include <vector>

#include "FontLayer/fonts/GFFont.h"
#include "PDFObjectActions/support/GOVPlacement.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectLayer/content/GOContent.h"

class GOVTextCreator;

// Makes patches and names of colour plates for one page. Sizes are points of the page as displayed, and so is the
// place.
namespace GOColorMarksSupport {

struct Style {
  enum Layout : std::int32_t { kStack, kReflow, kRow, kSamePlace };

  Layout layout = kRow;
  double rotation = 0;  // degrees
  GPositionSupport::Placement placement;

  // Squares, one for each tint of a plate. A size of 0 makes none.
  double patchSize = 0;
  bool outlinePatches = false;
  GTable<double> tints = {1.0};
  bool repeat = false;  // until the side of the page box is full

  // Names, with somebody who can make texts.
  GOVTextCreator* texts = nullptr;
  GFFont font = {};
  double fontSize = 12;
  bool namesInColor = false;
};

// Drops "None" and "All", on request the process plates too, and sorts: process plates first.
void ArrangePlates(GOPlateNames& plates, bool excludeProcess);

// False when a name can't be written; then there are no marks. Each is marked as added last.
bool BuildColorMarks(GOPage& page, const GOPlateNames& plates, const Style& style, GOContent::Objects& marks);

}  // namespace GOColorMarksSupport

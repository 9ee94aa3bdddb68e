#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "PDFObjectLayer/page/GOPage.h"

namespace GPositionSupport {

// Where added objects go: a position of theirs on a position of a page box, and an offset from there.
struct Placement {
  GOPage::PageBoxType referenceBox = GOPage::kMediaBox;
  Position referenceBoxAnchor = kCentre;
  Position objectsAnchor = kCentre;
  double xOffset = 0, yOffset = 0;

  // The form in which settings keep it. Reading answers false, and changes nothing, unless all five are there.
  GString ToText() const;
  bool FromText(const GString& text);

  bool operator==(const Placement&) const = default;
};

}  // namespace GPositionSupport

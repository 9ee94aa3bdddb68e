#pragma once

#include <functional>
#include <optional>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"

class GOElement;
class GOSoftMaskDict;

// A gradient and where it lies.
struct GOVPlacedGradient {
  // The first one that an element paints, in its content. A shading counts as a fill.
  static std::optional<GOVPlacedGradient> Find(GOElement& element, GOVSide sides = kGOVBothSides);
  // The one that is all of an element or a group, in its content.
  static std::optional<GOVPlacedGradient> FindAlone(GOElement& element);
  // The one that is all of a mask, in the mask's coordinates.
  static std::optional<GOVPlacedGradient> FindInMask(GOSoftMaskDict& mask);

  // What it lets through as a mask, from 0 to 1; none where it paints nothing, or with inks. The point
  // lies where the gradient does.
  std::optional<double> GetOpacityAt(const GPoint& point) const;

  // In percent of white; none where it paints nothing.
  std::optional<double> GetLightnessAt(const GPoint& point) const;

  // The one color of it that shows in a box; none for several. Browsers and drawing programs fade a color out as a
  // gradient that has it at both ends, or as a function that has it wherever something shows.
  GOColor FindOnlyColor(const GRect& box, const std::function<bool(const GPoint&)>& isShown) const;

  // How far it goes from one edge of its narrowest line to the other: to the side, and up. 0 for what has none.
  GPoint MeasureLines() const;

  // Whether it goes from showing to hiding bit by bit on the page, and not only in a soft rim.
  bool FadesOut(const GMatrix& toPage = {}) const;

  GSharedObject<GOShadingResource> shading;
  GMatrix place;
};

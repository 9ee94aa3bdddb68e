#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/images/GOImageResource.h"

// What the soft mask of a picture lets through, in 255ths: it may have millions of pixels. Empty for a damaged one.
struct GOVMaskSamples {
  explicit GOVMaskSamples(const GOImageResource& mask);

  // One that shows more than half, well within the shape, since most of these lie there.
  std::int64_t FindInner() const;
  // The most that shows near a place of the picture, which may hold letters or other thin lines; `near` is a share of
  // its sides.
  std::uint8_t GetMostNear(const GPoint& place, double near = 0.02) const;
  // What shows at a point of the unit square, as a share; nothing beyond it.
  double GetAt(const GPoint& place) const;
  // Whether more than that shows somewhere in a part of the unit square.
  bool ShowsIn(const GRect& part, double share) const;
  // Around what shows, in the unit square.
  GRect GetShownBox() const;
  // Whether it shows lines thinner than a pixel, which a cut at half its strength would lose.
  bool HasThinLines() const;
  // Whether all of one among so many fields shows by more than half, but by less than `dense`.
  bool HasVeil(std::int32_t columns, std::int32_t rows, double dense) const;

  GOImageSize size;
  std::vector<std::uint8_t> shown;
  std::uint8_t most = 0;
  std::uint8_t steepest = 0;  // from one to the next: little in what is blurred
};

// Office programs and browsers paint a soft shadow as a picture in one color with a mask of its own.
struct GOVShade {
  double most = 1;                       // that the mask of a picture lets through
  std::optional<double> lightness = {};  // of one in a single color, such as a shadow
  bool hasThinLines = false;
  GOColor color = {};  // that one
};

GOVShade GOVReadShade(const GOImageResource& picture);

// What a soft mask lets through that is the same everywhere.
std::optional<double> GOVReadEvenOpacity(const GOImageResource& mask);

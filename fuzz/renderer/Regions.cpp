// A path of any coordinates, filled or stroked in any way: it gives a region, or is refused.

#include <cstdint>
#include <iterator>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/regions/RasterisePath.h"
#include "renderer/GraphicsTools/regions/StrokePath.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  namespace gt = GraphicsTools;
  constexpr double kWild[] = {1e-9, -1e-9, 3e9, -3e9, 3e38, -3e38, 1e300, 0};
  const std::uint8_t* const end = data + size;
  // Gives zeros once the input is used up, so an input of any length describes a whole stroke.
  const auto next = [&] { return data < end ? *data++ : 0; };
  const auto number = [&] {
    const int byte = next();
    // Most bytes give -20 to 152.9, in and around the square of 128. The last eight pick a wild
    // number: 248 % 8 = 0 gives 1e-9.
    return byte < 248 ? byte * 0.7 - 20 : kWild[byte % std::size(kWild)];
  };

  gt::StrokeParams stroke;
  // Keeps a pointer to the stroke, so what is set below still counts. Braces fix the order in
  // which the bytes are taken.
  const gt::PaintSpec spec = {static_cast<gt::PaintMode>(next() % 7), 0.1 + next() / 50.0, &stroke};
  stroke.matrix = {number(), number(), number(), number(), 0, 0};
  stroke.halfWidth = number() / 100;
  stroke.cap = static_cast<gt::StrokeParams::Cap>(next() % 3);
  stroke.join = static_cast<gt::StrokeParams::Join>(next() % 3);
  stroke.miterLimit = number();
  stroke.dashPhase = number();
  stroke.strokeAdjust = next() % 2;
  for (int count = next() % 4; count > 0; --count) stroke.dashArray.push_back(number() / 100);

  gt::RasterPath path;
  // Every turn takes at least one byte, so this ends.
  while (data < end) {
    const int type = next() % 4;
    const GPoint point = {number(), number()};
    // A path has to start with a move, whatever type comes first.
    if (type == gt::RasterPath::kMove || path.IsEmpty()) path.Moveto(point);
    if (type == gt::RasterPath::kLine) path.Lineto(point);
    if (type == gt::RasterPath::kCurve) path.CurvetoV(point, {number(), number()});
    if (type == gt::RasterPath::kClose) path.Closepath();
  }
  try {
    gt::RasterisePath(path, {0, 0, 128, 128}, spec).Compact();
  } catch (const gt::Exception&) {
  }
  return 0;
}

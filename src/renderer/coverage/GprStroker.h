#pragma once

#include <memory>
#include <span>
#include <vector>

#include "renderer/coverage/GIntRect.h"

class GOLineState;
class GprOutline;
class GprRasterizer;
class GprScanlines;

// How a line is drawn; lengths are in the units of the outline. Caps and joins are numbered as in PDF.
struct GprLineSettings {
  enum Cap { kButtCap, kRoundCap, kSquareCap };
  enum Join { kMiterJoin, kRoundJoin, kBevelJoin };

  static GprLineSettings Of(const GOLineState& line);
  // How far the line may reach from its outline.
  double GetReach() const;

  double width = 1;  // 0: the thinnest line
  Cap cap = kButtCap;
  Join join = kMiterJoin;
  double miterLimit = 10;
  std::span<const double> dashes = {};
  double dashPhase = 0;
  double thinnest = 1;  // in pixels
};

// Turns the outline of a path or a glyph into the coverage of its stroke. It keeps its storage from line to line, and
// borrows the rasteriser.
class GprStroker {
 public:
  explicit GprStroker(GprRasterizer& rasterizer);
  ~GprStroker();

  // The stroke is made in the outline's space and then goes through the matrix.
  void Stroke(const GprOutline& outline, const GprLineSettings& line, const GMatrix& matrix, const GIntRect& clip,
              GprScanlines& out);

  // An even number of entries in which no dash that shows is of length 0; none for a pattern that is a solid line.
  static std::vector<double> NormalizeDashes(std::span<const double> dashes, GprLineSettings::Cap cap);

 private:
  struct Generators;
  // The phase lies in 0 to `period`, the sum of all entries.
  void StrokeDashed(std::span<const GPoint> points, bool closed, std::span<const double> dashes, double phase,
                    double period);
  void StrokeDashes(std::span<const GPoint> points, std::span<const double> dashes, double phase, double period);
  // What lies far from the window is left out.
  void StrokeLongFigure(std::span<const GPoint> points, bool closed);
  void StrokeFigure(std::span<const GPoint> points, bool closed);
  bool IsSeen(std::span<const GPoint> points) const;

  GprRasterizer& rasterizer_;
  std::unique_ptr<Generators> generators_;
  std::vector<GPoint> dash_, part_, polygon_;
  std::vector<bool> isNear_;
  GMatrix toDevice_;
  GRect window_;            // the clip with room for the line on all sides
  GMatrix before_, after_;  // the line is widened between the two
  double dotLength_ = 0;    // 0: a figure without length shows nothing
};

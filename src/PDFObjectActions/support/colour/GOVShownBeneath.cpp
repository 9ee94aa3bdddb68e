/*
 * Finds out what overprinting lets show through on a page, and keeps the results until another
 * page is asked for. For light sides that overprint, Render compares the page as it prints with
 * the page without overprint, and SmallPieces tests by geometry the thin lines that are too fine
 * for pixels; IsUnder looks up both. For spot colours beneath overprinting pictures, FindPictures
 * walks the page once and records pictures, opaque covers and spot sides with their painting
 * order, which AnyPictureShowing then compares. FindShownSpots marks the pictures that ShowsSpot
 * reports, and has to run before it. Elements are recognised later by their clipped boxes, so
 * these must not change in between.
 */
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <optional>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "renderer/GprBudget.h"
#include "renderer/coverage/GprOutline.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/coverage/GprScanlines.h"
#include "renderer/coverage/GprStroker.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"
#include "renderer/painting/GprGlyphCache.h"

namespace {

constexpr double kLeastContrast = 0.25;          // less is hardly seen
constexpr std::int64_t kMostTests = 10'000'000;  // of what pictures cover, in a second or two a page

// Black is added to each ink before the sum is taken from white: cyan 255 without black gives red
// 0, green 1 and blue 1. Sums above 255 are held at 0, as 200 and 128 would be.
struct Pixel {
  double red, green, blue;
  explicit Pixel(const std::uint8_t* cmyk)
      : red(Mix(cmyk[0], cmyk[3])), green(Mix(cmyk[1], cmyk[3])), blue(Mix(cmyk[2], cmyk[3])) {}
  static double Mix(std::uint8_t ink, std::uint8_t black) { return std::max(0.0, 1 - (ink + black) / 255.0); }
};

// The weights add up to 1, so black against white gives 1. Yellow against white differs in blue
// alone and gives 0.11, which is below kLeastContrast.
double GetContrast(const std::uint8_t* cmyk, const std::uint8_t* other) {
  const Pixel a(cmyk), b(other);
  return 0.3 * std::abs(a.red - b.red) + 0.59 * std::abs(a.green - b.green) + 0.11 * std::abs(a.blue - b.blue);
}

// From black to white.
std::optional<double> GetLightness(const GOColor& color) {
  // A failed conversion gives nothing, and the callers choose what that means: IsLight takes it as
  // black, most others as white, which then doesn't count as something that can be lost.
  const std::unique_ptr<GOColor> gray =
      GOConvertColorSimple(color, GOSharedDeviceGraySpace(), GOColorUse::kOther, true, false, kGONoIntent);
  return gray && !gray->View().empty() ? std::optional(gray->View()[0]) : std::nullopt;
}

// How light a colour looks through another one that overprints it and spares plates, but for the other's own ink: a
// gray line covers black text, and a tint that of its own spot colour.
double GetLightnessThrough(const GOColor& above, const GOColor& beneath) {
  const std::unique_ptr<GOColor> line = above.CreateConvertedColor(), covered = beneath.CreateConvertedColor();
  // The answer 1 stands for white, and with it ShowsThrough says no. Colours that have no values
  // thus don't count as showing through.
  if (!line || !line->GetValue() || !covered || !covered->GetValue()) return 1;
  GTable<GBuffer> plates = GOColorantNames::GetAll(*line->GetColorSpace());
  // A colour of four values in a space without ink names takes the plates where its value is above
  // 0; plates at 0 are spared.
  if (plates.IsEmpty() && std::ssize(line->View()) == GOCMYKValue::kCount) {
    for (std::size_t i = 0; i < GOCMYKValue::kCount; ++i) {
      if (line->View()[i] > 0) plates.Append(GBuffer(GOColorantNames::kProcess[i]));
    }
  }
  GTable<GBuffer> names;
  GTable<double> tints;
  GOColorantNames::GetPrintingWithTints(*covered->GetColorSpace(), covered->GetValue(), names, tints);
  if (!names.IsEmpty()) {
    for (std::int32_t i = 0; i < names.GetCount(); ++i) {
      // One ink on a spared plate is enough to show the colour, and it then counts with its full
      // lightness, even if others of its inks are covered. When the plates of the line include all
      // inks in use, nothing is left to see.
      if (tints[i] > 0 && !plates.Contains(names[i])) return GetLightness(beneath).value_or(1);
    }
    return 1;
  }
  const std::unique_ptr<GOColor> cmyk =
      GOConvertColorSimple(*covered, GOSharedDeviceCMYKSpace(), GOColorUse::kOther, true, false, kGONoIntent);
  if (!cmyk || std::ssize(cmyk->View()) != GOCMYKValue::kCount) return GetLightness(beneath).value_or(1);
  std::array<double, GOCMYKValue::kCount> inks{};
  for (std::size_t i = 0; i < inks.size(); ++i) {
    // Only the inks on spared plates stay. Of {1, 0, 0, 0.5} beneath a line in Black, {1, 0, 0, 0}
    // is left, and its lightness is the answer.
    if (!plates.Contains(GBuffer(GOColorantNames::kProcess[i]))) inks[i] = cmyk->View()[i];
  }
  return GetLightness(GOColor(GOSharedDeviceCMYKSpace(), inks)).value_or(1);
}

bool Overprints(const GOVPaints& paints, GOVSide side) {
  return paints.HasColor(side) && paints.GetOverprint(side) && paints.GetColor(side).GetValue();
}

bool IsLight(const GOVPaints& paints, GOVSide side) {
  // A side that is no lighter than kLeastContrast differs too little even from black, so covering
  // with it would lose nothing worth counting.
  return GetLightness(paints.GetColor(side)).value_or(0) > kLeastContrast;
}

// Areas are judged by the rendered pixels, and what is thinner by SmallPieces. A text counts only
// by its fill and from 30 points on. Past that test a stroke is taken to belong to a path, so the
// path isn't checked for null.
bool IsArea(const GOVPaints& paints, GOVSide side) {
  constexpr double kLeastSide = 3, kLeastLetters = 30;  // in points
  if (const GOText* const text = paints.GetText())
    return side == kGOVFill && GOVSelectTextPointSize::GetPointSize(*text) >= kLeastLetters;
  if (side == kGOVStroke) return paints.GetPath()->GetTransformedLineWidth() >= kLeastSide;
  const GRect box = paints.GetElement().GetBoundingBox(kGODisplaySpace);
  return std::min(box.GetWidth(), box.GetHeight()) >= kLeastSide;
}

// The shape of anything but a text, on the displayed page.
GprOutline GetShownOutline(const GOVPaints& paints) {
  // An image or another element without a path has the unit square as its shape, and its matrix
  // puts that in place. The scale is set on the outline before any path goes in, because the
  // segments are appended in their own, unscaled coordinates.
  const GMatrix matrix = paints.GetElement().GetMatrix().Then(GOContextStack::GetDisplayMatrix());
  GprOutline own, shown;
  own.Reset(GprLargestScale(matrix));
  if (const GOPath* const path = paints.GetPath()) {
    path->ForEachSegments([&](const GPathData& segments) { own.AppendPath(segments); });
  } else {
    GPathData square;
    square.AppendRectFromBox({0, 0, 1, 1});
    own.AppendPath(square);
  }
  shown.AppendOutline(own, matrix);
  return shown;
}

// `bool test(const GPoint& from, const GPoint& to)` for the straight parts of a figure, until it answers true.
template <class Test>
bool AnyPart(const GprOutline& outline, const GprOutline::Figure& figure, Test test) {
  // A figure of four points has three parts, and a fourth from the last point back to the first if
  // it is closed.
  const std::span<const GPoint> points = outline.GetPoints(figure);
  for (std::size_t i = 1; i < points.size(); ++i) {
    if (test(points[i - 1], points[i])) return true;
  }
  return figure.closed && test(points.back(), points.front());
}

// The root of the determinant is the mean scale of both directions: a matrix that stretches 4
// times one way and not at all the other makes a line of width 1 count as 2.
double GetShownLineWidth(const GOPath& path) {
  const GMatrix matrix = path.GetMatrix().Then(GOContextStack::GetDisplayMatrix());
  return path.GetLineWidth() * std::sqrt(std::abs(matrix.GetDeterminant()));
}

// A negative number narrows the box, which HidesItsBox and AnyPictureShowing use to keep off the
// edges.
GRect Widened(const GRect& box, double by) { return {box.x0 - by, box.y0 - by, box.x1 + by, box.y1 + by}; }

// Leaves the part of a line that lies in the box; false without one.
bool CutLine(GPoint& from, GPoint& to, const GRect& box) {
  // `first` and `last` close in on the part inside, one axis after the other. From (0, 0) to (10,
  // 0) in a box with x from 2 to 6 they become 0.2 and 0.6. A line that runs parallel to two sides
  // can't be cut by them, and is either left as it is or dropped.
  double first = 0, last = 1;  // parts of the way
  const double x = to.x - from.x, y = to.y - from.y;
  const auto cut = [&](double start, double way, double low, double high) {
    if (way == 0) {
      if (start < low || start > high) last = 0;
      return;
    }
    first = std::max(first, ((way > 0 ? low : high) - start) / way);
    last = std::min(last, ((way > 0 ? high : low) - start) / way);
  };
  cut(from.x, x, box.x0, box.x1);
  cut(from.y, y, box.y0, box.y1);
  if (!(first < last)) return false;
  // `to` has to be set first, since both ends are reckoned from the old `from`.
  to = {from.x + last * x, from.y + last * y};
  from = {from.x + first * x, from.y + first * y};
  return true;
}

// The letters and other small or thin pieces that a page has shown so far. What thin lines do to them is too fine for
// the pixels of the whole page.
class SmallPieces {
 public:
  explicit SmallPieces(const GRect& page) : page_(page), near_(page) {}

  void Add(const GOVPaints& paints) {
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      if (!paints.HasColor(side) || !paints.GetColor(side).GetValue()) continue;
      const std::size_t color = FindColor(paints.GetColor(side));
      // The side is mixed with white paper by its opacity: black at an alpha of 0.5 counts as 0.5.
      // What ends up above 0.75 is skipped, because not even white would differ enough from it.
      const double lightness = 1 - paints.GetAlpha(side) * (1 - colors_[color].lightness);
      if (lightness > 1 - kLeastContrast) continue;
      Piece piece{.lightness = lightness, .color = color};
      // Letters are added once, for the first side that is dark enough, and the other side is then
      // not looked at.
      if (const GOText* const text = paints.GetText()) return AddLetters(*text, piece);
      piece.kind = side == kGOVFill ? kShape : kLine;
      const GRect clip = GOVGetClippedBox(paints.GetElement());
      const double reach = side == kGOVStroke ? GetShownLineWidth(*paints.GetPath()) / 2 : 0;
      const GprOutline outline = GetShownOutline(paints);
      for (const GprOutline::Figure& figure : outline.GetFigures()) {
        if (side == kGOVFill) {
          Add(GprOutline::GetBounds(outline.GetPoints(figure)), clip, piece);
          continue;
        }
        // The test answers false throughout, so that AnyPart visits all parts of the figure. With
        // a reach of 0.5, a part from (0, 0) to (20, 0.3) is kept and one to (20, 5) is not.
        AnyPart(outline, figure, [&](const GPoint& from, const GPoint& to) {
          constexpr double kLeastLength = 3;  // shorter ones are mostly parts of curves
          const GRect box = GRect{from.x, from.y, to.x, to.y}.Normalize();
          const double width = box.GetWidth(), height = box.GetHeight();
          // Slanting lines fill little of their boxes.
          if (std::max(width, height) >= kLeastLength && std::min(width, height) <= reach)
            Add(Widened(box, reach), clip, piece);
          return false;
        });
      }
    }
  }

  // Whether a thin line, or an area as thin, would cut some of them if it covered them.
  bool AreCutBy(const GOVPaints& paints, GOVSide side) {
    constexpr double kThinnest = 0.25, kWidest = 6;  // what is wider shows in pixels
    constexpr double kLeastLight = 0.5;              // darker ones, such as red, strike text through
    if (pieces_.empty() || paints.GetText() || GOVLetsBeneathPrint(paints.GetElement())) return false;
    // A stroke of width 0 still shows as a hairline, so it counts with the least width.
    const double lineWidth = side == kGOVStroke ? std::max(kThinnest, GetShownLineWidth(*paints.GetPath())) : 0;
    const std::size_t color = FindColor(paints.GetColor(side));
    const double lightness = colors_[color].lightness;
    if (lineWidth > kWidest || lightness < kLeastLight) return false;
    // One Line serves the whole side, and its loss adds up over the figures and their parts. The
    // clip is widened a little to keep lines that run right along its edge.
    Line line{.clip = Widened(GOVBounds::Cut(GOVGetClippedBox(paints.GetElement()), page_), kThinnest),
              .color = color,
              .lightness = lightness,
              .alpha = paints.GetAlpha(side),
              .width = lineWidth};
    const GprOutline outline = GetShownOutline(paints);
    for (const GprOutline::Figure& figure : outline.GetFigures()) {
      if (side == kGOVStroke) {
        if (AnyPart(outline, figure, [&](const GPoint& from, const GPoint& to) { return Cuts(line, from, to); }))
          return true;
        continue;
      }
      const GRect box = GprOutline::GetBounds(outline.GetPoints(figure));
      // A filled figure is treated as a line along the middle of its box. A box from (0, 10) to
      // (100, 11) is tested as a line of width 1 from (0, 10.5) to (100, 10.5).
      line.width = std::max(kThinnest, std::min(box.GetWidth(), box.GetHeight()));
      if (line.width > kWidest) continue;
      const double x = (box.x0 + box.x1) / 2, y = (box.y0 + box.y1) / 2;
      const bool lies = box.GetWidth() > box.GetHeight();
      if (Cuts(line, lies ? GPoint{box.x0, y} : GPoint{x, box.y0}, lies ? GPoint{box.x1, y} : GPoint{x, box.y1}))
        return true;
    }
    return false;
  }

 private:
  enum Kind { kLetter, kShape, kLine };
  struct Piece {
    GRect box = {};
    double lightness;
    std::size_t color;
    Kind kind = kLetter;
    std::int64_t lastStep = 0;  // that met it
  };
  struct Line {
    GRect clip;
    std::size_t color;
    double lightness, alpha, width;
    double loss = 0;
  };

  struct Color {
    GOColor color;
    double lightness;
  };

  // Its place among the colours; one of many may stand there twice.
  std::size_t FindColor(const GOColor& color) {
    // Only the latest 32 are compared, which keeps a page with very many colours quick; a colour
    // that is entered twice costs no more than another conversion. Entries are not removed or
    // moved, since pieces and `through_` hold their places.
    constexpr std::size_t kMostCompared = 32;
    const std::size_t count = colors_.size();
    for (std::size_t i = 1; i <= std::min(count, kMostCompared); ++i) {
      if (colors_[count - i].color.Equals(color)) return count - i;
    }
    colors_.push_back({color, GetLightness(color).value_or(1)});
    return count;
  }

  bool ShowsThrough(const Line& line, const Piece& piece) {
    // The conversions behind this are slow, so the lightness is worked out once for each pair of
    // places and then looked up.
    const auto [found, isNew] = through_.try_emplace({line.color, piece.color});
    if (isNew) found->second = GetLightnessThrough(colors_[line.color].color, colors_[piece.color].color);
    return line.lightness - found->second >= kLeastContrast;
  }

  void AddLetters(const GOText& text, const Piece& piece) {
    const GMatrix matrix = text.GetMatrix().Then(GOContextStack::GetDisplayMatrix());
    const GRect clip = GOVGetClippedBox(text);
    glyphs_.ForEachGlyph(text, GprLargestScale(matrix), GprGlyphCache::kBecomesFrame,
                         [&](const GprGlyphCache::Glyph& glyph, const GMatrix& toText) {
                           GRect box = glyph.bounds;
                           // A box from -2 to 7 becomes 0 to 7. A glyph that lies wholly below the
                           // baseline keeps its box, which would otherwise turn inside out.
                           if (box.y1 > 0) box.y0 = std::max(box.y0, 0.0);  // an underline cuts no more than tails
                           Add(box.Transform(toText.Then(matrix)), clip, piece);
                         });
  }

  void Add(const GRect& whole, const GRect& clip, const Piece& piece) {
    constexpr double kMostLength = 18, kMostWidth = 3;
    const double width = whole.GetWidth(), height = whole.GetHeight();
    // A piece is dropped when it is both long and wide: 10 by 10 and 100 by 2 are kept, 100 by 10
    // is not. The size is taken before the clip cuts it, so the visible strip of a large shape
    // isn't mistaken for a small piece.
    if (std::max(width, height) > kMostLength && std::min(width, height) > kMostWidth) return;
    const GRect box = GOVBounds::Cut(whole, clip);
    if (box.IsEmpty()) return;
    // The grid gets the place that the piece is about to have, so this must come before push_back.
    near_.Add(static_cast<std::int32_t>(pieces_.size()), box);
    pieces_.push_back(piece);
    pieces_.back().box = box;
  }

  bool Cuts(Line& line, GPoint from, GPoint to) {
    constexpr double kStep = 20, kMostSteps = 64;  // a long slanting line would be near everything
    if (!CutLine(from, to, line.clip)) return false;
    const double length = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
    // A line of 100 points is tested in 5 steps of 20. Beyond 64 steps they get longer instead of
    // more. A line without length gets 0 steps, and the loop doesn't run.
    const double steps = std::min(kMostSteps, std::ceil(length / kStep));
    const double x = (to.x - from.x) / steps, y = (to.y - from.y) / steps;
    for (double i = 0; i < steps; ++i) {
      if (CutsStep(line, {from.x + i * x, from.y + i * y}, {from.x + (i + 1) * x, from.y + (i + 1) * y})) return true;
    }
    return false;
  }

  bool CutsStep(Line& line, const GPoint& from, const GPoint& to) {
    constexpr double kLeastLoss = 3;     // in square points, but for letters
    constexpr double kMostLengths = 36;  // a line that is thinner than this part of a letter leaves it readable
    constexpr std::int64_t kMostTests = 100'000'000;  // a second or two for a page, however crowded a spot is
    // Once the tests of the page are used up, the answer is that nothing more is cut.
    if (tests_ > kMostTests) return false;
    // Counting starts at 1, so that a new piece with its `lastStep` of 0 doesn't look as if it had
    // been met.
    ++step_;
    // A quarter of the width is half of what the line really covers to each side, so pieces that
    // it merely grazes don't count. With a width of 2, a piece that is 0.6 away is left out.
    const double reach = line.width / 4;
    const GRect box{std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x), std::max(from.y, to.y)};
    return near_.AnyNear(Widened(box, reach), [&](std::int32_t number) {
      ++tests_;
      Piece& piece = pieces_[number];
      if (std::exchange(piece.lastStep, step_) == step_) return false;
      // Opacity weakens the effect: a white line over black counts as 0.5 at an alpha of 0.5, but
      // at 0.2 it falls below the least contrast.
      if (line.alpha * (line.lightness - piece.lightness) < kLeastContrast) return false;
      GPoint start = from, end = to;
      if (!CutLine(start, end, Widened(piece.box, reach))) return false;
      const double length = std::hypot(end.x - start.x, end.y - start.y);
      const double width = piece.box.GetWidth(), height = piece.box.GetHeight(), thickness = std::min(width, height);
      // A line of 0.25 points affects letters of up to 9 points, and one of 0.5 those of up to 18.
      // For a small letter one cut is enough, and no loss has to add up.
      const bool isSmall = std::max(width, height) <= kMostLengths * line.width;
      if (isSmall && piece.kind == kLetter) return ShowsThrough(line, piece);
      const bool isCut = isSmall && piece.kind == kShape;  // it may be a letter that became a path
      // The line must run along a thin piece, not just cross it. With both 1 point thick, it has
      // to follow the piece for 4 points, while a plain crossing gives about 1.
      const bool isAlong = thickness <= 2 * line.width && length >= 2 * (thickness + line.width);
      if ((!isCut && !isAlong) || !ShowsThrough(line, piece)) return false;
      // Four points along a piece as thick as the line, at 1 point, lose 4 square points and pass
      // the limit at once. Shorter stretches add up over the steps of the whole side. ShowsThrough
      // is asked before, so that covered plates add nothing.
      line.loss += length * std::min(thickness, line.width);
      return line.loss >= kLeastLoss;
    });
  }

  const GRect page_;
  GOVRectGrid near_;
  std::deque<Piece> pieces_;
  std::int64_t step_ = 0, tests_ = 0;
  GprGlyphCache glyphs_;
  std::vector<Color> colors_;
  std::map<std::pair<std::size_t, std::size_t>, double> through_;  // by the places of two colours
};

// What one side of an element covers. A map has thousands with thousands of points each, so each is drawn once.
class PaintedPixels {
 public:
  // The pixels are drawn for a frame that is wider than what is seen by `kAround` on all sides.
  // HasAround relies on that margin to look beside a seen pixel without leaving the array.
  PaintedPixels(const GOVPaints& paints, GOVSide side, const GMatrix& toPixels, const GIntRect& seen)
      : seen_(seen), around_{seen.x0 - kAround, seen.y0 - kAround, seen.x1 + kAround, seen.y1 + kAround} {
    const GMatrix matrix = paints.GetElement().GetMatrix().Then(toPixels);
    GprBudget budget;
    GprRasterizer rasterizer(budget);
    if (const GOPath* const path = paints.GetPath()) {
      GprOutline outline;
      outline.Reset(GprLargestScale(matrix));
      path->ForEachSegments([&](const GPathData& segments) { outline.AppendPath(segments); });
      const GprFillRule rule = path->GetFillMode() == kGOEvenOdd ? GprFillRule::kEvenOdd : GprFillRule::kNonZero;
      if (side == kGOVFill) {
        GprFillOutline(outline, matrix, rule, around_, rasterizer, pixels_);
      } else {
        GprStroker(rasterizer).Stroke(outline, GprLineSettings::Of(*path->GetLineState()), matrix, around_, pixels_);
      }
    } else if (paints.GetText()) {  // what is lost between the letters is rarely lost under something else
      // The box of a text already includes its matrix, so it goes through `toPixels` alone, unlike
      // the unit square below.
      GprRectToScanlines(paints.GetElement().GetBoundingBox(kGOContentSpace), toPixels, around_, rasterizer, pixels_);
    } else {
      GprRectToScanlines({0, 0, 1, 1}, matrix, around_, rasterizer, pixels_);
    }
    isPainted_.resize(static_cast<std::size_t>(around_.GetPixelCount()));
    // A span has either one cover for each of its pixels or a common one. A pixel counts as
    // painted when more than half of it is covered.
    pixels_.ForEachSpan(around_, [&](const GprSpan& span) {
      for (std::int32_t x = span.x0; x < span.x1; ++x)
        isPainted_[GetIndex(x, span.y)] = (span.covers ? span.covers[x - span.x0] : span.cover) > kGprFullCover / 2;
    });
  }

  // Until `use` answers no.
  template <class Use>
  void ForEach(Use use) const {
    // The spans can't be broken off from here, so the flag makes the remaining ones pass without
    // calling `use` again.
    bool goesOn = true;
    pixels_.ForEachSpan(seen_, [&](const GprSpan& span) {
      for (std::int32_t x = span.x0; goesOn && x < span.x1; ++x) goesOn = use(x, span.y);
    });
  }

  // For a pixel that is seen: whether what lies on all sides of it is painted, too.
  bool HasAround(std::int32_t x, std::int32_t y) const {
    // The pixel must lie in `seen_`. Four pixels at a distance of 2 are looked at, so those near
    // the edge of the side itself fail.
    return isPainted_[GetIndex(x - kAround, y)] && isPainted_[GetIndex(x + kAround, y)] &&
           isPainted_[GetIndex(x, y - kAround)] && isPainted_[GetIndex(x, y + kAround)];
  }

 private:
  static constexpr std::int32_t kAround = 2;
  std::size_t GetIndex(std::int32_t x, std::int32_t y) const {
    return static_cast<std::size_t>(y - around_.y0) * around_.GetWidth() + (x - around_.x0);
  }

  const GIntRect seen_, around_;
  GprScanlines pixels_;
  std::vector<std::uint8_t> isPainted_;
};

// Tells the sides of a page's elements apart, also when they are met again.
std::array<double, 5> GetPlace(const GOVPaints& paints, GOVSide side) {
  // Boxes are compared exactly, so they must come from the same reckoning each time. Elements with
  // equal boxes share a place, and the side is what tells a fill from a stroke.
  const GRect box = GOVGetClippedBox(paints.GetElement());
  return {box.x0, box.y0, box.x1, box.y1, static_cast<double>(side)};
}

// The names of all that a side in inks may print in.
std::string GetInks(const GOVPaints& paints, GOVSide side) {
  std::string inks;
  for (const GBuffer& name : GOColorantNames::GetAll(*paints.GetSpace(side)->GetUltimateBaseSpace())) {
    // The zero after each name keeps "AB", "C" apart from "A", "BC".
    inks.append(name.View()).push_back('\0');
  }
  return inks;
}

bool IsOnPageItself() {
  return !GOContextStack::GetCurrentAnnotation() && GOContextStack::GetSpecialContentDepth() == 0;
}

bool IsInSpotColor(const GOVPaints& paints, GOVSide side) {
  const GOColorSpaceRef space = paints.GetSpace(side);
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  return base && base->As<GOSpecialColorSpace>() && GOColorantNames::HasSpot(*base);
}

// Of mixed inks, the process colours alone may be in use.
bool PrintsInSpot(const GOColor& color) {
  // Tints decide here, not the space: a DeviceN colour of Black at 1 and a spot at 0 doesn't print
  // in the spot, though IsInSpotColor says yes to its space.
  GTable<GBuffer> names;
  GTable<double> tints;
  GOColorantNames::GetPrintingWithTints(*color.GetColorSpace()->GetUltimateBaseSpace(), color.GetValue(), names, tints);
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    if (tints[i] > 0 && GOColorantNames::GetProcessIndex(names[i]) < 0) return true;
  }
  return false;
}

// Whether a picture or gradient overprints in process colours, which cover each other even so, or in inks.
bool IsOverprintingPicture(const GOVPaints& paints) {
  // Pictures are images that aren't masks, shadings, and fills with a shading pattern. In a space
  // of named inks at least one must be a process or spot ink, so "None" alone fails, and so does
  // "All".
  const GOColorSpaceRef space = paints.GetSpace(kGOVFill);
  const GOColorSpaceRef base = space ? space->GetUltimateBaseSpace() : nullptr;
  const bool isPicture = paints.GetImage() ? !paints.IsMask()
                                           : paints.GetElement().IsKind(GOObjectKind::kShading) ||
                                                 (space && space->GetFamily() == GOColorSpaceResource::kShadingPattern);
  if (!isPicture || !base || !paints.GetOverprint(kGOVFill) || GOVLetsBeneathPrint(paints.GetElement())) return false;
  const std::int32_t kinds = GOColorantNames::GetKinds(*base);
  return !base->As<GOSpecialColorSpace>() ||
         ((kinds & (kGOProcessColorant | kGOSpotColorant)) && !(kinds & kGOAllColorant));
}

// This is the measure of how costly a clip is to test. Groups are added up through all their
// levels; a clip that isn't a path counts as 0.
std::int64_t CountNodes(const GOClippingObject* clip) {
  if (!clip) return 0;
  if (!clip->IsKind(GOObjectKind::kClippingGroup)) {
    const auto* const path = dynamic_cast<const GOClipPath*>(clip);
    return path ? path->GetNodeCount() : 0;
  }
  std::int64_t count = 0;
  for (const GOClipRef& member : static_cast<const GOClippingGroup*>(clip)->GetMembers()) count += CountNodes(&*member);
  return count;
}

// Whether the clip lets through all of a quad in the coordinates of its content.
bool IsWithinClip(const GOClippingObject& clip, const GQuad& quad) {
  if (!clip.IsPlainGroup()) return clip.IntersectsRegion(quad, true) && !clip.Intersects(quad);
  // The members of a group cut one after the other, so the quad must lie within each of them. An
  // empty group lets everything through.
  return std::ranges::all_of(static_cast<const GOClippingGroup&>(clip).GetMembers(),
                             [&](const GOClipRef& member) { return IsWithinClip(*member, quad); });
}

// Whether it hides all that lies beneath its clipped box, as photos and text frames do. Forms may let that shine
// through, and layers may be off. `clipNodes` counts those that were looked at.
bool HidesItsBox(const GOVPaints& paints, std::int64_t& clipNodes) {
  // The cheap tests come first and the clip last. In doubt the answer is false, since a cover that
  // doesn't really hide would make AnyPictureShowing overlook a spot colour. `clipNodes` runs on
  // from one element to the next, so that the limit holds for the whole page.
  constexpr std::int64_t kMostClipNodes = 50'000'000;  // half a second for a page, where a clip has many thousand parts
  if (!GOContextStack::GetForms().empty()) return false;
  const GOElement& element = paints.GetElement();
  const GOImage* const image = dynamic_cast<const GOImage*>(&element);
  const bool hasArea =
      image ? !paints.IsMask() && !image->IsSoftMasked() && !image->IsStencilMasked() && !image->IsColorMasked()
            : paints.GetPath() && paints.HasColor(kGOVFill);
  const GInternedName& mode = element.GetBlendMode();
  if (!hasArea || paints.GetOverprint(kGOVFill) || paints.GetAlpha(kGOVFill) < 1 || element.GetSoftMask() ||
      !(mode.IsNull() || mode == GOBlendModeName::kNormal || mode == GOBlendModeName::kCompatible) ||
      (!image && !paints.GetColor(kGOVFill).GetValue())) {
    return false;
  }
  const GprOutline outline = GetShownOutline(paints);
  if (outline.GetFigures().size() != 1) return false;
  const std::span<const GPoint> points = outline.GetPoints(outline.GetFigures()[0]);
  // The area of the figure is compared with that of its box, to accept upright rectangles only.
  // One of 100 by 50 gives 5000 of 5000; an ellipse in the same box gives about 3927 and fails,
  // and so does a turned rectangle. A box without area fails, too, as 0 is not more than 0.
  double area = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const GPoint &from = points[i], &to = points[(i + 1) % points.size()];
    area += (from.x * to.y - to.x * from.y) / 2;
  }
  const GRect box = GprOutline::GetBounds(points);
  if (std::abs(area) <= 0.999 * box.GetWidth() * box.GetHeight()) return false;
  GOOCGroupList layers;
  GOCollectEffectiveOC(paints.GetElement(), layers);
  if (!layers.IsEmpty()) return false;
  if (!element.GetClipping()) return true;
  if (clipNodes > kMostClipNodes) return false;
  clipNodes += CountNodes(&*element.GetClipping());
  constexpr double kEdge = 1;  // where a clip of the same size runs
  const GRect seen =
      GOVBounds::Cut(element.GetBoundingBox(kGOContentSpace), element.GetClipping()->GetBounds(kGOContentSpace));
  // The quad is narrowed by `kEdge` on each side, so that a clip along the very edge doesn't seem
  // to run through it. What is no wider than 2 would have nothing left.
  if (std::min(seen.GetWidth(), seen.GetHeight()) <= 2 * kEdge) return false;
  GQuad quad;
  GQuad::FromRect(quad, Widened(seen, -kEdge));
  return IsWithinClip(*element.GetClipping(), quad);
}

}  // namespace

// Those that a side in a spot colour takes in its new one.
GOVShownBeneath::Plates GOVShownBeneath::FindPlates(const GOVPaints& paints, GOVSide side,
                                                    const GOColorSpaceResource& target) {
  // The side must have a space, as IsInSpotColor makes sure. Gray takes the black plate, named
  // inks take theirs, and spaces without four components take all. For CMYK the colour itself is
  // converted.
  constexpr double kLeastDot = 0.03;  // without less of an ink a box is hardly seen
  Plates plates{};
  if (target.GetFamily() == GOColorSpaceResource::kDeviceGray) {
    plates[kGOBlackPlate] = true;
    return plates;
  }
  const bool hasInks = target.As<GOSpecialColorSpace>() != nullptr;
  if (hasInks && !GOVCoversProcessPlates(target)) {
    for (const GBuffer& name : GOColorantNames::GetAll(target)) {
      if (const std::int32_t plate = GOColorantNames::GetProcessIndex(name); plate >= 0) plates[plate] = true;
    }
    return plates;
  }
  // All process inks take the plates that CMYK would take.
  plates.fill(true);
  if (!hasInks && target.GetComponentCount() != GOCMYKValue::kCount) return plates;
  const GOColor& color = paints.GetColor(side);
  const GOColorSpaceRef ink = paints.GetSpace(side)->GetUltimateBaseSpace();
  // A pattern or a colour without values can't be converted, so the ink at full strength stands in
  // for it.
  const bool isPlain = color.GetValue() && color.GetColorSpace()->IsNonPattern();
  const std::unique_ptr<GOColor> cmyk =
      GOConvertColor(isPlain ? color : GOColor(ink, std::vector<double>(ink->GetComponentCount(), 1)),
                     GOSharedDeviceCMYKSpace(), GOConversionSettings::For(GOColorUse::kPath, side == kGOVFill));
  // A result of {0.6, 0.02, 0, 0.03} takes cyan and black. If the conversion fails, all plates
  // stay taken.
  if (cmyk && std::ssize(cmyk->View()) == GOCMYKValue::kCount)
    std::ranges::transform(cmyk->View(), plates.begin(), [](double tint) { return tint >= kLeastDot; });
  return plates;
}

bool GOVShownBeneath::IsSeenThroughPicture(const GOVPaints& paints, GOVSide side, const GOColorSpaceResource& target) {
  GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page || !IsOnPageItself() || !IsInSpotColor(paints, side)) return false;
  RememberSpots(*page);
  const GTable<GBuffer> names = GOColorantNames::GetAll(*paints.GetSpace(side)->GetUltimateBaseSpace());
  // FindPlates converts colours, so it runs at most once, and only when a picture needs the
  // comparison.
  std::optional<Plates> taken;
  const auto wouldChange = [&](const Picture& picture) {
    const auto cleared = std::ranges::count(picture.plates, true);
    const bool coversAll = cleared == std::ssize(picture.plates);
    // Mixed with all process colours, a spot colour hides itself, and conversions don't leave it alone.
    if (std::ranges::any_of(names, [&](const GBuffer& name) { return picture.spots.Contains(name); }))
      return !coversAll;
    // A picture that clears all plates changes whatever is put there, and one that clears none
    // changes nothing. In between, the new colour must take a plate that the picture clears: a box
    // that moves to Black stays whole beneath a picture in Cyan and Magenta.
    if (coversAll || cleared == 0) return coversAll;
    if (!taken) taken = FindPlates(paints, side, target);
    for (std::size_t i = 0; i < taken->size(); ++i) {
      if (picture.plates[i] && (*taken)[i]) return true;
    }
    return false;
  };
  return AnyPictureShowing(paints, side, wouldChange, [](const Picture&) { return true; });
}

bool GOVShownBeneath::AnyPictureShowing(const GOVPaints& paints, GOVSide side,
                                        const std::function<bool(const Picture&)>& counts,
                                        const std::function<bool(Picture&)>& use) {
  constexpr double kLeastShare = 0.5;  // of the thinner one; pictures beside a panel may touch it
  constexpr double kLeastSide = 1;
  constexpr double kWhite = 0.99;
  constexpr std::int64_t kPointTests = 25, kTextTests = 1000;
  // A side is known by its place and inks from the time when FindPictures walked the page. One
  // that has moved or changed its space since then isn't found, and the answer is no.
  const auto found = pictures_.empty() ? spots_.end() : spots_.find({GetPlace(paints, side), GetInks(paints, side)});
  if (found == spots_.end()) return false;
  const GOColor& color = paints.GetColor(side);
  if (paints.HasColor(side) && color.GetValue() && (!PrintsInSpot(color) || GetLightness(color).value_or(0) > kWhite)) {
    return false;
  }
  const std::size_t order = found->second;
  const GRect box = GOVGetClippedBox(paints.GetElement());
  ++asked_;
  return nearPictures_.AnyNear(box, [&](std::int32_t number) {
    Picture& picture = pictures_[number];
    // Pictures that were painted before the side, or with it, can't lie above it. The number of
    // the question keeps a picture from being tested twice when the grid brings it up again.
    if (picture.order <= order || std::exchange(picture.asked, asked_) == asked_) return false;
    const GRect common = GOVBounds::Cut(box, picture.box);
    // The overlap must exceed 1 point, or half of the thinner one if that is less. A box of 10
    // points beneath a wide picture needs more than 1, a line of 0.4 points more than 0.2.
    const auto isEnough = [&](double both, double one, double other) {
      return both > std::min(kLeastSide, kLeastShare * std::min(one, other));
    };
    if (!isEnough(common.GetWidth(), box.GetWidth(), picture.box.GetWidth()) ||
        !isEnough(common.GetHeight(), box.GetHeight(), picture.box.GetHeight()) || !counts(picture)) {
      return false;
    }
    // When the tests of the page are used up, overlapping boxes are enough, and the exact shapes
    // are no longer compared.
    if (tests_ > kMostTests) return use(picture);
    tests_ += paints.GetPath() ? kPointTests * (paints.GetPath()->GetNodeCount() + 1) : kTextTests;
    // The common part is narrowed by a quarter of its shorter side, at most 0.25 points, so that
    // edges which just touch don't count.
    const double edge = std::min({kLeastSide, common.GetWidth(), common.GetHeight()}) / 4;
    return Covers(picture, paints.GetElement(), Widened(common, -edge)) &&
           std::none_of(covers_.rbegin(), covers_.rend(),
                        [&](const Cover& cover) {
                          // A cover counts if it lies above the side and holds the whole common
                          // part. It may lie below the picture or above it: either way the spot
                          // colour isn't seen there.
                          return ++tests_ < kMostTests && cover.order > order && cover.box.x0 <= common.x0 &&
                                 cover.box.y0 <= common.y0 && cover.box.x1 >= common.x1 && cover.box.y1 >= common.y1;
                        }) &&
           use(picture);
  });
}

bool GOVShownBeneath::Covers(const Picture& picture, const GOElement& element, const GRect& part) {
  constexpr double kSmallest = 1, kPoint = 0.01;  // what lies beside a cut-out picture may touch it
  constexpr std::int64_t kPartTests = 500, kNodeTests = 10, kFewNodes = 1000;  // a detailed outline takes long
  constexpr std::size_t kMostParts = 4000;
  const std::int64_t partTests =
      kPartTests +
      kNodeTests * std::max<std::int64_t>(CountNodes(picture.clip ? &*picture.clip : nullptr) - kFewNodes, 0);
  // The box is in display space, as is the shape, but the clip is in that of the content, hence
  // the transform. If no edge of the shape meets the box, one corner tells whether it lies wholly
  // inside or outside. Gradients have no valid shape and pass this part.
  const auto isShown = [&](const GRect& box) {
    const GQuad& shape = picture.shape;
    if (shape.valid && !shape.EdgesMeetRect(box) && !shape.ContainsPoint({box.x0, box.y0})) return false;
    GQuad quad;
    GQuad::FromRect(quad, box);
    return !picture.clip || GOClippingObject::IntersectsClipArea(quad.Transform(picture.toContent), &*picture.clip);
  };
  const auto covers = [&](double x, double y) {
    return (!picture.shape.valid || picture.shape.ContainsPoint({x, y})) && isShown({x, y, x + kPoint, y + kPoint});
  };
  // Parts that may hold both the element and the picture are halved across their longer side and
  // added at the end of the list: 8 by 4 becomes two of 4 by 4, then 4 by 2. This goes on until
  // the longer side is no more than 1.
  std::vector<GRect> parts{part};  // the large ones first
  for (std::size_t i = 0; i < parts.size(); ++i) {
    // With too many parts or tests the picture is taken to cover the element.
    if (i >= kMostParts || tests_ > kMostTests) return true;
    const GRect box = parts[i];
    if (!element.IntersectsRect(box, kGODisplaySpace)) continue;
    // Without a clip or shape the picture fills its box, so meeting the element there is enough.
    if (!picture.clip && !picture.shape.valid) return true;
    tests_ += partTests;
    const double x = (box.x0 + box.x1) / 2, y = (box.y0 + box.y1) / 2;
    // The centre and the four corners must all be shown. A single point isn't enough, as it may
    // belong to a picture that only touches the part.
    if (covers(x, y) && covers(box.x0, box.y0) && covers(box.x1, box.y0) && covers(box.x1, box.y1) &&
        covers(box.x0, box.y1)) {
      return true;
    }
    const bool isWide = box.GetWidth() > box.GetHeight();
    if ((isWide ? box.GetWidth() : box.GetHeight()) <= kSmallest || !isShown(box)) continue;
    parts.push_back({box.x0, box.y0, isWide ? x : box.x1, isWide ? box.y1 : y});
    parts.push_back({isWide ? x : box.x0, isWide ? box.y0 : y, box.x1, box.y1});
  }
  return false;
}

void GOVShownBeneath::RememberSpots(GOPage& page) {
  if (picturesPage_ != page.GetGAObject()) FindPictures(page);
}

// The marks are set along with the search that fills the lists, so the walk is skipped for a page
// that they already hold.
void GOVShownBeneath::FindShownSpots(GOPage& page) {
  if (picturesPage_ == page.GetGAObject() || !IsOnPageItself()) return;
  FindPictures(page);
  if (pictures_.empty()) return;
  GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    const GOVPaints paints(found.element);
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      if (!IsInSpotColor(paints, side)) continue;
      // The last function marks the picture and answers false, which makes the search go on to the
      // others that lie above the same side. Marked ones are left out from then on.
      AnyPictureShowing(
          paints, side, [](const Picture& picture) { return picture.spots.IsEmpty() && !picture.showsSpot; },
          [](Picture& picture) {
            picture.showsSpot = true;
            return false;
          });
    }
  });
  // The questions that come later get the full number of tests again.
  tests_ = 0;
}

bool GOVShownBeneath::ShowsSpot(const GOVPaints& paints) const {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page || picturesPage_ != page->GetGAObject() || !IsOnPageItself() || !IsOverprintingPicture(paints))
    return false;
  const GRect box = GOVGetClippedBox(paints.GetElement());
  // The picture is recognised by its box. Without FindShownSpots for this page no picture is
  // marked, and the answer is no.
  return nearPictures_.AnyNear(box, [&](std::int32_t number) {
    return pictures_[number].showsSpot && GRect::IsEqual(pictures_[number].box, box);
  });
}

void GOVShownBeneath::FindPictures(GOPage& page) {
  const GProgressScope progress(0);
  picturesPage_ = page.GetGAObject();
  pictures_.clear();
  covers_.clear();
  spots_.clear();
  tests_ = 0;
  nearPictures_ = GOVRectGrid(page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace));
  std::size_t order = 0;
  std::int64_t clipNodes = 0;
  GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    const GOVPaints paints(found.element);
    const GRect box = GOVGetClippedBox(found.element);
    // Elements with an empty box are counted, too. The numbers only have to grow in painting
    // order.
    ++order;
    if (box.IsEmpty()) return;
    // Covers and pictures matter only above a spot colour, so nothing is kept until the first one
    // has been met.
    if (!spots_.empty() && HidesItsBox(paints, clipNodes)) covers_.push_back({box, order});
    if (!spots_.empty() && IsOverprintingPicture(paints)) {
      nearPictures_.Add(static_cast<std::int32_t>(pictures_.size()), box);
      const GOColorSpaceRef base = paints.GetSpace(kGOVFill)->GetUltimateBaseSpace();
      GTable<GBuffer> spots;
      GOColorantNames::KeepSpot(*base, spots);
      Plates plates{};
      // Process colours clear all four plates when they overprint, whereas named inks clear just
      // their own, which the loop adds.
      if (!base->As<GOSpecialColorSpace>()) plates.fill(true);
      for (const GBuffer& name : GOColorantNames::GetAll(*base)) {
        if (const std::int32_t plate = GOColorantNames::GetProcessIndex(name); plate >= 0) plates[plate] = true;
      }
      GQuad shape;
      if (paints.GetImage()) {
        GQuad::FromRect(shape, {0, 0, 1, 1});
        shape.Transform(found.element.GetMatrix()).Transform(GOContextStack::GetDisplayMatrix());
      }
      pictures_.push_back({box, order, std::move(spots), plates, shape, found.element.GetClipping(),
                           GOContextStack::GetDisplayMatrix().GetInverse()});
    }
    // The sides are entered after the element was tested as a picture, so it doesn't count as
    // lying above itself. If the same place and inks come again, the first and lowest order stays.
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      if (IsInSpotColor(paints, side)) spots_.try_emplace({GetPlace(paints, side), GetInks(paints, side)}, order);
    }
  });
}

// Thin things are answered by `cutting_`, areas also by the pixels. Small text that overprints is
// left out altogether. The first question for a page renders it; the others just look up the
// results.
bool GOVShownBeneath::IsUnder(const GOVPaints& paints, GOVSide side) {
  constexpr double kLeastLoss = 3;  // in square points of black
  GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page || !IsOnPageItself() || !Overprints(paints, side)) return false;
  const bool isArea = IsArea(paints, side);
  if ((!isArea && paints.GetText()) || !IsLight(paints, side)) return false;
  if (page_ != page->GetGAObject()) Render(*page);
  if (cutting_.contains(GetPlace(paints, side))) return true;
  if (!isArea || lost_.empty()) return false;

  const GRect box = GOVBounds::Cut(GOVGetClippedBox(paints.GetElement()), area_);
  if (box.IsEmpty()) return false;
  const GMatrix toPixels = toPage_.GetInverse();
  const GIntRect seen = GIntRect::Enclosing(GRect(box).Transform(toPixels)).Intersect({0, 0, width_, height_});
  if (seen.IsEmpty()) return false;
  const PaintedPixels painted(paints, side, GOContextStack::GetDisplayMatrix().Then(toPixels), seen);
  double loss = 0;
  // The losses of the covered pixels are added until they reach 3: three pixels that lose 1 are
  // enough, or six that lose 0.5.
  painted.ForEach([&](std::int32_t x, std::int32_t y) {
    const float lost = lost_[static_cast<std::size_t>(y) * width_ + x];
    // What is lost at its own edge may be seen through one that lies above it.
    if (lost > 0 && painted.HasAround(x, y)) loss += lost;
    return loss < kLeastLoss;
  });
  return loss >= kLeastLoss;
}

void GOVShownBeneath::Render(GOPage& page) {
  constexpr double kPointsPerInch = 72, kMostPixels = 2e6;
  const GProgressScope progress(0);
  // The page is noted before the work starts, so that one that can't be rendered isn't tried again
  // with each question.
  page_ = page.GetGAObject();
  lost_.clear();
  cutting_.clear();
  try {
    area_ = GRect();
    const GRect media = page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace);
    SmallPieces pieces(media);
    GOVForEachPageElement(page, [&](const GOVPageElement& found) {
      const GOVPaints paints(found.element);
      for (const GOVSide side : {kGOVFill, kGOVStroke}) {
        if (!Overprints(paints, side)) continue;
        if (IsArea(paints, side) && IsLight(paints, side)) GOVBounds::Unite(area_, GOVGetClippedBox(found.element));
        // The test must come before the element is added to the pieces, so that a line is compared
        // with what lies beneath it and not with itself or with what is painted later.
        if (pieces.AreCutBy(paints, side)) cutting_.insert(GetPlace(paints, side));
      }
      pieces.Add(paints);
    });
    area_ = GOVBounds::Cut(area_, media);
    // Without a light area there is nothing to render. `lost_` stays empty, and what was found for
    // thin lines remains.
    if (area_.IsEmpty()) return;
    const GOVShownContent shown(page);
    // At 72 pixels an inch a point is a pixel. An area of 2000 by 4000 points would have 8
    // million, so the share is 0.25 and the resolution halves to 36, which gives 2 million.
    const double share = std::min(1.0, kMostPixels / (area_.GetWidth() * area_.GetHeight()));
    GBuffer looks[2];
    for (GBuffer& look : looks) {
      GprRenderedImage rendering(GSharedObject<GOPage>(&page), area_, kPointsPerInch * std::sqrt(share), true);
      rendering.PrepareForPreview();
      // The first look is the page as it prints, the second what would be seen if everything
      // covered what lies beneath. Both have the same area and resolution, so their pixels can be
      // compared one by one.
      if (&look == &looks[1]) rendering.IgnoreOverprint();
      const GIntSize size = GprGetBoundsSize(rendering);
      width_ = size.width;
      height_ = size.height;
      toPage_ = GprGetDeviceToPageMatrix(rendering);
      GprRenderedImageOutputPreviewStream pixels(rendering);
      const std::int32_t count = width_ * height_ * GOCMYKValue::kCount;
      // A short read leaves `lost_` empty, and IsUnder then answers no for areas that aren't in
      // `cutting_`.
      if (ReadFully(pixels, look, count) != count) return;
    }
    FindLostEdges(looks[0].GetData(), looks[1].GetData());
  } catch (const GAbortException&) {
    // An abort or a lack of memory must reach the caller, and not pass for a page that shows
    // nothing.
    throw;
  } catch (const GMemoryException&) {
    throw;
  } catch (const GException&) {  // a page that can't be rendered shows nothing
    lost_.clear();
  }
}

// An edge is a contrast between the two neighbours of a pixel, left and right or above and below.
// If it is 0.8 as printed and 0.1 when covered, 0.7 is lost. An edge that both looks have gives
// about 0, so the outline of the upper element itself doesn't count.
void GOVShownBeneath::FindLostEdges(const std::uint8_t* shown, const std::uint8_t* covered) {
  constexpr double kLeastLost = 0.21;  // a line of half a point beneath yellow, between two rows of pixels
  constexpr std::int32_t kInks = GOCMYKValue::kCount;
  lost_.resize(static_cast<std::size_t>(width_) * height_);
  // The outermost pixels lack a neighbour and keep the 0 that resize gave them, as Render has
  // cleared the list before.
  for (std::int32_t y = 1; y + 1 < height_; ++y) {
    for (std::int32_t x = 1; x + 1 < width_; ++x) {
      const std::size_t pixel = static_cast<std::size_t>(y) * width_ + x;
      double most = 0;
      for (const std::size_t step : {std::size_t{1}, static_cast<std::size_t>(width_)}) {
        const std::size_t before = kInks * (pixel - step), after = kInks * (pixel + step);
        if (std::equal(shown + before, shown + before + kInks, shown + after)) continue;
        most =
            std::max(most, GetContrast(shown + before, shown + after) - GetContrast(covered + before, covered + after));
      }
      if (most > kLeastLost) lost_[pixel] = static_cast<float>(most);
    }
  }
}

#include "PDFObjectToolsLayer/shadings/GOConvertShadingFunction.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <numbers>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "BasicFrameworkCoreLayer/functions/GFunctionPair.h"
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "BasicFrameworkCoreLayer/functions/GShadingFunctionAdapter.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectLayer/functions/GOFunctionType2.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingGradient.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/shadings/GOBrowserProgram.h"
#include "PDFObjectToolsLayer/shadings/GOTracedColors.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// A function followed by its converter, in a part of the function's domain.
class ConvertedPart final : public GFunctionPair {
 public:
  ConvertedPart(const GFunction& function, const GFunction& converter, const GTable<double>& domain)
      : GFunctionPair(function, converter), domain_(domain) {}
  const GTable<double>& GetDomain() const override { return domain_; }

 private:
  const GTable<double>& domain_;
};

// Over the whole domain, samples could lie wide apart where the colours are: TeX gives pieces for inputs from 0 to 1 a
// domain from 0 to 1000.
GTable<double> GetDomainInUse(const GOFunction& piece, double encodedFirst, double encodedLast) {
  const GTable<double>& domain = piece.GetDomain();
  if (domain.GetCount() != 2 || !(domain[0] < domain[1])) return domain;
  const double first = std::clamp(encodedFirst, domain[0], domain[1]);
  const double last = std::clamp(encodedLast, domain[0], domain[1]);
  if (first != last) return {std::min(first, last), std::max(first, last)};
  return first > domain[0] ? GTable<double>{domain[0], first} : domain;  // one place only has to be a sample
}

// A dictionary of the same entries, but for the converter's Range.
GADict CopyFunctionFor(const GOFunction& function, const GFunction& converter, const GADoc& doc) {
  GAObject object = function.GetObject();
  if (object.GetDoc() != doc) object.CopyIntoDoc(doc);
  const GADict copy = GOCopyDict(GAGetDictOf(object), kGAIndirect);
  for (const GInternedName& key : {"Range"_name, "Length"_name, "Filter"_name, "DecodeParms"_name}) copy.Remove(key);
  if (const GTable<double>* range = converter.GetRange()) copy.Put("Range"_name, GONewNumbers(doc, *range));
  return copy;
}

// Whether the converted colours lie where a function between the converted ends has them, too. Most profiles bend them,
// and beyond its ends a function may leave the colours that there are. A tone curve may bend the lightest tones alone.
bool StaysBetweenEnds(const GOFunctionType2& function, const GFunction& converter, const GTable<double>& domain) {
  constexpr double kTolerance = 0.01;
  if (domain[0] < 0 || domain[1] > 1) return false;
  const std::int32_t places = GOIsColorConvertingFunction(&converter) ? 4 : GOSamplesPerInput(1);
  const GTable<double>&c0 = function.GetC0(), &c1 = function.GetC1(), *range = converter.GetRange();
  GTable<double> first, last, color, converted;
  converter.Evaluate(c0, first);
  converter.Evaluate(c1, last);
  for (std::int32_t place = 1; place < places; ++place) {
    const double share = static_cast<double>(place) / places;
    color.SetCount(c1.GetCount());
    for (std::int32_t i = 0; i < color.GetCount(); ++i) color[i] = c0[i] + share * (c1[i] - c0[i]);
    converter.Evaluate(color, converted);
    for (std::int32_t i = 0; i < converted.GetCount(); ++i) {
      const double span = range && range->GetCount() > 2 * i + 1 ? (*range)[2 * i + 1] - (*range)[2 * i] : 1;
      if (std::fabs(first[i] + share * (last[i] - first[i]) - converted[i]) > kTolerance * span) return false;
    }
  }
  return true;
}

bool Differ(const GTable<double>& a, const GTable<double>& b) {
  constexpr double kTolerance = 0.02;
  return !std::ranges::equal(a, b, [](double x, double y) { return std::fabs(x - y) <= kTolerance; });
}

// The point of a domain of two inputs that lies at these shares of each.
GTable<double> PointAt(const GTable<double>& domain, double x, double y) {
  return {domain[0] + x * (domain[1] - domain[0]), domain[2] + y * (domain[3] - domain[2])};
}

// Whether a function of two inputs gives the same whatever this one is. The narrow part of a chart must not be missed,
// nor a pattern that comes again: the places are close and lie unevenly.
bool IsIdle(const GFunction& function, std::int32_t input) {
  constexpr std::int32_t kPlaces = 64, kShares = 144;
  constexpr double kGolden = 0.6180339887;
  GTable<double> first, other;
  for (std::int32_t i = 0; i <= kPlaces; ++i) {
    const double place = static_cast<double>(i) / kPlaces;
    for (std::int32_t k = 0; k < kShares; ++k) {
      const double share = std::fmod(k * kGolden, 1);
      function.Evaluate(
          input == 0 ? PointAt(function.GetDomain(), share, place) : PointAt(function.GetDomain(), place, share),
          k == 0 ? first : other);
      if (k > 0 && Differ(first, other)) return false;
    }
  }
  return true;
}

constexpr double kSamplesPerPoint = 4;  // what print can show of a gradient

// The longer side of the gradient on the page, 0 where that can't be told. How much of it the element shows doesn't
// count, since others may share it.
double MeasureLength(const GOShadingResource& shading) {
  double length = 0;
  const auto add = [&](const GMatrix& matrix) {
    const GRect area = shading.GetBBox().Transform(matrix.Then(GOContextStack::GetUserMatrix()));
    length = std::max({length, area.GetWidth(), area.GetHeight()});
  };
  const auto addColors = [&](const auto& element) {
    for (const GOColor* color : {&element.GetFillColor(), &element.GetStrokeColor()}) {
      const auto* const pattern =
          color->HasColorSpace() ? color->GetColorSpace()->template As<GOShadingColorSpace>() : nullptr;
      if (pattern) add(pattern->GetMatrix());
    }
  };
  const GOContentObject* const element = GOContextStack::GetCurrentElement();
  if (const auto* path = dynamic_cast<const GOPath*>(element)) addColors(*path);
  if (const auto* text = dynamic_cast<const GOText*>(element)) addColors(*text);
  if (const auto* painted = dynamic_cast<const GOShading*>(element)) add(painted->GetMatrix());
  return length;
}

// Pages may hold hundreds of small charts.
std::int32_t FineSamples(const GOShadingResource& shading, std::int32_t coarse) {
  constexpr double kMost = 512;
  const double length = MeasureLength(shading);
  return static_cast<std::int32_t>(length > 0 ? std::clamp(kSamplesPerPoint * length, 1.0 * coarse, kMost) : kMost);
}

// A long page may have thin lines, whose edges must not blur.
std::int32_t CountPlaces(const GOShadingResource& shading) {
  constexpr double kPlacesPerPoint = 8, kLeast = 2048, kMost = 65536;
  return static_cast<std::int32_t>(std::clamp(kPlacesPerPoint * MeasureLength(shading), kLeast, kMost));
}

// Browsers paint stripes, rays and rings by functions of both coordinates, which a coarse grid would blur.
GTable<std::int32_t> GridOfPlane(const GOShadingResource& shading, const GFunction& function) {
  const std::int32_t stripes = CountPlaces(shading);
  if (IsIdle(function, 1)) return {stripes, 2};
  if (IsIdle(function, 0)) return {2, stripes};
  const std::int32_t coarse = GOSamplesPerInput(2), fine = FineSamples(shading, coarse);
  const GSampledFunction samples(function, coarse);
  GTable<double> exact, sampled;
  for (double y = 0.5; y < coarse - 1; ++y) {
    for (double x = 0.5; x < coarse - 1; ++x) {
      const GTable<double> point = PointAt(function.GetDomain(), x / (coarse - 1), y / (coarse - 1));
      function.Evaluate(point, exact);
      samples.Evaluate(point, sampled);
      if (Differ(exact, sampled)) return {fine, fine};
    }
  }
  return {coarse, coarse};
}

// The straight way through a domain from the point that is nearest to the origin to the one that is farthest from it.
// On it lies one point for each distance that there is in the domain.
class WayOutward {
 public:
  explicit WayOutward(const GTable<double>& domain)
      : near_{std::clamp(0.0, domain[0], domain[1]), std::clamp(0.0, domain[2], domain[3])},
        far_{-domain[0] > domain[1] ? domain[0] : domain[1], -domain[2] > domain[3] ? domain[2] : domain[3]} {}

  double GetLeast() const { return std::hypot(near_.x, near_.y); }
  double GetMost() const { return std::hypot(far_.x, far_.y); }
  GTable<double> PointAtDistance(double distance) const {
    const double x = far_.x - near_.x, y = far_.y - near_.y, squared = x * x + y * y;
    const double outward = near_.x * x + near_.y * y,
                 more = distance * distance - near_.x * near_.x - near_.y * near_.y;
    const double share = (std::sqrt(std::max(outward * outward + squared * more, 0.0)) - outward) / squared;
    return {near_.x + share * x, near_.y + share * y};
  }

 private:
  GPoint near_, far_;
};

// The same for each direction from the origin, as a part of a turn: a point in the middle of what is seen there.
class WayAround {
 public:
  explicit WayAround(const GTable<double>& domain) : domain_(domain) {}

  GTable<double> PointAtTurn(double turn) const {
    const double angle = 2 * std::numbers::pi * turn, direction[] = {std::cos(angle), std::sin(angle)};
    double first = 0, last = std::numeric_limits<double>::max();
    for (std::int32_t k = 0; k < 2; ++k) {
      if (std::fabs(direction[k]) < 1e-9) continue;
      const auto [in, out] = std::minmax({domain_[2 * k] / direction[k], domain_[2 * k + 1] / direction[k]});
      first = std::max(first, in);
      last = std::min(last, out);
    }
    GTable<double> point;
    for (std::int32_t k = 0; k < 2; ++k)
      point.Append(std::clamp((first + last) / 2 * direction[k], domain_[2 * k], domain_[2 * k + 1]));
    return point;
  }

 private:
  const GTable<double>& domain_;
};

// Whether a place on a way alone decides: the distance from the origin, as in the rings of browsers, or the direction,
// as in their charts. The points lie on lines that lead from there to all places of the edges, so that no ray is
// missed, however thin.
bool GoesBy(const GFunction& function, const std::function<double(double x, double y)>& placeOf,
            const std::function<GTable<double>(double place)>& pointAt, double noise) {
  constexpr std::int32_t kPoints = 8192, kSides = 4;
  constexpr double kAlong = 0.7548776662, kOutward = 0.5698402910;  // spread the points evenly
  const GTable<double>& domain = function.GetDomain();
  const double start[] = {std::clamp(0.0, domain[0], domain[1]), std::clamp(0.0, domain[2], domain[3])};
  GTable<double> color, other;
  for (std::int32_t i = 0; i < kPoints; ++i) {
    const std::int32_t side = i % kSides;
    const double along = std::fmod(i * kAlong, 1), outward = std::fmod(i * kOutward, 1);
    GTable<double> point = PointAt(domain, side < 2 ? side : along, side < 2 ? along : side - 2);
    for (std::int32_t k = 0; k < 2; ++k) point[k] = start[k] + outward * (point[k] - start[k]);
    const double place = placeOf(point[0], point[1]);
    function.Evaluate(point, color);
    const auto isSameAt = [&](double near) {
      function.Evaluate(pointAt(near), other);
      return !Differ(color, other);
    };
    // At a hard edge, rounding decides.
    if (!isSameAt(place) && !isSameAt(place - noise) && !isSameAt(place + noise)) return false;
  }
  return true;
}

// Where a function of both coordinates gives the same colour all around a point. Those of browsers for rings and charts
// know only the distance from the origin, or the direction: few evaluations tell how most of a page comes out.
class PlainParts {
 public:
  // None for other functions.
  static std::optional<PlainParts> Find(const GFunction& function, GOBrowserProgram::Start start,
                                        const GTable<double>& domain, std::int32_t places) {
    if (start == GOBrowserProgram::kOutward) {
      const WayOutward way(domain);
      const double least = way.GetLeast(), most = way.GetMost();
      return PlainParts(function, false, least, most, places, [&](double at) { return way.PointAtDistance(at); });
    }
    if (start != GOBrowserProgram::kAround) return {};
    const WayAround way(domain);
    return PlainParts(function, true, 0, 1, 4 * places, [&](double at) { return way.PointAtTurn(at); });
  }

  // The number of the part that holds all that lies within reach of a point; none where there are several.
  std::optional<std::int32_t> FindAround(const GTable<double>& point, double reach) const {
    double place = std::sqrt(point[0] * point[0] + point[1] * point[1]);  // hypot takes long
    if (isByTurn_) {
      if (place < 2 * reach) return {};
      reach /= 6 * place;  // a little more than the turn to what lies beside it
      place = std::atan2(point[1], point[0]) / (2 * std::numbers::pi);
      if (place < 0) ++place;
      if (place < reach || place + reach > 1) return {};
    }
    const std::int32_t part = parts_[StepBefore(place - reach)];
    return part == parts_[StepBefore(place + reach) + 1] ? std::optional(part) : std::nullopt;
  }

 private:
  template <class PointAt>
  PlainParts(const GFunction& function, bool isByTurn, double first, double last, std::int32_t places, PointAt pointAt)
      : isByTurn_(isByTurn), first_(first), last_(last) {
    GTable<double> color, before;
    for (std::int32_t i = 0; i < places; ++i) {
      function.Evaluate(pointAt(std::lerp(first, last, i / (places - 1.0))), color);
      parts_.push_back(i == 0 ? 0 : parts_.back() + (std::ranges::equal(color, before) ? 0 : 1));
      std::swap(color, before);
    }
  }

  std::size_t StepBefore(double place) const {
    const auto steps = static_cast<double>(parts_.size() - 1);
    const double step = (place - first_) / (last_ - first_) * steps;
    return static_cast<std::size_t>(std::min(std::max(0.0, step), steps - 1));  // the first for NaN
  }

  bool isByTurn_;
  double first_, last_;
  std::vector<std::int32_t> parts_;  // for each place the number of its part
};

// A function followed by its converter, for a plane behind a mask. Browsers paint black where the mask hides
// half-transparent stripes and rings; between two samples it would mix with them, and light lines turn black. So they
// reach a step further here.
class ConvertedUpToGaps final : public GFunctionPair {
 public:
  ConvertedUpToGaps(const GFunction& function, const GFunction& converter, const GTable<double>& domain,
                    const GTable<std::int32_t>& grid, const GOBrowserProgram& program,
                    const std::optional<PlainParts>& parts)
      : GFunctionPair(function, converter), domain_(domain), program_(program), parts_(parts) {
    for (std::int32_t k = 0; k < 2; ++k) step_[k] = (domain[2 * k + 1] - domain[2 * k]) / (grid[k] - 1);
    farthest_ = kReach * std::hypot(step_[0], step_[1]);
  }
  const GTable<double>& GetDomain() const override { return domain_; }

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    const std::optional<std::int32_t> part = parts_ ? parts_->FindAround(in, farthest_) : std::nullopt;
    if (part && part == lastPart_) {
      out = lastColor_;
      return;
    }
    GTable<double> color, near = in;
    GetFirst().Evaluate(in, color);
    for (const double reach : {kReach, -kReach, 0.4, -0.4}) {  // less than a step for thin lines
      for (const double side : {1, -1}) {
        if (!IsBlack(color) || (program_.KnowsHiddenPlaces() && !program_.IsHidden(near))) break;
        near[0] = in[0] + reach * step_[0];
        near[1] = in[1] + side * reach * step_[1];
        GetFirst().Evaluate(near, color);
      }
    }
    GetSecond().Evaluate(color, out);
    if (!part) return;
    lastPart_ = part;
    lastColor_ = out;
  }

 private:
  static constexpr double kReach = 1.25;  // more than a step, since rounding decides at the edge of the mask

  static bool IsBlack(const GTable<double>& color) {
    return std::ranges::all_of(color, [](double value) { return value == 0; });
  }

  const GTable<double>& domain_;
  const GOBrowserProgram& program_;
  const std::optional<PlainParts>& parts_;
  std::array<double, 2> step_;
  double farthest_;
  // Most points have the colour of the one before.
  mutable std::optional<std::int32_t> lastPart_;
  mutable GTable<double> lastColor_;
};

// How other geometry paints what a function of both coordinates does. What is axial becomes strips of a mesh.
struct SimplerGeometry {
  GOShadingType type;
  GTable<double> coords;                                // of a mesh: how far from the origin it has to reach
  std::function<GTable<double>(double share)> pointAt;  // of the domain
};

// The matrix maps rectangles to rectangles.
std::optional<SimplerGeometry> FindSimplerGeometry(const GFunction& function, const GMatrix& matrix,
                                                   GOBrowserProgram::Start start) {
  const GTable<double>& domain = function.GetDomain();
  const bool isKnown = start != GOBrowserProgram::kOther;
  const bool isAlongX = isKnown ? start == GOBrowserProgram::kAlongX : IsIdle(function, 1);
  if (isAlongX || (!isKnown && IsIdle(function, 0))) {
    GPoint first{domain[0], domain[2]}, last = isAlongX ? GPoint{domain[1], domain[2]} : GPoint{domain[0], domain[3]};
    first.Transform(matrix);
    last.Transform(matrix);
    return SimplerGeometry{
        GOShadingType::kAxial, {first.x, first.y, last.x, last.y}, [&domain, isAlongX](double share) {
          return isAlongX ? PointAt(domain, share, 0.5) : PointAt(domain, 0.5, share);
        }};
  }
  const double scale = std::hypot(matrix.a, matrix.b);
  const WayOutward outward(domain);
  const double least = outward.GetLeast(), most = outward.GetMost();
  const auto distanceOf = [](double x, double y) { return std::hypot(x, y); };
  const auto atDistance = [=](double distance) { return outward.PointAtDistance(distance); };
  if (std::fabs(scale - std::hypot(matrix.c, matrix.d)) <= 1e-5 * scale &&
      (isKnown ? start == GOBrowserProgram::kOutward : GoesBy(function, distanceOf, atDistance, 1e-6 * most))) {
    return SimplerGeometry{GOShadingType::kRadial,
                           {matrix.e, matrix.f, scale * least, matrix.e, matrix.f, scale * most},
                           [=](double share) { return atDistance(least + share * (most - least)); }};
  }
  const auto atTurn = [around = WayAround(domain)](double turn) { return around.PointAtTurn(turn); };
  const auto turnOf = [](double x, double y) { return std::atan2(y, x) / (2 * std::numbers::pi); };
  if (isKnown ? start != GOBrowserProgram::kAround : !GoesBy(function, turnOf, atTurn, 1e-6)) return {};
  return SimplerGeometry{GOShadingType::kFreeFormMesh, {most}, atTurn};
}

// The places of a blend that a mask shows. Their colors go on where it hides them: viewers put the edges of masks a
// little beside those of colors, and Ghostscript paints black all over where it is at the corners.
class ShownPlaces {
 public:
  ShownPlaces(std::function<bool(double place)> isHidden, std::int32_t places) : isHidden_(std::move(isHidden)) {
    for (std::int32_t i = 0; i <= places; ++i)
      if (const double place = static_cast<double>(i) / places; !isHidden_(place)) shown_.push_back(place);
  }

  double FindNearest(double place) const {
    if (shown_.empty() || !isHidden_(place)) return place;
    const auto after = std::ranges::lower_bound(shown_, place);
    if (after == shown_.begin()) return *after;
    return after == shown_.end() || place - after[-1] < *after - place ? after[-1] : *after;
  }

 private:
  std::function<bool(double place)> isHidden_;
  std::vector<double> shown_;
};

// How much the colour changes in a piece, as a share of its range.
double MeasureChange(const GOTracedPiece& piece, const GTable<double>& ranges) {
  double change = 0;
  for (std::size_t i = 0; i < piece.first.size(); ++i) {
    const auto at = static_cast<std::int32_t>(2 * i);
    change = std::max(change, std::fabs(piece.last[i] - piece.first[i]) / (ranges[at + 1] - ranges[at]));
  }
  return change;
}

// Chrome and MuPDF show blends in 256 steps: they have to lie where colors change.
void CutToChanges(std::vector<GOTracedPiece>& pieces, GTable<double>& coords, const GTable<double>& ranges) {
  constexpr double kBeside = 0.01, kLeastBeside = 1e-4;
  constexpr double kUnseen = 0.01;  // browsers round colors, which are a little off where they are almost transparent
  const GOTracedPiece &first = pieces.front(), &last = pieces.back();
  double start = MeasureChange(first, ranges) < kUnseen ? first.end : 0;
  double end = MeasureChange(last, ranges) < kUnseen ? last.start : 1;
  if (start > end) return;  // a single color
  const double beside = std::max(kBeside * (end - start), kLeastBeside);
  start = std::max(start - beside, 0.0);
  end = std::min(end + beside, 1.0);
  for (GOTracedPiece& piece : pieces) {
    piece.start = std::max((piece.start - start) / (end - start), 0.0);
    piece.end = std::min((piece.end - start) / (end - start), 1.0);
  }
  const std::int32_t half = coords.GetCount() / 2;
  for (std::int32_t i = 0; i < half; ++i) {
    const double from = coords[i], to = coords[i + half];
    coords[i] = std::lerp(from, to, start);
    coords[i + half] = std::lerp(from, to, end);
  }
}

// Writes the triangles of a mesh, vertex by vertex.
class TriangleWriter {
 public:
  TriangleWriter(const GRect& area, const GTable<double>& ranges) : decode_{area.x0, area.x1, area.y0, area.y1} {
    decode_.AppendTable(ranges);
  }

  // With the colour that the piece has at this share of it. A vertex may make a triangle with the two before it.
  void Write(const GPoint& point, const GOTracedPiece& piece, double share, bool goesOn = false) {
    writer_.PutBits(goesOn ? 1 : 0, kFlagBits);
    WriteNumber(point.x, 0, kCoordinateBits);
    WriteNumber(point.y, 1, kCoordinateBits);
    for (std::size_t i = 0; i < piece.first.size(); ++i)
      WriteNumber(std::lerp(piece.first[i], piece.last[i], share), static_cast<std::int32_t>(i) + 2, kColorBits);
  }

  GAObject CreateShading(const GADict& dict) {
    writer_.Finish();
    const GADoc doc = dict.GetDoc();
    dict.Put("Decode"_name, GONewNumbers(doc, decode_));
    dict.Put("BitsPerFlag"_name, GANumber(doc, kFlagBits));
    dict.Put("BitsPerCoordinate"_name, GANumber(doc, kCoordinateBits));
    dict.Put("BitsPerComponent"_name, GANumber(doc, kColorBits));
    return GAStream(doc, dict, data_, {GAFlateFilterImp::Create()});
  }

 private:
  static constexpr std::int32_t kFlagBits = 8, kCoordinateBits = 24, kColorBits = 16;

  void WriteNumber(double number, std::int32_t pair, std::int32_t bits) {
    const double low = decode_[2 * pair], share = (number - low) / (decode_[2 * pair + 1] - low);
    writer_.PutBits(static_cast<std::uint32_t>(std::llround(std::clamp(share, 0.0, 1.0) * GMaxSample(bits))), bits);
  }

  GTable<double> decode_;
  GBuffer data_;
  GMemoryOutStream target_{data_};
  GBitWriter writer_{target_};
};

// Viewers widen triangles to whole pixels, so the narrow parts come last. Rays are all of one kind.
void PutNarrowLast(std::vector<GOTracedPiece>& pieces, double narrow) {
  std::stable_partition(pieces.begin(), pieces.end(),
                        [=](const GOTracedPiece& piece) { return piece.end - piece.start > narrow; });
}

// Triangles around the origin, one or more for each piece of a turn.
GAObject CreateFan(const GADict& dict, std::vector<GOTracedPiece> pieces, double reach, GMatrix matrix,
                   const GTable<double>& ranges) {
  constexpr double kLeastSteps = 12, kStepsOfRange = 100;  // for a whole turn, for a colour that changes wholly
  PutNarrowLast(pieces, 0.0123);
  const double radius = 1.05 * reach;  // the sides of a polygon of twelve corners lie further inside
  // Where a pixel begins exactly at the origin, Chrome leaves out its row: a white line through the chart.
  const double beside = std::min(1e-4 * radius, 0.01);
  matrix = GMatrix::Translation(beside, 0.4 * beside).Then(matrix);  // many are turned by 45 degrees
  // With the origin halfway, rounding would bend the edges that are upright.
  TriangleWriter writer(GRect{-radius, -radius, 1.01 * radius, 1.01 * radius}.Transform(matrix), ranges);
  for (const GOTracedPiece& piece : pieces) {
    const double steps =
        std::ceil(std::max(kLeastSteps * (piece.end - piece.start), kStepsOfRange * MeasureChange(piece, ranges)));
    const auto writeVertex = [&](double step, double distance) {
      const double angle = 2 * std::numbers::pi * std::lerp(piece.start, piece.end, step / steps);
      writer.Write(GPoint{distance * std::cos(angle), distance * std::sin(angle)}.Transform(matrix), piece,
                   step / steps);
    };
    for (double step = 0; step < steps; ++step) {
      writeVertex(step + 0.5, 0);
      writeVertex(step, radius);
      writeVertex(step + 1, radius);
    }
  }
  return writer.CreateShading(dict);
}

// A band of triangles for each piece of an axis that lies along a side of the area. Chrome and MuPDF show axial
// shadings in 256 steps and would leave out thin lines. Poppler shows facets where a triangle changes its colour much.
GAObject CreateStrips(const GADict& dict, std::vector<GOTracedPiece> pieces, const GTable<double>& axis,
                      const GRect& area, const GTable<double>& ranges) {
  constexpr double kStepsOfRange = 256, kMostSteps = 512;  // for a colour that changes wholly, for the whole axis
  double widest = 0;
  for (const GOTracedPiece& piece : pieces) widest = std::max(widest, piece.end - piece.start);
  PutNarrowLast(pieces, widest / 2);
  TriangleWriter writer(area, ranges);
  const bool isUpright = axis[0] == axis[2];
  for (const GOTracedPiece& piece : pieces) {
    const double steps =
        std::ceil(std::min(kStepsOfRange * MeasureChange(piece, ranges) + 0.5, kMostSteps * (piece.end - piece.start)));
    for (double step = 0; step <= steps; ++step) {
      const double place = std::lerp(piece.start, piece.end, step / steps);
      const double x = std::lerp(axis[0], axis[2], place), y = std::lerp(axis[1], axis[3], place);
      for (const bool isBeyond : {false, true}) {
        writer.Write(isUpright ? GPoint{isBeyond ? area.x1 : area.x0, y} : GPoint{x, isBeyond ? area.y1 : area.y0},
                     piece, step / steps, step + isBeyond > 1);
      }
    }
  }
  return writer.CreateShading(dict);
}

// Browsers write half-transparent stripes as two shadings of the same type, and black where the mask hides them.
// Viewers place the edges of another type a little beside those of the mask: black lines would show.
bool IsCurrentElementMasked() {
  const auto* const element = dynamic_cast<const GOElement*>(GOContextStack::GetCurrentElement());
  return element && element->GetTransparencyState()->GetSoftMask();
}

GAObject SampleConverted(const GFunction& function, const GFunction& converter, const GADoc& doc,
                         const GTable<double>& domain) {
  const ConvertedPart converted(function, converter, domain);
  const GSampledFunction samples(converted, GOSamplesPerInput(function.GetDomainSize() / 2));
  return GOObjectFactory::GetInstance()->CreateSampledFunction(doc, samples)->GetObject();
}

// For inputs in the part of its domain that is given.
GAObject ConvertFunctionByKind(const GOFunction& function, const GFunction& converter, const GADoc& doc,
                               const GTable<double>& domain) {
  switch (function.GetKind()) {
    case GOFunction::kExponential: {
      const auto& exponential = static_cast<const GOFunctionType2&>(function);
      if (exponential.IsCutByRange(domain[0]) || exponential.IsCutByRange(domain[1]) ||
          !StaysBetweenEnds(exponential, converter, domain))
        return SampleConverted(function, converter, doc, domain);
      return GOConvertExponentialFunction(exponential, converter, doc);
    }
    case GOFunction::kStitching:
      return GOConvertStitchingFunction(static_cast<const GOFunctionType3&>(function), converter, doc);
    default:
      return SampleConverted(function, converter, doc, domain);
  }
}

// An empty handle for what has to be sampled.
GAObject ConvertAtStops(const GOShadingResource& shading, GSharedObject<GOFunction> function,
                        const GFunction& converter, const GADoc& doc) {
  if (function->GetKind() != GOFunction::kStitching && !GOIsColorConvertingFunction(&converter)) return {};
  try {
    if (function->GetKind() != GOFunction::kExponential && function->GetKind() != GOFunction::kStitching) {
      function = GOShadingGradient(shading).CreateFunction(doc);
    }
    return function ? ConvertFunctionByKind(*function, converter, doc, function->GetDomain()) : GAObject();
  } catch (const GAException&) {
    return {};
  }
}

}  // namespace

GAObject GOConvertShadingFunction(const GOShadingResource& shading, const GFunction& converter) {
  const GOShadingImp* imp = shading.GetImplementation();
  if (!imp || imp->GetFunctions().IsEmpty()) return {};
  const GADoc doc = shading.GetObject().GetDoc();
  if (imp->GetFunctions().GetCount() == 1) {
    if (const GAObject exact = ConvertAtStops(shading, imp->GetFunctions()[0], converter, doc); exact.IsValid()) {
      return exact;
    }
  }
  const std::unique_ptr<GShadingFunctionAdapter> function = imp->CreateFunctionAdapter();
  const GTable<double> domain = imp->GetDomain();
  if (domain.GetCount() != 4) return GOSampleConvertedFunction(*function, converter, doc);
  const ConvertedPart converted(*function, converter, domain);
  const GTable<std::int32_t> grid = GridOfPlane(shading, converted);
  if (!IsCurrentElementMasked())
    return GOObjectFactory::GetInstance()->CreateSampledFunction(doc, GSampledFunction(converted, grid))->GetObject();
  const GOBrowserProgram program(imp->GetFunctions());
  const std::optional<PlainParts> parts = PlainParts::Find(*function, program.GetStart(), domain, CountPlaces(shading));
  const GSampledFunction samples(ConvertedUpToGaps(*function, converter, domain, grid, program, parts), grid);
  return GOObjectFactory::GetInstance()->CreateSampledFunction(doc, samples)->GetObject();
}

GAObject GOConvertPlaneToBlend(const GOShadingResource& shading, const GFunction& converter) {
  const GOShadingImp* imp = shading.GetImplementation();
  if (!imp || imp->GetShadingType() != GOShadingType::kFunctionBased || imp->GetFunctions().IsEmpty()) return {};
  const GADict dict = imp->GetDict();
  const GTable<double> domain = imp->GetDomain();
  GMatrix matrix;
  if (dict.Contains("Matrix"_name)) GAReadMatrixFromArray(dict.GetArray("Matrix"_name), matrix);
  // A box ends it where the domain did; that would cut the background, too.
  const bool keepsRectangles = (matrix.b == 0 && matrix.c == 0) || (matrix.a == 0 && matrix.d == 0);
  const GRect box = shading.GetBBox();
  if (domain.GetCount() != 4 || !keepsRectangles || matrix.GetDeterminant() == 0 || !(box.x0 < box.x1) ||
      !(box.y0 < box.y1) || !shading.GetBackground().IsEmpty())
    return {};
  const GOBrowserProgram program(imp->GetFunctions());
  const bool isMasked = IsCurrentElementMasked();
  if (isMasked && !program.IsSoftBlend()) return {};

  const std::unique_ptr<GShadingFunctionAdapter> function = imp->CreateFunctionAdapter();
  const ConvertedPart converted(*function, converter, domain);
  const GTable<double>* const ranges = converted.GetRange();
  std::optional<SimplerGeometry> geometry =
      ranges ? FindSimplerGeometry(converted, matrix, program.GetStart()) : std::nullopt;
  if (!geometry) return {};
  // A web page may be printed as a single long one, with thin lines.
  constexpr double kLeast = 4096, kMost = 32768;
  const auto places = static_cast<std::int32_t>(std::clamp(kSamplesPerPoint * MeasureLength(shading), kLeast, kMost));
  std::optional<ShownPlaces> shown;
  if (isMasked) shown.emplace([&](double place) { return program.IsHidden(geometry->pointAt(place)); }, places);
  const auto colorAt = [&](double place, GTable<double>& color) {
    converted.Evaluate(geometry->pointAt(shown ? shown->FindNearest(place) : place), color);
  };
  std::vector<GOTracedPiece> pieces = GOTraceColors(colorAt, places, *ranges);
  // Poppler lays the triangles of a mesh over each other, which shows behind a mask.
  const bool isMesh = geometry->type != GOShadingType::kRadial && !isMasked;
  if (isMasked) CutToChanges(pieces, geometry->coords, *ranges);

  const GADoc doc = dict.GetDoc();
  const GADict blend = GOCopyDict(dict, isMesh ? kGADirect : kGAIndirect);
  for (const GInternedName& key : {"Domain"_name, "Matrix"_name, "Function"_name}) blend.Remove(key);
  const GOShadingType type = isMesh ? GOShadingType::kFreeFormMesh : geometry->type;
  blend.Put("ShadingType"_name, GANumber(doc, static_cast<std::int32_t>(type)));
  // Poppler has steps instead of smooth edges where there is one, and they reach beyond a mask. Soft blends need none:
  // browsers give them the domain of all that can be painted.
  if (!isMasked) blend.Put("BBox"_name, GONewNumbers(doc, {box.x0, box.y0, box.x1, box.y1}));
  if (isMesh) {
    const GRect area = GRect{domain[0], domain[2], domain[1], domain[3]}.Transform(matrix);
    return geometry->type == GOShadingType::kAxial ? CreateStrips(blend, pieces, geometry->coords, area, *ranges)
                                                   : CreateFan(blend, pieces, geometry->coords[0], matrix, *ranges);
  }
  const GAArray extend(doc);
  for (std::int32_t i = 0; i < 2; ++i) extend.Append(GABool(doc, true));
  blend.Put("Coords"_name, GONewNumbers(doc, geometry->coords));
  blend.Put("Extend"_name, extend);
  blend.Put("Function"_name, GOCreateTracedFunction(pieces, *ranges, doc));
  return blend;
}

GAObject GOSampleConvertedFunction(const GFunction& function, const GFunction& converter, const GADoc& doc) {
  return SampleConverted(function, converter, doc, function.GetDomain());
}

GAObject GOConvertExponentialFunction(const GOFunctionType2& function, const GFunction& converter, const GADoc& doc) {
  GTable<double> first, last;
  converter.Evaluate(function.GetC0(), first);
  converter.Evaluate(function.GetC1(), last);
  const GADict copy = CopyFunctionFor(function, converter, doc);
  copy.Put("C0"_name, GONewNumbers(doc, first));
  copy.Put("C1"_name, GONewNumbers(doc, last));
  return copy;
}

GAObject GOConvertStitchingFunction(const GOFunctionType3& function, const GFunction& converter, const GADoc& doc) {
  const GAArray pieces(doc);
  const GTable<double>& encode = function.GetEncode();
  GTable<double> lastDomain;
  GAObject last, converted;
  for (std::int32_t i = 0; i < function.GetFunctions().GetCount(); ++i) {
    const GSharedObject<GOFunction>& piece = function.GetFunctions()[i];
    if (!piece) throw GAExWrongObjectType();
    const GTable<double> domain = GetDomainInUse(*piece, encode[2 * i], encode[2 * i + 1]);
    // A hatch has one piece for hundreds of lines.
    if (i == 0 || piece->GetObject() != last || !(domain == lastDomain)) {
      converted = ConvertFunctionByKind(*piece, converter, doc, domain);
      last = piece->GetObject();
      lastDomain = domain;
    }
    pieces.Append(converted);
  }
  const GADict copy = CopyFunctionFor(function, converter, doc);
  copy.Put("Functions"_name, pieces);
  return copy;
}

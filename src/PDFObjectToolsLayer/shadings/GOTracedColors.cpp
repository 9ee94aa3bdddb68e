/*
 * Turns a colour function that can only be asked place by place into straight pieces, and those
 * into PDF function objects. ColorTrace first samples from 0 to 1, closer together where colours
 * change much, and then joins neighbouring samples into lines as long as they fit. Colours are
 * compared as shares of their ranges, so that one tolerance suits all components, and become real
 * values again only in the finished pieces. GOCreateTracedFunction stitches such pieces together
 * and relies on their being in order and meeting each other.
 */
#include "PDFObjectToolsLayer/shadings/GOTracedColors.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <span>
#include <vector>

#include "PDFObjectLayer/core/GONumberArrays.h"

namespace {

struct TracedColor {
  double place;
  std::vector<double> color;  // each component as a share of its range
};

class ColorTrace {
 public:
  ColorTrace(const GOColorAtPlace& colorAt, std::int32_t places, const GTable<double>& ranges)
      : colorAt_(colorAt), ranges_(ranges) {
    traced_.push_back(Look(0));
    for (std::int32_t i = 1; i <= places; ++i) AddUpTo(Look(static_cast<double>(i) / places));
  }

  // A piece is made with the end 1 and shortened when the next one starts, so only the last keeps
  // it. The tiny gap of a hard edge thus falls to the piece before it. FindEndOfLine gets at least
  // one sample further here, because the gap after first is no edge.
  std::vector<GOTracedPiece> GetPieces() const {
    std::vector<GOTracedPiece> pieces;
    for (std::size_t first = 0; first + 1 < traced_.size();) {
      if (IsEdge(first)) {
        ++first;
        continue;
      }
      const std::size_t last = FindEndOfLine(first);
      const double start = pieces.empty() ? 0 : pieces.back().end = traced_[first].place;
      pieces.push_back({start, 1, GetColor(first), GetColor(last)});
      first = last;
    }
    return pieces;
  }

 private:
  static constexpr double kEdge = 1e-6;  // what changes within it does so at once

  TracedColor Look(double place) {
    colorAt_(place, color_);
    TracedColor traced{place, {}};
    for (std::int32_t i = 0; 2 * i + 1 < ranges_.GetCount(); ++i) {
      const double low = ranges_[2 * i], span = ranges_[2 * i + 1] - low;
      // A component without a span, or one the function didn't give, counts as 0, which avoids a
      // division by zero.
      traced.color.push_back(span > 0 && i < color_.GetCount() ? (color_[i] - low) / span : 0);
    }
    return traced;
  }

  // With more between them where the colour changes much.
  void AddUpTo(TracedColor next) {
    constexpr double kMuch = 0.04;
    constexpr std::size_t kMost = 1 << 16;  // a function may jump everywhere
    // This reference must not be used after the first inner call below, which may move the
    // vector's elements.
    const TracedColor& last = traced_.back();
    const bool isClose =
        std::ranges::equal(last.color, next.color, [](double a, double b) { return std::fabs(a - b) <= kMuch; });
    if (!isClose && next.place - last.place > kEdge && traced_.size() < kMost) {
      // The middle goes in first, with whatever it needs before it, so that places keep rising;
      // then next is measured against the new last sample. At a jump, a gap of 1/64 is halved 14
      // times, to about 0.00000095, before kEdge stops it.
      AddUpTo(Look((last.place + next.place) / 2));
      AddUpTo(std::move(next));
    } else {
      traced_.push_back(std::move(next));
    }
  }

  bool IsEdge(std::size_t index) const { return traced_[index + 1].place - traced_[index].place <= kEdge; }

  // The last one for which a line from the first comes close to all between them.
  std::size_t FindEndOfLine(std::size_t first) const {
    constexpr double kTolerance = 0.0075;
    const TracedColor& start = traced_[first];
    struct Slopes {
      double least = -std::numeric_limits<double>::infinity(), most = std::numeric_limits<double>::infinity();
    };
    std::vector<Slopes> slopes(start.color.size());
    std::size_t last = first;
    while (last + 1 < traced_.size() && !IsEdge(last)) {
      const TracedColor& next = traced_[last + 1];
      const double way = next.place - start.place;
      for (std::size_t i = 0; i < start.color.size(); ++i) {
        const double slope = (next.color[i] - start.color[i]) / way;
        if (slope < slopes[i].least || slope > slopes[i].most) return last;
        // Keeps the slopes that pass within the tolerance of the samples so far. After 0.05 at a
        // distance of 0.1 they are 0.425 to 0.575. At 0.2, a colour of 0.11 has the slope 0.55 and
        // continues the line, while 0.12 has 0.6 and ends it at the sample before.
        slopes[i] = {std::max(slopes[i].least, slope - kTolerance / way),
                     std::min(slopes[i].most, slope + kTolerance / way)};
      }
      ++last;
    }
    return last;
  }

  std::vector<double> GetColor(std::size_t index) const {
    constexpr double kDigits = 1e5;
    std::vector<double> color = traced_[index].color;
    for (std::size_t i = 0; i < color.size(); ++i) {
      const std::int32_t at = static_cast<std::int32_t>(2 * i);
      // Rounding to five decimals also lets pieces whose colours differ by less than that share
      // one function object.
      color[i] = std::round((ranges_[at] + color[i] * (ranges_[at + 1] - ranges_[at])) * kDigits) / kDigits;
    }
    return color;
  }

  const GOColorAtPlace& colorAt_;
  const GTable<double>& ranges_;
  std::vector<TracedColor> traced_;
  GTable<double> color_;
};

GADict CreateFunctionOf(const GOTracedPiece& piece, const GADoc& doc) {
  const GADict function(doc, kGAIndirect);
  function.Put("FunctionType"_name, GANumber(doc, 2));
  function.Put("Domain"_name, GONewNumbers(doc, {0, 1}));
  // With the exponent 1 the colour goes in a straight line from C0 to C1.
  function.Put("N"_name, GANumber(doc, 1));
  function.Put("C0"_name, GONewNumbers(doc, std::span(piece.first)));
  function.Put("C1"_name, GONewNumbers(doc, std::span(piece.last)));
  return function;
}

}  // namespace

std::vector<GOTracedPiece> GOTraceColors(const GOColorAtPlace& colorAt, std::int32_t places,
                                         const GTable<double>& ranges) {
  return ColorTrace(colorAt, places, ranges).GetPieces();
}

GADict GOCreateTracedFunction(const std::vector<GOTracedPiece>& pieces, const GTable<double>& ranges,
                              const GADoc& doc) {
  const GAArray functions(doc);
  GTable<double> bounds, encode;
  std::map<std::pair<std::vector<double>, std::vector<double>>, GADict> known;
  for (const GOTracedPiece& piece : pieces) {
    // A stitching function has one bound fewer than functions, so the first start is left out:
    // starts of 0, 0.3 and 0.7 give the bounds 0.3 and 0.7.
    if (!encode.IsEmpty()) bounds.Append(piece.start);
    const auto [at, isNew] = known.try_emplace({piece.first, piece.last});
    if (isNew) at->second = CreateFunctionOf(piece, doc);
    functions.Append(at->second);
    // Each part is stretched to the full 0 to 1, so a piece's function doesn't depend on its place
    // or width, and repeated stripes can use the same one.
    encode.AppendTable({0, 1});
  }
  const GADict stitching(doc, kGAIndirect);
  stitching.Put("FunctionType"_name, GANumber(doc, 3));
  stitching.Put("Domain"_name, GONewNumbers(doc, {0, 1}));
  stitching.Put("Range"_name, GONewNumbers(doc, ranges));
  stitching.Put("Functions"_name, functions);
  stitching.Put("Bounds"_name, GONewNumbers(doc, bounds));
  stitching.Put("Encode"_name, GONewNumbers(doc, encode));
  return stitching;
}

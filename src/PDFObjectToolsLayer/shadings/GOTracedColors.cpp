#include "PDFObjectToolsLayer/shadings/GOTracedColors.h"

#include <algorithm>
#include <cmath>
#include <iterator>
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

  GADict CreateFunction(const GADoc& doc) const {
    const GAArray functions(doc);
    GTable<double> bounds, encode;
    std::map<std::vector<double>, GADict> pieces;
    for (std::size_t first = 0; first + 1 < traced_.size();) {
      if (IsEdge(first)) {
        ++first;
        continue;
      }
      const std::size_t last = FindEndOfLine(first);
      if (!encode.IsEmpty()) bounds.Append(traced_[first].place);
      std::vector<double> ends = GetColor(first);
      std::ranges::copy(GetColor(last), std::back_inserter(ends));
      const auto known = pieces.find(ends);
      functions.Append(known != pieces.end() ? known->second
                                             : pieces.emplace(ends, CreatePiece(doc, ends)).first->second);
      encode.AppendTable({0, 1});
      first = last;
    }

    const GADict stitching(doc, kGAIndirect);
    stitching.Put("FunctionType"_name, GANumber(doc, 3));
    stitching.Put("Domain"_name, GONewNumbers(doc, {0, 1}));
    stitching.Put("Range"_name, GONewNumbers(doc, ranges_));
    stitching.Put("Functions"_name, functions);
    stitching.Put("Bounds"_name, GONewNumbers(doc, bounds));
    stitching.Put("Encode"_name, GONewNumbers(doc, encode));
    return stitching;
  }

 private:
  static constexpr double kEdge = 1e-6;  // what changes within it does so at once

  TracedColor Look(double place) {
    colorAt_(place, color_);
    TracedColor traced{place, {}};
    for (std::int32_t i = 0; 2 * i + 1 < ranges_.GetCount(); ++i) {
      const double low = ranges_[2 * i], span = ranges_[2 * i + 1] - low;
      traced.color.push_back(span > 0 && i < color_.GetCount() ? (color_[i] - low) / span : 0);
    }
    return traced;
  }

  // With more between them where the colour changes much.
  void AddUpTo(TracedColor next) {
    constexpr double kMuch = 0.04;
    constexpr std::size_t kMost = 1 << 16;  // a function may jump everywhere
    const TracedColor& last = traced_.back();
    const bool isClose =
        std::ranges::equal(last.color, next.color, [](double a, double b) { return std::fabs(a - b) <= kMuch; });
    if (!isClose && next.place - last.place > kEdge && traced_.size() < kMost) {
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
    std::vector<double> least(start.color.size(), -std::numeric_limits<double>::infinity());
    std::vector<double> most(start.color.size(), std::numeric_limits<double>::infinity());
    std::size_t last = first;
    while (last + 1 < traced_.size() && !IsEdge(last)) {
      const TracedColor& next = traced_[last + 1];
      const double way = next.place - start.place;
      for (std::size_t i = 0; i < start.color.size(); ++i) {
        const double slope = (next.color[i] - start.color[i]) / way;
        if (slope < least[i] || slope > most[i]) return last;
        least[i] = std::max(least[i], slope - kTolerance / way);
        most[i] = std::min(most[i], slope + kTolerance / way);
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
      color[i] = std::round((ranges_[at] + color[i] * (ranges_[at + 1] - ranges_[at])) * kDigits) / kDigits;
    }
    return color;
  }

  static GADict CreatePiece(const GADoc& doc, const std::vector<double>& ends) {
    const std::span<const double> all(ends);
    const GADict piece(doc, kGAIndirect);
    piece.Put("FunctionType"_name, GANumber(doc, 2));
    piece.Put("Domain"_name, GONewNumbers(doc, {0, 1}));
    piece.Put("N"_name, GANumber(doc, 1));
    piece.Put("C0"_name, GONewNumbers(doc, all.first(all.size() / 2)));
    piece.Put("C1"_name, GONewNumbers(doc, all.last(all.size() / 2)));
    return piece;
  }

  const GOColorAtPlace& colorAt_;
  const GTable<double>& ranges_;
  std::vector<TracedColor> traced_;
  GTable<double> color_;
};

}  // namespace

GADict GOCreateTracedFunction(const GOColorAtPlace& colorAt, std::int32_t places, const GTable<double>& ranges,
                              const GADoc& doc) {
  return ColorTrace(colorAt, places, ranges).CreateFunction(doc);
}

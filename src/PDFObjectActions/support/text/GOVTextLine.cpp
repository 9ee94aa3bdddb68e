#include "PDFObjectActions/support/text/GOVTextLine.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOText.h"

namespace {

// A text, or several that follow one another.
struct PieceOfLine {
  explicit PieceOfLine(const GOText& text) : hasGlyphs(text.GetBaseline(start, end)), size(text.GetRenderedFontSize()) {
    hasGlyphs = hasGlyphs && GetLength() > 0;
  }
  double GetLength() const { return std::hypot(end.x - start.x, end.y - start.y); }
  // How far along the baseline, from its start.
  double Locate(const GPoint& point) const {
    return ((point.x - start.x) * (end.x - start.x) + (point.y - start.y) * (end.y - start.y)) / GetLength();
  }
  bool Reaches(const PieceOfLine& other) const {
    constexpr double kWidestGap = 1, kHighestStep = 0.5;  // in font sizes
    const double em = std::max(std::fabs(size), std::fabs(other.size));
    const double from = Locate(other.start), to = Locate(other.end);
    const double aside = std::hypot(other.start.x - start.x, other.start.y - start.y);
    return std::min(from, to) <= GetLength() + kWidestGap * em && std::max(from, to) >= -kWidestGap * em &&
           aside * aside - from * from <= kHighestStep * em * kHighestStep * em;
  }

  GPoint start, end;
  bool hasGlyphs;
  double size;
};

// Takes one after the other, also where they follow a curve, or a shadow comes before its word.
class LineOfPieces {
 public:
  explicit LineOfPieces(const GOText& first) : whole_(first), last_(whole_) {}
  bool Add(const GOText& text) {
    const PieceOfLine next(text);
    if (!last_.hasGlyphs || !next.hasGlyphs || (!whole_.Reaches(next) && !last_.Reaches(next))) return false;
    if (whole_.Locate(next.start) < 0) whole_.start = next.start;
    if (whole_.Locate(next.end) > whole_.GetLength()) whole_.end = next.end;
    last_ = next;
    return true;
  }

 private:
  PieceOfLine whole_, last_;
};

}  // namespace

std::vector<GOText*> GOVGetTextLine(GOText& text) {
  std::vector<GOText*> line{&text};
  const GOContent* const content = text.GetParent();
  const std::int32_t index = content ? content->IndexOfObject(text) : -1;
  if (index < 0) return line;
  for (const std::int32_t step : {-1, 1}) {
    LineOfPieces pieces(text);
    for (std::int32_t i = index + step; i >= 0 && i < content->GetObjectCount(); i += step) {
      if (!content->GetObjectAt(i).IsKind(GOObjectKind::kText)) continue;
      auto& next = static_cast<GOText&>(content->GetObjectAt(i));
      if (!pieces.Add(next)) break;
      line.push_back(&next);
    }
    if (step < 0) std::ranges::reverse(line);
  }
  return line;
}

/*
 * Finds texts whose bold, slanted or outlined look comes from the way they are painted. Slant and
 * outline can be read from the text alone, but a bold made by printing twice shows only in
 * comparison with other texts. So SelectBeginPage collects the characters of the page, lets
 * PrintedChars pair the repeated ones, and keeps the creation numbers of both texts for SelectText
 * to look up.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectFontArtificial.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>
#include <vector>

#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectActions/support/collectors/GOVCollectChars.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClipText.h"

namespace {

// Null for an invisible text, and for one in two colours.
const GOColor* GetSingleColor(const GOText& text) {
  if (!text.IsFilled()) return text.IsStroked() ? &text.GetStrokeColor() : nullptr;
  return !text.IsStroked() || text.GetFillColor().Equals(text.GetStrokeColor()) ? &text.GetFillColor() : nullptr;
}

// The limits are strict, so a limit of 0, as a box without width would give, is not met even by
// two equal boxes.
bool BoxesLieWithin(const GRect& a, const GRect& b, double x, double y) {
  return std::fabs(a.x0 - b.x0) < x && std::fabs(a.x1 - b.x1) < x && std::fabs(a.y0 - b.y0) < y &&
         std::fabs(a.y1 - b.y1) < y;
}

bool BoxesMostlyOverlap(const GRect& a, const GRect& b) {
  constexpr double kShare = 0.85, kReliefOfShortSide = 0.05;
  const auto isInside = [](const GRect& in, const GRect& out) {
    return out.x0 < in.x0 && out.y0 < in.y0 && in.x1 < out.x1 && in.y1 < out.y1;
  };
  const double commonWidth = std::min(a.x1, b.x1) - std::max(a.x0, b.x0);
  const double commonHeight = std::min(a.y1, b.y1) - std::max(a.y0, b.y0);
  // Past this point the joint width and height are positive, so the ratios below cannot divide by
  // zero.
  if (commonWidth <= 0 || commonHeight <= 0) return false;
  if (isInside(a, b) || isInside(b, a)) return true;
  const double width = std::max(a.x1, b.x1) - std::min(a.x0, b.x0),
               height = std::max(a.y1, b.y1) - std::min(a.y0, b.y0);
  // The longer the joint box is, the less its short side must have in common. For 10 by 20 the
  // ratio is 2 and the share 0.85 - 2 * 0.05 = 0.75, so the boxes must share more than 7.5 of the
  // width and more than 17 of the height.
  const double shortShare = kShare - std::max(width / height, height / width) * kReliefOfShortSide;
  return commonWidth > width * (height <= width ? kShare : shortShare) &&
         commonHeight > height * (height <= width ? shortShare : kShare);
}

enum class Print { kCoincident, kOffset };

// For two boxes 8 wide, vertical edges less than 0.008 apart can still be coincident, and those
// less than 2 apart can be an offset print. An offset must also pass the overlap test, since edges
// may each be near enough while too little is shared.
std::optional<Print> ComparePrints(const GRect& a, const GRect& b) {
  constexpr double kNoise = 0.001, kLargestOffset = 0.25;
  if (BoxesLieWithin(a, b, a.GetWidth() * kNoise, a.GetHeight() * kNoise)) return Print::kCoincident;
  const bool isOffset = BoxesLieWithin(a, b, (a.GetWidth() + b.GetWidth()) / 2 * kLargestOffset,
                                       (a.GetHeight() + b.GetHeight()) / 2 * kLargestOffset) &&
                        BoxesMostlyOverlap(a, b);
  return isOffset ? std::optional(Print::kOffset) : std::nullopt;
}

// The characters of a page's texts, ordered so that the second prints of one are found without a look at the others.
class PrintedChars {
 public:
  struct Pair {
    std::int32_t text, later;
    const GOCollectedChar *one, *other;
    Print print;
    auto GetOrder() const { return std::tie(text, later, one, other); }
  };

  explicit PrintedChars(const GTable<GOCollectedText>& texts) {
    for (const std::int32_t i : FindCoveredTexts(texts)) {
      // Texts without a single colour drop out here, which is why SelectBeginPage can use
      // GetSingleColor on the texts of a pair without a test for null.
      if (GetSingleColor(*texts[i].text)) chars_.emplace_back(i, texts[i].ReadChars());
    }
    // The entries point into the tables that chars_ holds, so they are made only when chars_ has
    // stopped growing.
    for (const auto& [text, chars] : chars_) {
      for (const GOCollectedChar& one : chars) {
        if (one.HasArea()) entries_.push_back({one.code.ToNumber(), text, one.box.y0, one.box.x0, &one});
      }
    }
    std::ranges::sort(entries_, {}, [](const Entry& entry) { return std::tie(entry.code, entry.y, entry.x); });
    rowEnds_.resize(entries_.size());
    // Runs backwards so that an entry can take over the end of its row from the next one. Two
    // entries of one code and height, followed by one of another code, get the ends 2, 2 and 3.
    for (std::size_t i = entries_.size(); i-- > 0;) {
      const bool isLast =
          i + 1 == entries_.size() || entries_[i].code != entries_[i + 1].code || entries_[i].y != entries_[i + 1].y;
      rowEnds_[i] = isLast ? i + 1 : rowEnds_[i + 1];
    }
  }

  // Each text with each later one that prints a character of it again. The first such pair of characters tells how.
  std::vector<Pair> FindPrints() const {
    std::vector<Pair> pairs;
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      // No second print lies further off than a third of the size.
      const Entry& entry = entries_[i];
      const double reachX = entry.one->box.GetWidth() / 3, reachY = entry.one->box.GetHeight() / 3;
      // The search only goes forward in the sorted order, so two characters are compared once,
      // from the one that comes first.
      ComparePart(entry, i + 1, rowEnds_[i], entry.x + reachX, pairs);
      for (std::size_t row = rowEnds_[i];
           row < entries_.size() && entries_[row].code == entry.code && entries_[row].y <= entry.y + reachY;
           row = rowEnds_[row]) {
        const auto from = entries_.begin() + row, to = entries_.begin() + rowEnds_[row];
        // In a further row the other print may also lie to the left, so the search starts at x
        // less the reach, not at x.
        const auto first = std::ranges::lower_bound(from, to, entry.x - reachX, {}, &Entry::x);
        ComparePart(entry, first - entries_.begin(), rowEnds_[row], entry.x + reachX, pairs);
      }
    }
    std::ranges::sort(pairs, {}, &Pair::GetOrder);
    const auto isSame = [](const Pair& a, const Pair& b) { return a.text == b.text && a.later == b.later; };
    pairs.erase(std::unique(pairs.begin(), pairs.end(), isSame), pairs.end());
    return pairs;
  }

 private:
  struct Entry {
    std::uint32_t code;
    std::int32_t text;
    double y, x;
    const GOCollectedChar* one;
  };

  // The texts of which another may print characters again; nearly always there are none.
  static std::vector<std::int32_t> FindCoveredTexts(const GTable<GOCollectedText>& texts) {
    // Two prints have more than half of the smaller one's width and height in common.
    constexpr double kLeastShare = 0.5;
    constexpr std::size_t kMostComparisonsEach = 200;
    std::vector<const GOCollectedText*> byHeight;
    for (const GOCollectedText& text : texts) {
      if (!text.box.IsEmpty()) byHeight.push_back(&text);
    }
    const auto isLower = [](const GOCollectedText* a, const GOCollectedText* b) { return a->box.y0 < b->box.y0; };
    std::sort(byHeight.begin(), byHeight.end(), isLower);

    std::vector<bool> isCovered(static_cast<std::size_t>(texts.GetCount()));
    // All texts draw on one budget: 50 of them have 10000 comparisons together, and a single one
    // may use more than 200.
    std::size_t left = byHeight.size() * kMostComparisonsEach;
    for (std::size_t i = 0; i < byHeight.size() && left > 0; ++i) {
      const GOCollectedText& a = *byHeight[i];
      // The texts are sorted by their lower edge, so the first one that starts at or above the top
      // of a ends the search for a. For the same reason b.box.y0 is the lower edge of the common
      // part below.
      for (std::size_t j = i + 1; j < byHeight.size() && byHeight[j]->box.y0 < a.box.y1 && left > 0; ++j, --left) {
        const GOCollectedText& b = *byHeight[j];
        const double width = std::min(a.box.x1, b.box.x1) - std::max(a.box.x0, b.box.x0);
        const double height = std::min(a.box.y1, b.box.y1) - b.box.y0;
        if (width > kLeastShare * std::min(a.smallest.width, b.smallest.width) &&
            height > kLeastShare * std::min(a.smallest.height, b.smallest.height)) {
          isCovered[&a - texts.begin()] = isCovered[&b - texts.begin()] = true;
        }
      }
    }
    std::vector<std::int32_t> covered;
    for (std::int32_t i = 0; i < texts.GetCount(); ++i) {
      if (isCovered[i] || left == 0) covered.push_back(i);  // too many to compare: all may be
    }
    return covered;
  }

  void ComparePart(const Entry& entry, std::size_t from, std::size_t to, double lastX, std::vector<Pair>& pairs) const {
    for (std::size_t i = from; i < to && entries_[i].x <= lastX; ++i) {
      const Entry& second = entries_[i];
      // The sort knows only the number of a code, so the codes themselves are compared as well.
      if (second.text == entry.text || !(second.one->code == entry.one->code)) continue;
      // Put in the order of the page's texts, whichever was met first, so that the same two texts
      // give equal pairs and FindPrints can drop the repeats.
      const auto& [early, late] = std::minmax(entry, second, [](auto& a, auto& b) { return a.text < b.text; });
      if (const auto print = ComparePrints(early.one->box, late.one->box))
        pairs.push_back({early.text, late.text, early.one, late.one, *print});
    }
  }

  std::vector<std::pair<std::int32_t, GTable<GOCollectedChar>>> chars_;
  std::vector<Entry> entries_;
  std::vector<std::size_t> rowEnds_;  // beside each entry, where those of its code and height end
};

}  // namespace

GOVSelectFontArtificial::GOVSelectFontArtificial(Style style)
    : GOVClass({.id = 4229, .certify = GOVCertify::kRenderingContent}), style_(style) {
  Ready();
}

bool GOVSelectFontArtificial::SelectBeginPage(GOPage& page) {
  // Done before the style is looked at, so that no numbers of an earlier page are left for
  // SelectText.
  doubled_.Reset();
  if (style_ != kBold) return false;
  GTable<GOCollectedText>& texts = *texts_;
  texts.Clear();
  GOVCollectChars collector(texts);
  page.ProcessContent(collector);
  for (const PrintedChars::Pair& pair : PrintedChars(texts).FindPrints()) {
    const GOText &text = *texts[pair.text].text, &other = *texts[pair.later].text;
    // Prints on the same spot count only if one text is stroked where the other is filled. Offset
    // prints count either way, but both kinds need the same colour.
    const bool isMixed = (text.IsStroked() && other.IsFilled()) || (text.IsFilled() && other.IsStroked());
    if ((pair.print == Print::kOffset || isMixed) && GetSingleColor(text)->Equals(*GetSingleColor(other)))
      doubled_->insert({text.GetCreationNumber(), other.GetCreationNumber()});
  }
  // The page itself is not selected: this step only prepares SelectText.
  return false;
}

bool GOVSelectFontArtificial::SelectText(GOText& text) {
  switch (style_) {
    case kBold:
      // With both fill and stroke, GetSingleColor is null just when the two colours differ, so
      // such a text is either bold here or an outline below, not both.
      return (text.IsFilled() && text.IsStroked() && GetSingleColor(text)) ||
             doubled_->contains(text.GetCreationNumber());
    case kItalic:
      return GOVPageMatrix(text).IsSkewed();
    case kOutline:
      return text.IsStroked() && (!text.IsFilled() || !GetSingleColor(text));
  }
  return false;
}

bool GOVSelectFontArtificial::SelectClipText(GOClipText& text) {
  // A clipping text paints nothing itself, so neither strokes nor a second print can give it a
  // style.
  return style_ == kItalic && GOVPageMatrix(text).IsSkewed();
}

const GOVRegistration<GOVSelectFontArtificial> kRegisterSelectFontArtificial;

#include "PDFObjectActions/selectors/fonts/GOVSelectFontArtificial.h"

#include <algorithm>
#include <limits>
#include <map>
#include <tuple>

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
  if (commonWidth <= 0 || commonHeight <= 0) return false;
  if (isInside(a, b) || isInside(b, a)) return true;
  const double width = std::max(a.x1, b.x1) - std::min(a.x0, b.x0),
               height = std::max(a.y1, b.y1) - std::min(a.y0, b.y0);
  const double shortShare = kShare - std::max(width / height, height / width) * kReliefOfShortSide;
  return commonWidth > width * (height <= width ? kShare : shortShare) &&
         commonHeight > height * (height <= width ? shortShare : kShare);
}

// The characters of a page's texts, ordered so that the second prints of one are found without a look at the others.
class PrintedChars {
 public:
  enum Print { kCoincident, kOffset };

  explicit PrintedChars(const GTable<GOCollectedText>& texts) : texts_(texts) {
    for (std::int32_t i = 0; i < texts.GetCount(); ++i) {
      if (!GetSingleColor(*texts[i].text)) continue;
      for (const GOCollectedChar& one : texts[i].chars) {
        if (HasArea(one.box)) entries_.push_back({{one.code.ToNumber(), one.box.y0, one.box.x0}, i, &one});
      }
    }
    std::ranges::sort(entries_, {}, &Entry::key);
  }

  // The later texts that print a character of this one again. The first such pair of characters tells how.
  std::map<std::int32_t, Print> FindPrints(std::int32_t text) const {
    constexpr double kNoise = 0.001, kLargestOffset = 0.25;
    std::map<std::int32_t, Print> prints;
    std::vector<const Entry*> near;
    for (const GOCollectedChar& one : texts_[text].chars) {
      if (!HasArea(one.box)) continue;
      FindNear(one, text, near);
      for (const Entry* entry : near) {
        const GRect &a = one.box, &b = entry->one->box;
        if (BoxesLieWithin(a, b, a.GetWidth() * kNoise, a.GetHeight() * kNoise)) {
          prints.emplace(entry->text, kCoincident);
        } else if (BoxesLieWithin(a, b, (a.GetWidth() + b.GetWidth()) / 2 * kLargestOffset,
                                  (a.GetHeight() + b.GetHeight()) / 2 * kLargestOffset) &&
                   BoxesMostlyOverlap(a, b)) {
          prints.emplace(entry->text, kOffset);
        }
      }
    }
    return prints;
  }

 private:
  using Key = std::tuple<std::uint32_t, double, double>;  // code, bottom, left
  struct Entry {
    Key key;
    std::int32_t text;
    const GOCollectedChar* one;
  };

  static bool HasArea(const GRect& box) { return std::isnormal(box.GetWidth()) && std::isnormal(box.GetHeight()); }

  // Those of later texts, each text's in its order. No second print lies further off than a third of the size.
  void FindNear(const GOCollectedChar& one, std::int32_t text, std::vector<const Entry*>& near) const {
    constexpr double kEnd = std::numeric_limits<double>::infinity();
    const std::uint32_t code = one.code.ToNumber();
    const double reachX = one.box.GetWidth() / 3, reachY = one.box.GetHeight() / 3;
    const auto seek = [&](auto from, double y, double x) {
      return std::ranges::lower_bound(from, entries_.end(), Key{code, y, x}, {}, &Entry::key);
    };
    near.clear();
    auto at = seek(entries_.begin(), one.box.y0 - reachY, -kEnd);
    while (at != entries_.end() && at->key < Key{code, one.box.y0 + reachY, kEnd}) {
      const double row = at->one->box.y0;
      for (at = seek(at, row, one.box.x0 - reachX);
           at != entries_.end() && at->key <= Key{code, row, one.box.x0 + reachX}; ++at) {
        if (at->text > text && at->one->code == one.code) near.push_back(&*at);
      }
      at = seek(at, row, kEnd);
    }
    std::ranges::sort(near, {}, &Entry::one);
  }

  const GTable<GOCollectedText>& texts_;
  std::vector<Entry> entries_;
};

}  // namespace

GOVSelectFontArtificial::GOVSelectFontArtificial(Style style)
    : GOVClass({.id = 4229, .certify = GOVCertify::kRenderingContent}), style_(style) {
  Ready();
}

bool GOVSelectFontArtificial::SelectBeginPage(GOPage& page) {
  doubled_.Reset();
  if (style_ != kBold) return false;
  GTable<GOCollectedText> texts;
  GOVCollectChars collector(texts);
  page.ProcessContent(collector);
  const PrintedChars chars(texts);
  for (std::int32_t i = 0; i < texts.GetCount(); ++i) {
    const GOText& text = *texts[i].text;
    const GOColor* color = GetSingleColor(text);
    if (!color) continue;
    for (const auto& [index, print] : chars.FindPrints(i)) {
      const GOText& other = *texts[index].text;
      const bool isMixed = (text.IsStroked() && other.IsFilled()) || (text.IsFilled() && other.IsStroked());
      if ((print == PrintedChars::kOffset || isMixed) && color->Equals(*GetSingleColor(other)))
        doubled_->insert({text.GetCreationNumber(), other.GetCreationNumber()});
    }
  }
  return false;
}

bool GOVSelectFontArtificial::SelectText(GOText& text) {
  switch (style_) {
    case kBold:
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
  return style_ == kItalic && GOVPageMatrix(text).IsSkewed();
}

const GOVRegistration<GOVSelectFontArtificial> kRegisterSelectFontArtificial;

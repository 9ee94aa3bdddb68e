#include "PDFObjectActions/fixes/transparency/GOVLookBefore.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/text/GUUID.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparency.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "PDFObjectActions/support/bounds/GOVMergeRect.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVMaskOutline.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "colour/GCICCProfile.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

namespace {

// Finds the box around all that may look different once it is opaque. Groups alone make no difference, but for what
// overprints: it may meet nothing in them. Opaque words on the page are known apart: what lay on them may go beneath.
class TransparentArea final : public GOVCollector {
 public:
  TransparentArea(const GRect& page, bool all)
      : GOVCollector(GOVKinds::kAllContents - GOVKinds::kSoftMaskContent), page_(page), all_(all) {}
  const GRect& Get() const { return area_; }
  // Whether colors on the page are CMYK or spot inks, and none RGB or Lab.
  bool IsInCMYK() const { return hasCMYK_ && !hasOthers_; }
  bool IsMixed() const { return hasCMYK_ && hasOthers_; }
  bool HasOverprint() const { return hasOverprint_; }
  std::vector<GRect> TakeWords() { return std::move(words_); }

  void VisitElement(GOElement& element) override {
    const bool isTransparent = tests_.SelectElement(element);
    Add(element, isTransparent);
    NoteColors(element);
    if (isTransparent || groups_ > 0 || !element.IsKind(GOObjectKind::kText) || !GOVPaints(element).GetSides() ||
        GOContextStack::GetSpecialContentDepth() > 0)
      return;
    GTry([&] { words_.push_back(GOVGetClippedBox(element)); });
  }
  void VisitImage(GOImage& image) override {
    Add(image, tests_.SelectImage(image));
    NoteColors(image);
  }
  void BeginForm(GOForm& form) override {
    const bool isTransparent = tests_.SelectElement(form);
    groups_ += isTransparent;
    Add(form, isTransparent || HidesByOverprint(form));
  }
  void EndForm(GOForm& form) override { groups_ -= tests_.SelectElement(form); }

 private:
  static bool HidesByOverprint(GOForm& group) {
    if (!group.IsIsolated() && !group.IsKnockout()) return false;
    GOVCollectGroup content;
    group.Accept(content);
    return std::ranges::any_of(content.elements, [](const GOElement* element) {
      return element->GetFillOverprint() || element->GetStrokeOverprint();
    });
  }

  void NoteColors(GOElement& element) {
    hasOverprint_ |= element.GetFillOverprint() || element.GetStrokeOverprint();
    GOVPaints(element).ForEachSpace([&](const GOColorSpaceResource& space) {
      const std::int32_t family = GOColorSpaceProcessFamily(&space);
      hasCMYK_ |= family == kGCCMYK || GOVIsOfSpotInks(space) || GOColorantNames::HasSpot(space);
      hasOthers_ |= family == kGCRGB || family == kGCLab;
    });
  }

  void Add(const GOElement& element, bool isTransparent) {
    const GOSelectable& judged = element;
    if (!isTransparent || !(all_ || judged.GetEntry(1))) return;
    // A pattern or a glyph may be used anywhere.
    const bool isMeasured = GOContextStack::GetSpecialContentDepth() == 0 &&
                            GTry([&] { GOVBounds::Unite(area_, GOVBounds::Cut(GOVGetClippedBox(element), page_)); });
    if (!isMeasured) area_ = page_;
  }

  const GRect page_;
  const bool all_;
  GRect area_;
  std::vector<GRect> words_;
  bool hasCMYK_ = false, hasOthers_ = false, hasOverprint_ = false;
  std::int32_t groups_ = 0;  // transparent ones around the current element
  GOVSelectTransparency tests_;
};

// The pixels in some boxes, of which there may be thousands. Each may reach further right and down.
class BoxedPixels {
 public:
  BoxedPixels(const std::vector<GRect>& boxes, const GMatrix& toPixels, const GIntSize& size, std::int32_t further = 0)
      : width_(size.width + 1), counts_(static_cast<std::size_t>(width_) * (size.height + 1)) {
    for (const GRect& box : boxes) {
      GIntRect rect = GIntRect::Enclosing(GRect(box).Transform(toPixels));
      rect.x1 += further, rect.y1 += further;
      rect = rect.Intersect(GprMakeIntRect({}, size));
      ++At(rect.x0, rect.y0), --At(rect.x1, rect.y0), --At(rect.x0, rect.y1), ++At(rect.x1, rect.y1);
    }
    for (std::int32_t y = 0; y <= size.height; ++y) {
      for (std::int32_t x = 0; x < size.width; ++x) At(x + 1, y) += At(x, y);
    }
    for (std::size_t i = width_; i < counts_.size(); ++i) counts_[i] += counts_[i - width_];
  }
  bool Has(std::int32_t x, std::int32_t y) const { return counts_[static_cast<std::size_t>(y) * width_ + x] > 0; }

 private:
  std::int32_t& At(std::int32_t x, std::int32_t y) { return counts_[static_cast<std::size_t>(y) * width_ + x]; }

  std::int32_t width_;
  std::vector<std::int32_t> counts_;
};

// Finds the areas among pixels that are given row by row.
class AreaFinder {
 public:
  explicit AreaFinder(std::int32_t width, std::int32_t leastSide = 4)
      : sides_(width + 1), above_(width + 1), leastSide_(leastSide) {}

  // Whether a square of pixels in the area that is wide enough to be seen ends at this one.
  bool Add(std::int32_t x, bool isInArea) {
    if (x == 0) std::swap(sides_, above_);
    sides_[x + 1] = isInArea ? 1 + std::min({sides_[x], above_[x], above_[x + 1]}) : 0;
    return sides_[x + 1] >= leastSide_;
  }

 private:
  std::vector<std::int32_t> sides_, above_;  // of the largest square that ends at each pixel
  std::int32_t leastSide_;
};

// By the profiles of colour management, as far as it names them.
void Convert(const GOColorSpaceResource& from, const GOColorSpaceResource& to, const GTable<double>& in,
             GTable<double>& out) {
  GOConversionSettings settings = GOConversionSettings::For(GOColorUse::kImage);
  std::shared_ptr<const GOColorConversion> conversion;
  if (!GTry([&] { conversion = GOColorConversion::Find(from, to, settings); })) {
    settings.useEngine = false;
    conversion = GOColorConversion::Find(from, to, settings);
  }
  conversion->Convert(in, settings, out);
}

// White in the space in which the page blends: that of its group, else that of its colors. What multiplies in RGB gets
// darker in CMYK.
GOColor GetPaperOnScreen(GOPage& page, bool isInCMYK) {
  if (!GOConversionSettings::For(GOColorUse::kImage).useEngine) {
    if (isInCMYK) return GOColor::CMYK(0, 0, 0, 0);
    if (!page.GetGroupColorSpace()) return GOColor::RGB(1, 1, 1);  // a calibrated one takes long
  }
  return GOVRasterSetup().GetBackground(page, isInCMYK ? kGCCMYK : kGCRGB, true);
}

}  // namespace

// Two pictures of one area. What counts is what a reader misses: places in another color, as the eye takes them in from
// some way off, and lines, letters and edges that are gone.
class GOVLookBefore::Comparison {
 public:
  static constexpr std::int32_t kSide = 4;  // of the squares that the eye takes in
  static constexpr std::int32_t kNear = 2;  // where an edge may have moved

  // What is taken from two pictures of a page may lack words and lines that the first one has.
  Comparison(const Picture& first, const Picture& before, const Picture& after)
      : first_(first), before_(before), after_(after) {}

  static double GetDistance(const Picture::Pixel& a, const Picture::Pixel& b) {
    return GetDistance(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
  }

  // `use(x, y)` for each place. Opaque words may get clearer where something lay on them.
  template <class Use>
  void ForEachLoss(const BoxedPixels& faded, const BoxedPixels& words, Use use) const {
    constexpr double kPaleColor = 12, kEdge = 15, kWhite = 2;  // of 255
    constexpr std::int32_t kBoxSide = 8;
    const auto [width, height] = before_.size;
    const auto isInside = [width = width, height = height](std::int32_t x, std::int32_t y) {
      return std::min({x, y, width - 1 - x, height - 1 - y}) > kNear;  // an edge may have lain beyond
    };
    AreaFinder boxes(width, kBoxSide);
    for (std::int32_t y = 0; y < height; ++y) {
      for (std::int32_t x = 0; x < width; ++x) {
        // Where a pale ground is gone, such as around a logo, a white box stands out. What faded out leaves an edge.
        const double change = GetDistance(At(before_, x, y), At(after_, x, y));
        const bool isBox = boxes.Add(
            x, change > kPaleColor && !faded.Has(x, y) && GetDistance(At(after_, x, y), {255, 255, 255}) <= kWhite);
        if (isBox || (GetMeanChange(x, y) > kOtherColor && !(words.Has(x, y) && IsClearer(x, y)))) {
          use(x, y);
        } else if (const double edge = std::max(GetEdge(first_, x, y), GetEdge(before_, x, y));
                   edge > kEdge && IsMissing(edge, after_, x, y)) {
          use(x, y);
        } else if (const double line = GetEdge(after_, x, y); line > kEdge && !faded.Has(x, y) && !words.Has(x, y) &&
                                                              isInside(x, y) && IsMissing(line, before_, x, y)) {
          use(x, y);  // such as a thin line that was faint
        }
      }
    }
  }

  // Whether an area in another color is wide enough to be noticed, or a headline in quite another. Small text is not.
  bool HasOtherColors() const {
    constexpr std::int32_t kAreaSide = 10, kHeadlineSide = 5;
    constexpr double kQuiteAnother = 24;  // of 255
    AreaFinder areas(before_.size.width, kAreaSide), headlines(before_.size.width, kHeadlineSide);
    for (std::int32_t y = 0; y < before_.size.height; ++y) {
      for (std::int32_t x = 0; x < before_.size.width; ++x) {
        const double change = GetDistance(At(before_, x, y), At(after_, x, y));
        const bool isArea = areas.Add(x, change > kOtherColor), isHeadline = headlines.Add(x, change > kQuiteAnother);
        if (isArea || isHeadline) return true;
      }
    }
    return false;
  }

  // The same where a clear tint of a spot ink is gone, or much of it where it printed in full. Where something faded
  // out, places count only if most look as before, or had more than half of the ink: then it didn't go with a faint
  // edge.
  template <class Use>
  void ForEachLoss(const Picture::Plate& plate, const BoxedPixels& faded, Use use) const {
    constexpr std::int32_t kClearTint = 20, kMostAtEdge = 140, kPartLeft = 4, kUnseen = 5;  // of 255
    const auto same = std::ranges::find(after_.plates, plate.ink, &Picture::Plate::ink);
    const bool isEmpty = same == after_.plates.end() || same->tints.empty();
    const std::vector<std::uint8_t> left = isEmpty ? std::vector<std::uint8_t>(plate.tints.size()) : same->tints;
    const auto width = static_cast<std::size_t>(before_.size.width);
    const auto isGone = [&](std::size_t at) {
      const std::int32_t tint = plate.tints[at];
      return tint >= kClearTint && left[at] < tint / kPartLeft;
    };
    const auto isAtEdge = [&](std::size_t at) {
      return plate.tints[at] <= kMostAtEdge &&
             faded.Has(static_cast<std::int32_t>(at % width), static_cast<std::int32_t>(at / width));
    };
    const auto looksAsBefore = [&](std::size_t at) {
      const Picture::Pixel& now = after_.pixels[at];
      const double withoutInk = GetDistance(now, before_.withoutSpotInks[at]);
      return GetDistance(now, before_.pixels[at]) < kUnseen + withoutInk / kPartLeft;
    };
    // A color that fades out into another passes the one that covers it somewhere, which says nothing.
    std::size_t atEdge = 0, alike = 0;
    for (std::size_t at = 0; at < plate.tints.size(); ++at) {
      if (isGone(at) && isAtEdge(at)) ++atEdge, alike += looksAsBefore(at);
    }
    const bool isAlike = 2 * alike > atEdge;
    AreaFinder lost(before_.size.width);
    for (std::size_t at = 0; at < plate.tints.size(); ++at) {
      const auto x = static_cast<std::int32_t>(at % width), y = static_cast<std::int32_t>(at / width);
      const bool isThin = plate.tints[at] >= kFullTint && left[at] < kMostLeft * plate.tints[at];
      const bool isLost = lost.Add(x, isThin || (isGone(at) && (!isAtEdge(at) || (isAlike && looksAsBefore(at)))));
      if (isLost || (!faded.Has(x, y) && IsNarrowLoss(plate.tints, left, x, y))) use(x, y);
    }
  }

  // Where this ink prints much more than anywhere near before, though the page looks alike, as with white ink and
  // varnish.
  template <class Use>
  void ForEachGain(const Picture::Plate& plate, const BoxedPixels& faded, Use use) const {
    constexpr std::int32_t kClearGain = 64;  // of 255
    const auto same = std::ranges::find(before_.plates, plate.ink, &Picture::Plate::ink);
    const bool wasEmpty = same == before_.plates.end() || same->tints.empty();
    const auto [width, height] = before_.size;
    const auto getMostNear = [&, width = width, height = height](std::int32_t x, std::int32_t y) {
      std::int32_t most = 0;
      for (std::int32_t v = std::max(y - kNear, 0); v <= std::min(y + kNear, height - 1); ++v) {
        for (std::int32_t u = std::max(x - kNear, 0); u <= std::min(x + kNear, width - 1); ++u)
          most = std::max<std::int32_t>(most, same->tints[static_cast<std::size_t>(v) * width + u]);
      }
      return most;
    };
    for (std::size_t at = 0; at < plate.tints.size(); ++at) {
      if (plate.tints[at] < (wasEmpty ? 0 : same->tints[at]) + kClearGain) continue;
      const auto x = static_cast<std::int32_t>(at % width), y = static_cast<std::int32_t>(at / width);
      const bool isGain = !faded.Has(x, y) && (wasEmpty || plate.tints[at] >= getMostNear(x, y) + kClearGain);
      if (isGain && GetDistance(before_.pixels[at], after_.pixels[at]) <= kOtherColor) use(x, y);
    }
  }

 private:
  static constexpr double kOtherColor = 16;       // of 255
  static constexpr std::int32_t kFullTint = 245;  // of 255
  static constexpr double kMostLeft = 0.65;       // where much of a full ink is gone

  static const Picture::Pixel& At(const Picture& picture, std::int32_t x, std::int32_t y) {
    return picture.pixels[static_cast<std::size_t>(y) * picture.size.width + x];
  }

  static double GetDistance(double red, double green, double blue) {
    return std::sqrt((red * red + green * green + blue * blue) / 3);  // a hue counts as much as a tone
  }

  // In the square that ends at this pixel, where small letters and thin lines count by their share.
  double GetMeanChange(std::int32_t x, std::int32_t y) const {
    if (x + 1 < kSide || y + 1 < kSide) return 0;
    std::array<std::int32_t, 3> sums{};
    for (std::int32_t v = y + 1 - kSide; v <= y; ++v) {
      for (std::int32_t u = x + 1 - kSide; u <= x; ++u) {
        const Picture::Pixel &before = At(before_, u, v), &after = At(after_, u, v);
        for (std::size_t i = 0; i < sums.size(); ++i) sums[i] += before[i] - after[i];
      }
    }
    return GetDistance(sums[0], sums[1], sums[2]) / (kSide * kSide);
  }

  // Whether a thin line or letter of an ink is gone here, or much of a full one, such as words in white ink that also
  // lay in a faint area of it. Or one that lies on the ink knocks it out where it printed in full, or half beneath a
  // faint one. A half-transparent panel may do without it beneath words.
  bool IsNarrowLoss(const std::vector<std::uint8_t>& before, const std::vector<std::uint8_t>& after, std::int32_t x,
                    std::int32_t y) const {
    constexpr std::int32_t kClearLine = 20, kBeneathFaint = 120, kNearlyFull = 200;  // of 255
    constexpr double kPartLeft = 0.25;
    const auto [width, height] = before_.size;
    const std::size_t here = static_cast<std::size_t>(y) * width + x;
    const std::int32_t tint = before[here];
    const double less = tint * (tint >= kNearlyFull ? kMostLeft : kPartLeft);
    const bool isLine = tint >= kClearLine && after[here] < less;
    const bool isHole = tint >= kBeneathFaint && after[here] < kMostLeft * tint;
    if (!isLine && !isHole) return false;
    const auto ends = [&, width = width, height = height](bool isPrinted, std::int32_t right, std::int32_t down) {
      for (std::int32_t i = 1; i <= kSide; ++i) {
        const std::int32_t u = x + i * right, v = y + i * down;
        if (u < 0 || v < 0 || u >= width || v >= height) return false;
        const std::size_t at = static_cast<std::size_t>(v) * width + u;
        if (isPrinted && before[at] < kBeneathFaint) return false;
        if (isPrinted ? std::min(before[at], after[at]) >= kNearlyFull : before[at] < less) return true;
      }
      return false;
    };
    const auto isBetween = [&](bool isPrinted) {
      return (ends(isPrinted, -1, 0) && ends(isPrinted, 1, 0)) || (ends(isPrinted, 0, -1) && ends(isPrinted, 0, 1));
    };
    return (isLine && isBetween(false)) || (isHole && isBetween(true));
  }

  // Whether the ground around this pixel is the same, and letters that stood out from it stand out more, in much the
  // same color.
  bool IsClearer(std::int32_t x, std::int32_t y) const {
    constexpr std::int32_t kReach = 4, kLeastGround = 4;  // a quarter
    constexpr double kUnseen = 5, kMostGain = 2, kSameHue = 0.85;
    std::array<double, 3> ground{};
    std::int32_t count = 0, same = 0;
    const auto forEachPixel = [&](auto use) {
      for (std::int32_t v = std::max(y - kReach, 0); v <= std::min(y + kReach, before_.size.height - 1); ++v) {
        for (std::int32_t u = std::max(x - kReach, 0); u <= std::min(x + kReach, before_.size.width - 1); ++u)
          use(At(before_, u, v), At(after_, u, v));
      }
    };
    forEachPixel([&](const Picture::Pixel& before, const Picture::Pixel& after) {
      ++count;
      if (GetDistance(before, after) >= kUnseen) return;
      ++same;
      for (std::size_t i = 0; i < ground.size(); ++i) ground[i] += after[i];
    });
    if (same * kLeastGround < count) return false;
    const auto getContrast = [&](const Picture::Pixel& pixel) {
      return GetDistance(pixel[0] - ground[0] / same, pixel[1] - ground[1] / same, pixel[2] - ground[2] / same);
    };
    double was = 0, is = 0, isInOldHue = 0;
    forEachPixel([&](const Picture::Pixel& before, const Picture::Pixel& after) {
      const double first = getContrast(before), now = getContrast(after), change = GetDistance(before, after);
      was += first;
      is += now;
      if (first > 0) isInOldHue += (first * first + now * now - change * change) / (2 * first);
    });
    return is > was && is < kMostGain * was && isInOldHue > kSameHue * is;
  }

  // How much the pixels on both sides differ.
  static double GetEdge(const Picture& picture, std::int32_t x, std::int32_t y) {
    double edge = 0;
    if (x > 0 && x + 1 < picture.size.width) edge = GetDistance(At(picture, x - 1, y), At(picture, x + 1, y));
    if (y > 0 && y + 1 < picture.size.height)
      edge = std::max(edge, GetDistance(At(picture, x, y - 1), At(picture, x, y + 1)));
    return edge;
  }

  static bool IsMissing(double edge, const Picture& picture, std::int32_t x, std::int32_t y) {
    constexpr double kLeft = 0.35;
    for (std::int32_t v = std::max(y - kNear, 0); v <= std::min(y + kNear, picture.size.height - 1); ++v) {
      for (std::int32_t u = std::max(x - kNear, 0); u <= std::min(x + kNear, picture.size.width - 1); ++u) {
        if (GetEdge(picture, u, v) >= kLeft * edge) return false;
      }
    }
    return true;
  }

  const Picture& first_;
  const Picture& before_;
  const Picture& after_;
};

void GOVLookBefore::Remember(GOPage& page, bool forScreens, bool all) {
  const GProgressScope progress(0);
  *this = {};
  if (all) images_.KeepNoMore();  // they may be converted before the next rendering
  GTry([&] {
    // Where the page ends within a pixel, what lies in several groups looks pale.
    GRect box = page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace);
    box.x1 = box.x0 + std::floor(box.GetWidth());
    box.y0 = box.y1 - std::floor(box.GetHeight());
    TransparentArea area(box, all);
    page.ProcessContent(area);
    if (GOVBoxTests::HasArea(area.Get())) area_ = area.Get();
    words_ = area.TakeWords();
    if (area_.IsEmpty()) return;
    paper_ = GetPaperOnScreen(page, area.IsInCMYK());
    if (!GTry([&] { before_ = Render(page, paper_); })) {
      paper_ = GOColor::CMYK(0, 0, 0, 0);  // colour management may name no profile for the way to the screen
      before_ = Render(page, paper_);
    }
    if (!all && area.IsMixed() && !page.GetGroupColorSpace())
      GTry([&] { inCMYK_ = Render(page, GetPaperOnScreen(page, true)).pixels; });
    if (forScreens && (area.IsInCMYK() || area.IsMixed()))
      GTry([&] { onScreen_ = area.HasOverprint() ? Render(page, paper_, false) : before_; });
  });
}

void GOVLookBefore::ExpectEdge(GOElement& element, double opacity) {
  const auto isSpot = [](const GOColorSpaceResource& space) { return GOVIsOfSpotInks(space); };
  const bool hasInks = !element.IsKind(GOObjectKind::kForm) && GOVPaints(element).AnySpace(isSpot);
  if ((opacity < kGOVDense && !hasInks) || GOContextStack::GetSpecialContentDepth() > 0) return;
  GTry([&] {
    const GRect box = GOVGetClippedBox(element);
    const auto holds = [&](const GRect& group) { return GOVBoxTests::IsAround(group, box); };
    if (hasInks || std::ranges::none_of(faintGroups_, holds)) faded_.push_back(box);
  });
}

void GOVLookBefore::ExpectFaintGroup(const GOElement& group) {
  GTry([&] { faintGroups_.push_back(GOVGetClippedBox(group)); });
}

std::optional<bool> GOVLookBefore::HasOtherColors(GOPage& page) {
  if (area_.IsEmpty()) return false;
  if (!page.GetGroupColorSpace()) paper_ = GetPaperOnScreen(page, /*isInCMYK=*/true);
  const std::optional<Picture> after = RenderAgain(page);
  if (!after) return {};
  return Comparison(before_, before_, *after).HasOtherColors();
}

std::optional<std::vector<GOVLookBefore::Loss>> GOVLookBefore::Compare(GOPage& page) {
  constexpr std::int32_t kLeastPixels = 40, kReach = 6;  // places that are as near to each other are one
  std::vector<Loss> losses;
  if (area_.IsEmpty()) return losses;
  const GProgressScope progress(0);
  const std::optional<Picture> again = RenderAgain(page);
  if (!again) return {};
  const Picture& after = *again;
  const GMatrix toUser = after.toPage.Then(page.GetDefaultMatrix().GetInverse());
  const auto gather = [&](const std::optional<GBuffer>& ink, bool isOnScreen, auto forEachLoss, bool isGain = false) {
    std::vector<GIntRect> places;
    std::int32_t count = 0;
    forEachLoss([&](std::int32_t x, std::int32_t y) {
      ++count;
      GOVMergeRect({x - kReach, y - kReach, x + kReach, y + kReach}, places);
    });
    if (count < kLeastPixels) return;
    GTable<GRect> areas;
    for (const GIntRect& place : places) areas.Append(place.ToRect().Transform(toUser));
    losses.push_back({ink, GrAreaID(std::move(areas), GUniqueNumber().Get()), isOnScreen, isGain});
  };
  Picture nearest = before_;
  if (inCMYK_.size() == after.pixels.size()) {
    for (std::size_t i = 0; i < inCMYK_.size(); ++i) {
      Picture::Pixel& before = nearest.pixels[i];
      const Picture::Pixel& now = after.pixels[i];
      if (Comparison::GetDistance(inCMYK_[i], now) < Comparison::GetDistance(before, now)) before = inCMYK_[i];
    }
  }
  const Comparison comparison(before_, nearest, after);
  const GMatrix toPixels = before_.toPage.GetInverse();
  const BoxedPixels faded(faded_, toPixels, before_.size), words(words_, toPixels, before_.size, Comparison::kSide - 1);
  gather({}, false, [&](auto use) { comparison.ForEachLoss(faded, words, use); });
  if (losses.empty() && !onScreen_.pixels.empty()) {
    Picture now;
    if (!GTry([&] { now = Render(page, paper_, false); }) || now.size != onScreen_.size) return {};
    gather({}, true, [&](auto use) {
      Comparison(onScreen_, onScreen_, now).ForEachLoss(faded, words, [&](std::int32_t x, std::int32_t y) {
        const std::size_t at = static_cast<std::size_t>(y) * now.size.width + x;
        if (now.pixels[at] != after.pixels[at]) use(x, y);  // the rest was compared
      });
    });
  }
  for (const Picture::Plate& plate : before_.plates)
    gather(plate.ink, false, [&](auto use) { comparison.ForEachLoss(plate, faded, use); });
  for (const Picture::Plate& plate : after.plates)
    gather(
        plate.ink, false, [&](auto use) { comparison.ForEachGain(plate, faded, use); }, true);
  return losses;
}

std::optional<GOVLookBefore::Picture> GOVLookBefore::RenderAgain(GOPage& page) {
  if (before_.pixels.empty()) return {};
  const GProgressScope progress(0);
  images_.KeepNoMore();
  Picture after;
  if (!GTry([&] { after = Render(page, paper_); }) || after.size != before_.size) return {};
  return after;
}

GOVLookBefore::Picture GOVLookBefore::Render(GOPage& page, const GOColor& paper, bool overprints) {
  constexpr double kResolution = 36, kMostPixels = 1e6;
  constexpr std::uint8_t kBlack = 30;   // as printed: deeper ones look alike
  constexpr std::int32_t kSamples = 2;  // on each side of a pixel, since pictures may move by half a sample
  const double pixels = area_.GetWidth() * area_.GetHeight() * std::pow(kResolution / 72, 2);
  const GOVShownContent shown(page);
  GprRenderedImage rendering(GSharedObject<GOPage>(&page), area_,
                             kSamples * kResolution * std::sqrt(std::min(1.0, kMostPixels / pixels)), paper, true);
  rendering.PrepareForPreview();
  if (!overprints) rendering.IgnoreOverprint();
  rendering.ShareImages(images_);
  Picture picture;
  const GIntSize samples = GprGetBoundsSize(rendering);
  picture.size = {(samples.width + kSamples - 1) / kSamples, (samples.height + kSamples - 1) / kSamples};
  picture.toPage = GMatrix::Scaling(kSamples, kSamples).Then(GprGetDeviceToPageMatrix(rendering));
  const std::size_t count = static_cast<std::size_t>(picture.size.width) * picture.size.height;
  picture.pixels.reserve(count);
  for (const GprInk& ink : GprGetInks(rendering)) picture.plates.push_back({ink.name, {}});

  GprRenderedImageOutputPreviewStream colors(rendering);
  GprRenderedImageColorStream inks(rendering);
  GBuffer rows;
  std::vector<std::uint8_t> row;
  GTable<double> blended, printed, seen;
  const GOColorSpaceResource& space = *paper.GetColorSpace();
  const std::int32_t channels = space.GetComponentCount();
  const auto readRow = [&](GprRenderedImageByteStream& stream, auto use) {
    const std::int32_t size = stream.GetBytesPerPixel(), length = samples.width * size;
    const std::int32_t height = ReadFully(stream, rows, kSamples * length) / length;
    if (height == 0) return false;
    row.clear();  // the last row and column of samples may stand for two
    for (std::int32_t i = 0; i < picture.size.width * size; ++i) {
      std::int32_t sum = 0;
      for (std::int32_t y = 0; y < kSamples; ++y) {
        for (std::int32_t x = i / size * kSamples; x < (i / size + 1) * kSamples; ++x)
          sum += rows[std::min(y, height - 1) * length + std::min(x, samples.width - 1) * size + i % size];
      }
      row.push_back(static_cast<std::uint8_t>(sum / (kSamples * kSamples)));
    }
    blended.SetCount(picture.size.width * channels);
    for (std::int32_t i = 0; i < blended.GetCount(); ++i) blended[i] = row[i / channels * size + i % channels] / 255.0;
    Convert(space, *GOSharedDeviceCMYKSpace(), blended, printed);
    Convert(*GOSharedDeviceCMYKSpace(), *GOSharedDeviceRGBSpace(), printed, seen);
    for (std::int32_t x = 0; x < picture.size.width; ++x) {
      const auto see = [&](int light) {
        return std::max(kBlack, GprRenderedImageByteStream::ToByte(seen[x * 3 + light]));
      };
      use(Picture::Pixel{see(0), see(1), see(2)}, row.data() + x * size + channels);
    }
    return true;
  };
  const auto keep = [&](const Picture::Pixel& shown, const std::uint8_t*) { picture.pixels.push_back(shown); };
  const auto keepPlates = [&](const Picture::Pixel& shown, const std::uint8_t* tint) {
    for (Picture::Plate& plate : picture.plates) {
      if (*tint > 0 && plate.tints.empty()) plate.tints.resize(count);
      if (*tint > 0) plate.tints[picture.withoutSpotInks.size()] = *tint;
      ++tint;
    }
    picture.withoutSpotInks.push_back(shown);
  };
  while (picture.pixels.size() < count) {  // the two take turns, so that each band is rendered once
    if (!readRow(colors, keep) || (!picture.plates.empty() && !readRow(inks, keepPlates))) return {};
  }
  return picture;
}

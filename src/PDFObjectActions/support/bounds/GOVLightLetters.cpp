/*
 * Judges whether letters stay readable when an element is taken away or turns solid. Read sorts
 * the page once into letters and grounds, the things letters can lie on, and numbers the grounds
 * in the order of painting. AnyLetters turns the element into a span of these numbers and tries
 * points on the letters near it. For each point, Need and Suffer ask FindTop what lies beneath
 * with the span solid or missing, and CanRead compares the lightness.
 */
#include "PDFObjectActions/support/bounds/GOVLightLetters.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

constexpr double kPaper = 100;
constexpr double kPicture = 25;  // on most, white letters can be read, and black ones hardly

// Unknown for gradients and patterns.
std::optional<double> GetLightness(const GOVPaints& paints) {
  std::optional<double> lightness;
  if (!paints.GetPath() && !paints.GetText() && !paints.IsMask() && !paints.GetElement().IsKind(GOObjectKind::kShading))
    lightness = kPicture;
  // The first color found ends the search and replaces the value for pictures, so a stroke counts
  // only where there is no fill.
  paints.AnyColor([&](const GOColor& color, GOVSide) {  // the fill comes first
    lightness = GOColorLightness(color, {}, {});
    return true;
  });
  return lightness;
}

}  // namespace

bool GOVLightLetters::Need(const GOElement& element, const std::vector<GOElement*>& held,
                           const std::function<bool(const GPoint&)>& stays, std::optional<double> lightness) {
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  Span own;
  return AnyLetters(element, held, own, [&](const Letters& letters, const GPoint& point) {
    // The letters must lie directly on the element, be readable there and not without it. White
    // letters (100) on a panel of 10 over bare paper have a contrast of 90 with it and 0 without
    // it, so they need it wherever it does not stay.
    const std::int32_t ground = FindTop(point, letters.before, own, {});
    if (!own.Has(ground) || !CanRead(letters, ground, lightness) ||
        CanRead(letters, FindTop(point, letters.before, {}, own)))
      return false;
    GPoint inContent = point;
    inContent.Transform(toContent);
    return !stays(inContent);
  });
}

bool GOVLightLetters::Suffer(const GOElement& element, const std::vector<GOElement*>& held,
                             const std::function<bool(const GPoint&)>& turnsSolid, std::optional<double> lightness) {
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  Span own;
  return AnyLetters(element, held, own, [&](const Letters& letters, const GPoint& point) {
    // Letters painted before the first of its grounds would be covered, whatever its color. Those
    // painted later lie on it and suffer only if its lightness comes too close to theirs.
    const bool isBeneath = letters.before <= own.first;
    if (!CanRead(letters, FindTop(point, letters.before, {}, own))) return false;
    const std::int32_t ground = FindTop(point, isBeneath ? own.end : letters.before, own, {});
    if (!own.Has(ground) || (!isBeneath && CanRead(letters, ground, lightness))) return false;
    // A solid ground between the letters and the element covers them already. With `before` at 3
    // and the element starting at 5, a ground 4 at this point is such a one.
    if (isBeneath && FindTop(point, own.first, {}, {}) >= letters.before) return false;  // they were hidden
    GPoint inContent = point;
    inContent.Transform(toContent);
    return turnsSolid(inContent);
  });
}

bool GOVLightLetters::AnyLetters(const GOElement& element, const std::vector<GOElement*>& held, Span& own,
                                 const Test& test) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return false;
  // The numbers describe the page as it was when read; changes made to the same page since then
  // are not seen.
  if (page_ != page->GetGAObject()) Read();
  const bool isHeld = GOContextStack::GetSpecialContentDepth() > 0;  // by a pattern
  const auto found = places_.find(isHeld ? GOContextStack::GetHostElement() : &element);
  if (found == places_.end()) return false;
  // Outside a pattern the span starts empty and only `held` widens it, so an element that is not a
  // form must be listed there itself. Inside a pattern the ground of the host element stands for
  // it.
  own = {found->second, isHeld ? found->second + 1 : found->second};
  for (const GOElement* const inner : held) {
    const auto place = places_.find(inner);
    if (place != places_.end()) own.end = std::max(own.end, place->second + 1);
  }
  GRect box;
  for (std::int32_t i = own.first; i < own.end; ++i) GOVBounds::Unite(box, grounds_[i].box);
  if (box.IsEmpty()) return false;
  return nearLetters_.AnyNear(box, [&](std::int32_t number) {
    const Letters& letters = letters_[number];
    // Letters painted between its own grounds are neither beneath it nor on top of all of it, so
    // they are passed over.
    if (letters.before > own.first && letters.before < own.end) return false;
    const GRect& line = letters.box;
    const bool isUpright = line.GetHeight() > line.GetWidth();
    // Six points stand for a line, close to its ends too, so that an element under just its first
    // letters is noticed. On a line of 100 by 10 they lie at 1, 50 and 99 along and at 3 and 7
    // across; for an upright line the sides swap.
    for (const double along : {0.01, 0.5, 0.99}) {
      for (const double across : {0.3, 0.7}) {
        const GPoint point{line.x0 + line.GetWidth() * (isUpright ? across : along),
                           line.y0 + line.GetHeight() * (isUpright ? along : across)};
        if (box.Contains(point) && test(letters, point)) return true;
      }
    }
    return false;
  });
}

std::int32_t GOVLightLetters::FindTop(const GPoint& point, std::int32_t end, const Span& solid,
                                      const Span& missing) const {
  std::int32_t top = -1;
  nearGrounds_.AnyNear(
      {point.x, point.y, point.x, point.y},
      [&](std::int32_t number) {
        const Ground& ground = grounds_[number];
        // `missing` wins over `solid`. The search never stops early, as a later find may have a
        // higher number.
        if ((ground.isSolid || solid.Has(number)) && !missing.Has(number) && ground.box.Contains(point))
          top = std::max(top, number);
        return false;
      },
      end);
  return top;
}

bool GOVLightLetters::CanRead(const Letters& letters, std::int32_t ground, std::optional<double> lightness) const {
  constexpr double kLeastContrast = 25;
  if (!lightness) lightness = ground < 0 ? kPaper : grounds_[ground].lightness;
  // An unknown lightness counts as readable. The contrast must be above the limit, not equal to
  // it: on a picture (25) white letters have 75 and can be read, black ones have exactly 25 and
  // cannot.
  return !lightness || !letters.lightness || std::fabs(*letters.lightness - *lightness) > kLeastContrast;
}

void GOVLightLetters::Read() {
  constexpr double kSolid = 0.5;
  const GProgressScope progress(0);
  GOPage& page = *GOContextStack::GetCurrentPage();
  page_ = page.GetGAObject();
  letters_.clear();
  grounds_.clear();
  places_.clear();
  nearLetters_ = nearGrounds_ = GOVRectGrid(page.GetBox(GOPage::kMediaBox));
  GOVShownBoxes shown;
  const bool isWhole = GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    const auto count = static_cast<std::int32_t>(grounds_.size());
    if (found.element.IsKind(GOObjectKind::kForm)) {
      // A form adds no ground of its own; it notes the number that the next ground will get, where
      // its contents begin.
      places_[&found.element] = count;
      return;
    }
    const GOVPaints paints(found.element);
    const GRect box = shown.Get(found);
    if (box.IsEmpty() || shown.IsInHiddenLayer(found.element)) return;
    if (paints.GetText()) {
      const bool fades = static_cast<bool>(found.element.GetSoftMask());  // such as in a reflection: hardly readable
      if (fades || paints.GetSides() == kGOVNoSide || found.element.GetFillAlpha() == 0) return;
      nearLetters_.Add(static_cast<std::int32_t>(letters_.size()), box);
      letters_.push_back({box, GetLightness(paints), count});
    } else {
      // A path without a fill covers nothing, and a faint area hides too little. Both are still
      // stored, since the questions may treat them as solid.
      const bool isArea = !paints.GetPath() || paints.HasColor(kGOVFill);
      places_[&found.element] = count;
      nearGrounds_.Add(count, box);
      grounds_.push_back({box, GetLightness(paints), isArea && found.element.GetFillAlpha() >= kSolid});
    }
  });
  // If the walk breaks off, grounds may be missing and the answers would be wrong. Without letters
  // in the grid both questions answer no for this page.
  if (!isWhole) nearLetters_ = {};
}

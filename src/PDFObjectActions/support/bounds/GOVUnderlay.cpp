/*
 * Answers what lies beneath or above an element of the current page, and whether words stay
 * readable when it moves, goes or turns solid. Painted things carry numbers that rise in painting
 * order. An element or form has a `Place`, a box with the numbers from `first` up to `end`: lower
 * numbers lie beneath it, those from `end` on above. The queries look up the place, let a grid
 * such as `nearThings_` propose candidates, then test sample points, lightness or outlines. Points
 * and boxes are in page space, but outlines need content space, hence the inverse user matrix.
 */
#include "PDFObjectActions/support/bounds/GOVUnderlay.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/images/GOVMaskSamples.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/images/GOImage.h"

namespace {

constexpr int kSide = 5, kPoints = kSide * kSide;

// One of the points that stand for all of a box.
GPoint GetPoint(const GRect& box, int i, int side = kSide) {
  // The half step puts the points in the middle of their cells, so none lies on the edge. With a
  // side of 5, `i` = 12 gives column 2 and row 2, and (2 + 0.5) / 5 = 0.5: index `kPoints / 2` is
  // the centre, which several callers rely on.
  return {box.x0 + box.GetWidth() * (i % side + 0.5) / side, box.y0 + box.GetHeight() * (i / side + 0.5) / side};
}

// That of an element or a group which is nothing else, for points on the page.
class OwnGradient {
 public:
  explicit OwnGradient(GOElement& element) {
    GTry([&] { gradient_ = GOVPlacedGradient::FindAlone(element); });
    // The user matrix is appended once, here, so that points on the page can be asked later; the
    // object must be built while the element's context is still the current one.
    if (gradient_) gradient_->place = gradient_->place.Then(GOContextStack::GetUserMatrix());
  }
  std::optional<double> GetLightnessAt(const GPoint& point) const {
    // Without a gradient there is no value, and `CanRead` then falls back to the lightness of the
    // ground itself.
    return gradient_ ? gradient_->GetLightnessAt(point) : std::nullopt;
  }

 private:
  std::optional<GOVPlacedGradient> gradient_;
};

}  // namespace

bool GOVUnderlay::TurnedSolid(const Thing& thing) {
  const auto* const image = dynamic_cast<const GOImage*>(thing.element);
  // An image of known lightness, or one with a soft or colour mask, goes by `fades`, like things
  // that are no image.
  if (!image || thing.fill.lightness || image->IsSoftMasked() || image->IsColorMasked()) return thing.fades;
  if (!image->IsStencilMasked()) return true;
  const GSharedObject<GOXObjectResource> own = image->GetStencilMask();
  // The answer is kept by mask object, so images that share a mask have its samples counted once.
  // A new entry is false and stays so when the mask is no image resource.
  const auto [found, isNew] = cutOuts_.try_emplace(own->GetObject());
  const auto* const mask = dynamic_cast<const GOImageResource*>(own.Get());
  if (isNew && mask)
    GTry([&, &isWide = found->second] {
      const GOVMaskSamples samples(*mask);
      // More than half must be painted: of 100 samples, 51 make the image solid and 50 do not.
      isWide = std::ranges::count(samples.shown, 0) > std::ssize(samples.shown) / 2;  // these are painted
    });
  return found->second;
}

// Judged by 25 points. More than 12 must be dark for `isDark`, and a colour must be met at more
// than 12 to be taken, so two colours cannot both win. From 21 points on, the first area of that
// colour is named as well.
std::optional<GOVUnderlay::Ground> GOVUnderlay::FindGround(const GOElement& element) {
  const Place* const place = FindWithHost(element);
  if (!place) return {};
  constexpr int kMost = kPoints / 2, kNearlyAll = kPoints * 4 / 5;
  int dark = 0;
  std::vector<std::pair<std::int32_t, int>> colors;  // the first area of each
  for (int i = 0; i < kPoints; ++i) {
    const std::int32_t area = FindArea(GetPoint(place->box, i), place->first, true);
    dark += IsDarkArea(area);
    const auto color = colors_.find(area);
    if (color == colors_.end()) continue;
    // Separate areas of equal colour are counted together under the first one met, so a ground
    // made of several tiles can still reach the majority.
    const auto isSame = [&](const auto& known) { return colors_.at(known.first).Equals(color->second); };
    const auto known = std::ranges::find_if(colors, isSame);
    known != colors.end() ? static_cast<void>(++known->second) : colors.push_back({area, 1});
  }
  Ground ground{.isDark = dark > kMost};
  for (const auto& [area, count] : colors) {
    if (count <= kMost) continue;
    ground.color = colors_.at(area);
    if (count > kNearlyAll) ground.area = things_[area].element;
    // `Holds` asks where the area itself paints, not where it is on top, so a ground that other
    // things partly hide can still be wide.
    ground.isWide = ground.area || Holds(area, *place);
  }
  return ground;
}

bool GOVUnderlay::Covers(const GOElement& element, double contrast) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  const Place* place = Find(element);
  Place above;
  const bool isHeld = GOContextStack::GetSpecialContentDepth() > 0;  // by a pattern or a glyph
  if (!place && page) {
    // An element in a pattern or glyph takes the place of its host. One in an annotation gets a
    // place with `first` and `end` both behind the last thing, so that the whole page lies beneath
    // it.
    Read();
    if (isHeld) {
      const auto host = places_.find(GOContextStack::GetHostElement());
      if (host != places_.end()) place = &host->second;
    } else if (GOContextStack::GetCurrentAnnotation()) {
      const auto end = static_cast<std::int32_t>(things_.size());
      above = {GOVBounds::CutToPage(GOVBounds::ToPage(element.GetBoundingBox(kGOContentSpace))), end, end};
      place = &above;
    }
  }
  // Unknown elements count as covering something, so a caller does not take a missing place for a
  // free one.
  if (!place) return true;
  const GRect box = GOVBoxTests::Grow(place->box, -GOVBoxTests::kBoxRounding);
  // What lies beneath a panel was covered before.
  std::int32_t panel = FindArea({(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2}, place->first, true);
  // Without a known lightness there is nothing to compare the marks on the panel with, so the
  // answer is yes.
  if (panel >= 0 && !things_[panel].fill.lightness) return true;
  // A panel that holds just part of the element is no ground for the rest. Paper is assumed
  // instead, and the panel, no longer left out by its number, is tested as a possible mark itself.
  if (panel >= 0 && !GOVBoxTests::IsInside(box, things_[panel].box)) panel = -1;
  const double ground = panel >= 0 ? *things_[panel].fill.lightness : kWhitePaper;
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  return nearThings_.AnyNear(
      place->box,
      [&](std::int32_t number) {
        if (number <= panel || !GOVBoxTests::Meet(things_[number].box, box)) return false;
        const GRect common = GRect(things_[number].box).Intersect(box);
        GQuad quad;
        GQuad::FromRect(quad, common);
        // For held content the box of the host decides alone; the outline of the element is given
        // in another space than the page's content and may be repeated.
        return Marks(number, common, ground, contrast) && (isHeld || element.Intersects(quad.Transform(toContent)));
      },
      place->first);
}

bool GOVUnderlay::LiesOnWhite(const GOElement& element) {
  const Place* const place = Find(element);
  if (!place) return false;
  const GRect box = GOVBoxTests::Grow(place->box, -GOVBoxTests::kBoxRounding);
  std::int32_t panel = FindArea({(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2}, place->first, true);
  if (panel >= 0 && !(things_[panel].isWhite && GOVBoxTests::IsInside(box, things_[panel].box))) panel = -1;
  return !nearInk_.AnyNear(place->box, [&](std::int32_t number) {
    // Ink at or below a white panel that holds the whole box is left out, and so are the element's
    // own parts, from `first` up to `end`. Faint things painted later are treated as if they lay
    // beneath.
    const bool goesBeneath = number < place->first ? number > panel : number >= place->end && things_[number].isFaint;
    return goesBeneath && GOVBoxTests::Meet(things_[number].box, box);
  });
}

bool GOVUnderlay::LiesOnOtherInks(const GOElement& element, const GOElement& part) {
  const Place* const place = Find(element);
  GOPlateNames inks;
  GetElementPlates(part, inks, false);
  const bool isSpot =
      std::ranges::all_of(inks, [](const GBuffer& ink) { return GOColorantKind(ink) == kGOSpotColorant; });
  // With an ink that is no spot ink, black counts as one of the part's own, so a thing beneath
  // with a black plate makes the answer no.
  if (!isSpot) inks.Append(GBuffer(GOColorantNames::kBlack));
  bool liesOnInk = false;
  const auto isSame = [&](const GBuffer& plate) {
    return inks.Find(plate) >= 0 || GOColorantKind(plate) == kGOAllColorant;
  };
  const auto hasSame = [&](std::int32_t number) {
    const Thing& thing = things_[number];
    if (!GOVBoxTests::Meet(thing.box, place->box)) return false;
    liesOnInk = true;
    if (!thing.element || (thing.isPicture && !isSpot) || thing.isToned) return true;  // it may have some
    const auto [plates, isNew] = plates_.try_emplace(number);
    if (isNew) GetElementPlates(*thing.element, plates->second, false);
    return std::ranges::any_of(plates->second, isSame);
  };
  // `liesOnInk` is set during the search, so it must be read after it. It stays false over bare
  // paper, where the answer is no. A thing that shares an ink, or may share one, ends the search
  // with no as well.
  return place && !nearInk_.AnyNear(place->box, hasSame, place->first) && liesOnInk;
}

// Climbs from form to form. A form that is apart stops the climb with `around` still set, which
// means no; reaching the page itself means yes.
bool GOVUnderlay::BlendsWithPage(const GOElement& element) {
  const Place* place = Find(element);
  while (place && place->around && !places_[place->around].isApart) place = &places_[place->around];
  return place && !place->around;
}

bool GOVUnderlay::Holds(std::int32_t area, const Place& place) {
  constexpr int kMost = kPoints * 4 / 5;
  int held = 0;
  for (int i = 0; i < kPoints; ++i) {
    const GPoint point = GetPoint(place.box, i);
    // At least 21 of the 25 points must be painted by the area, whatever lies over it. The box is
    // asked first and spares the closer test for points outside.
    held += things_[area].box.Contains(point) && Fills(area, {point.x, point.y, point.x, point.y});
  }
  return held > kMost;
}

std::int32_t GOVUnderlay::FindGroundArea(const Place& place) {
  std::int32_t ground = -1;
  const auto holds = [&](std::int32_t number) {
    if (!Holds(number, place)) return false;
    ground = number;
    return true;
  };
  // The grid offers solids near the centre from the highest number below `first` downwards, so the
  // first that holds the place is the uppermost. If none does, -1 remains and stands for paper.
  nearSolids_.AnyAtFromLast(GetPoint(place.box, kPoints / 2), holds, place.first);
  return ground;
}

double GOVUnderlay::GetGroundLightness(std::int32_t ground) {
  // Light grounds are compared as white paper, whatever their tint.
  return IsDarkArea(ground) ? things_[ground].fill.lightness.value_or(kWhitePaper) : kWhitePaper;
}

// Gives the lowest number from `begin` on of a thing that stands out, is still in sight and is
// covered by the element, or `place.first` when there is none. Callers compare with `place.first`
// to tell the two apart. With `isText`, words alone count.
std::int32_t GOVUnderlay::FindCovered(const GOElement& element, const Place& place, double ground, std::int32_t begin,
                                      bool isText) {
  const GRect box = GOVBoxTests::Grow(place.box, -GOVBoxTests::kBoxRounding);
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  const bool isHeld = GOContextStack::GetSpecialContentDepth() > 0;  // by a pattern, which may repeat it
  // Words on a panel or a photo of their own.
  const auto areRead = [&](std::int32_t letters, const GRect& part) {
    const std::int32_t area = FindArea(GetPoint(part, kPoints / 2), letters, true);
    // The area is looked for below the number of the letters, so it is their own ground and not
    // one painted over them. A dark one without a known lightness, such as a photo, counts as 0.
    return Marks(letters, part, IsDarkArea(area) ? things_[area].fill.lightness.value_or(0) : kWhitePaper, kHardlySeen);
  };
  // Its letters may be set one by one.
  const bool isWatermark = isText && IsWatermark(place, kReadable);
  const auto shows = [&](std::int32_t number) {
    const Thing& thing = things_[number];
    if (thing.isToned || (isWatermark && thing.isLarge && thing.isFaint))
      return false;  // a toned part hides all beneath
    if (number < begin || (isText && !thing.isText) || !GOVBoxTests::Meet(thing.box, box)) return false;
    const GRect common = GRect(thing.box).Intersect(box);
    GQuad quad;
    GQuad::FromRect(quad, common);
    if (!Marks(number, common, ground, kHardlySeen) && !(isText && areRead(number, common))) return false;
    if (!isHeld && !element.Intersects(quad.Transform(toContent))) return false;
    // One visible point is enough. A thing is hidden when, at each of the 25 points of the common
    // part, an area with a higher number lies over it that did not go beneath itself.
    for (int i = 0; i < kPoints; ++i) {
      const std::int32_t top = FindArea(GetPoint(common, i), place.first, true);
      if (top <= number || things_[top].wentBeneath) return true;
    }
    return false;
  };
  return nearDense_.FindFirstNear(place.box, shows, place.first);
}

bool GOVUnderlay::HasLetters(const Place& place) {
  return nearText_.AnyNear(place.box, [&](std::int32_t number) {
    if (number < place.end) return false;
    const GPoint middle = GetPoint(things_[number].box, kPoints / 2);
    // An area from `end` on would lie between the place and the words and be their ground instead,
    // so such words are not letters of this place.
    return place.box.Contains(middle) && FindArea(middle, number, false) < place.end;
  });
}

// Looks for a place further down where the element no longer covers things but still lies above
// its ground: `moved` is what has to move, `next` what it goes in front of in painting order. The
// result is empty when there is nothing to uncover, or when too much of the element would be
// hidden there.
std::optional<GOVUnderlay::Spot> GOVUnderlay::FindSpot(const GOElement& element, bool isPanel) {
  const Place* const place = Find(element);
  if (!place || (isPanel && HasLetters(*place))) return {};
  const std::int32_t ground = FindGroundArea(*place);
  const bool isOnDark = IsDarkArea(ground);
  if (isOnDark && !colors_.contains(ground)) return {};  // such as a photo
  const double lightness = GetGroundLightness(ground);
  // The patches of a surface would come apart where some went beneath its lines.
  const auto coversWords = [&] { return FindCovered(element, *place, lightness, ground + 1, true) != place->first; };
  if (isPanel && !coversWords()) return {};
  Spot spot{.moved = &element, .ground = {.isDark = isOnDark}};
  if (const auto color = colors_.find(ground); color != colors_.end()) {
    spot.ground.color = color->second;
    spot.ground.area = things_[ground].element;
    spot.ground.isWide = true;
  }
  const GOForm* around = place->around;
  // A form with the same `first` and `end` holds nothing else, so it moves as a whole, as does a
  // faint one. Afterwards `around` is the innermost form that stays, or null for the page.
  for (; around; around = places_[around].around) {
    const Place& form = places_[around];
    if (!form.isFaint && (form.first != place->first || form.end != place->end)) break;
    spot.moved = around;
  }
  const bool hasText =
      std::ranges::any_of(GetThings(*place), &Thing::isText) && !(IsWatermark(*place, kReadable) && coversWords());
  const GRect& box = hasText ? places_[spot.moved].box : place->box;  // words that go with it stay in sight, too
  const bool isTitle = hasText && !coversWords();
  std::array<std::int32_t, kPoints> areas;
  for (int i = 0; i < kPoints; ++i) {
    const GPoint point = GetPoint(box, i);
    areas[i] = FindArea(point, place->first, true);
    const auto hidesWords = [&](std::int32_t number) {
      const bool hides = number > areas[i] && things_[number].box.Contains(point) && TurnedSolid(things_[number]);
      if (hides) areas[i] = number;
      return hides;
    };
    // For a title, things turned solid count as well as areas. The search runs from the highest
    // number down and stops at the first hit, so `areas` keeps the uppermost one at each point.
    if (isTitle) nearDense_.AnyAtFromLast(point, hidesWords, place->first);
  }
  const auto hidesMost = [&](std::int32_t area) {
    return !things_[area].isPicture && std::ranges::count(areas, area) > kPoints / 2;
  };
  // Runs twice at most. The first round aims beneath the lowest thing covered; if that hides too
  // much, the second starts just above the highest area that would hide the element, and
  // `hidesSome` records that things further down stay covered. If no area was lost, `top` is -1
  // and there is no second round.
  for (std::int32_t begin = ground + 1;;) {
    const std::int32_t covered = FindCovered(element, *place, lightness, begin);
    if (covered == place->first) return {};
    spot.next = things_[covered].element;
    // `next` must lie directly in the same form as `moved`, so it is lifted from form to form
    // until it does. Running out of forms means that there is no such neighbour.
    while (places_[spot.next].around != around) {
      spot.next = places_[spot.next].around;
      if (!spot.next) return {};
    }
    // Dark things may lie on it, but other grounds would hide it, as would a dark panel beneath most of it.
    const std::int32_t first = places_[spot.next].first;
    std::int32_t top = -1;
    int hidden = 0, lost = 0;
    for (const std::int32_t area : areas) {
      // Once moved, the element would lie beneath the areas from `first` on; those that went
      // beneath do not hide it.
      if (area < first || things_[area].wentBeneath) continue;
      ++hidden;
      if (!isOnDark && IsDarkArea(area) && !hidesMost(area)) continue;
      ++lost;
      top = std::max(top, area);
    }
    // Words count for more than part of a tint, and that for more than lines.
    const bool isGood =
        lost <= kPoints / 5 || (lost <= kPoints / 2 && FindCovered(element, *place, lightness, begin, true) < top);
    // Of 25 points, 5 may be lost, or 12 if a covered word lies below the highest hiding area.
    // Dark things that are not counted as lost still count as hidden: up to 20 points are
    // accepted, but none when words move along. `first > ground` keeps the element above its own
    // ground.
    if (first > ground && hidden <= (hasText ? 0 : kPoints * 4 / 5) && isGood) return spot;
    if (spot.hidesSome || top < begin) return {};
    spot.hidesSome = true;
    begin = top + 1;
  }
}

// Tells whether the sheet really paints at a point of the page: its gradient must have a value
// there, and no form between it and the element may cut the point off or fade it.
bool GOVUnderlay::Shows(std::int32_t number, const Sheet& sheet, const GPoint& point, const Place& element) const {
  GPoint there = GPoint(point).Transform(sheet.toPage.GetInverse());
  if (sheet.gradient && !sheet.gradient->GetLightnessAt(there)) return false;
  const auto getAround = [&](const GOContentObject* object) {
    const auto found = places_.find(object);
    return found == places_.end() ? nullptr : found->second.around;
  };
  for (const GOForm* form = getAround(things_[number].element); form; form = getAround(form)) {
    // A form that also holds the element cuts both alike, so the climb can end there.
    if (places_.at(form).Has(element.first)) break;
    if (form->GetSoftMask() || !form->GetBBox().Contains(there)) return false;
    // The bounding box belongs to the form's own space and is tested before this step, the clip to
    // the space around the form and is tested after it. Another order would test points in the
    // wrong space.
    there.Transform(form->GetPlacementMatrix());
    GQuad quad;
    GQuad::FromRect(quad, {there.x, there.y, there.x, there.y});
    if (form->GetClipping() && !GOClippingObject::IntersectsClipArea(quad, &*form->GetClipping())) return false;
  }
  return true;
}

// Finds the ground beneath the whole element and what lies between the two. An unseen element, one
// that paints at no sample point, or a ground that does not show throughout gives no result.
std::optional<GOVUnderlay::Backing> GOVUnderlay::FindBacking(GOElement& element, bool orColor) {
  const Place* const place = Find(element);
  if (!place || !things_[place->first].isSeen) return {};
  const auto fills = [&](std::int32_t number, const GPoint& point) {
    return Fills(number, {point.x, point.y, point.x, point.y});
  };
  std::vector<GPoint> points;
  // The usual 25 points come first. If the element paints at none of them, 25 by 25 = 625 follow;
  // after that the side would be 125, and the loop ends.
  for (int side = kSide; points.empty() && side <= kPoints; side *= kSide) {  // a shadow may end where its card begins
    for (int i = 0; i < side * side; ++i) {
      if (const GPoint point = GetPoint(place->box, i, side); fills(place->first, point)) points.push_back(point);
    }
  }
  if (points.empty()) return {};
  std::int32_t ground = -1;
  const auto holds = [&](std::int32_t number) {
    // Just the points that the element paints have to be filled. One gap is enough to pass on to
    // the next solid further down.
    const bool isGround = GOVBoxTests::IsAround(things_[number].box, place->box) &&
                          std::ranges::all_of(points, [&](const GPoint& point) { return fills(number, point); });
    if (isGround) ground = number;
    return isGround;
  };
  nearSolids_.AnyAtFromLast(points[0], holds, place->first);
  const auto found = backings_.find(ground);
  const auto color = ground >= 0 && things_[ground].isToned ? colors_.end() : colors_.find(ground);
  const bool isPaper = ground < 0, isWhite = isPaper || (found != backings_.end() && found->second.isWhite);
  // Without `orColor`, paper, white and flat colours give no backing; what passes is a ground
  // without one known colour.
  if ((isWhite || color != colors_.end()) && !orColor) return {};
  const auto shows = [&](const GPoint& point) { return Shows(ground, found->second, point, *place); };
  // `shows` reads `found->second`, so the test for `end()` has to stay in front of it. Paper has
  // no sheet and skips both.
  if (!isPaper && (found == backings_.end() || !std::ranges::all_of(points, shows))) return {};
  const auto isBare = [&](const GPoint& point) {
    const std::int32_t top = FindArea(point, place->first, false);
    return top <= ground || things_[top].isToned || (orColor && things_[top].isSolid);
  };
  // On white, one point with another area in between is enough to refuse. Toned parts are let
  // through, and with `orColor` solid ones, too.
  if (isWhite && !std::ranges::all_of(points, isBare)) return {};
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  Backing backing;
  // The sheet's matrix leads to the page, and the inverse user matrix from there into the
  // element's content, where the backing is expressed.
  if (!isPaper) backing = {.element = things_[ground].element, .matrix = found->second.toPage.Then(toContent)};
  if (isWhite) backing.color = GOColor::CMYK(0, 0, 0, 0);
  if (color != colors_.end()) backing.color = color->second;
  const auto isPanel = [&](std::int32_t top) { return top != ground && !(top >= 0 && things_[top].isToned); };
  backing.hasPanel =
      std::ranges::any_of(points, [&](const GPoint& point) { return isPanel(FindArea(point, place->first, true)); });
  if (orColor && backing.hasPanel) backing.panels = FindPanels(ground, *place);
  const GRect box = GOVBoxTests::WithoutEdge(place->box);
  const auto lies = [&](std::int32_t number) {
    const Thing& thing = things_[number];
    if (number <= ground || !thing.isSeen || !GOVBoxTests::Meet(thing.box, box)) return false;
    // Of two that overlap, the upper one stays whole, but a shadow would cut its box out of a part of a gradient.
    const bool isCut = orColor && !thing.isPicture;
    if (thing.isToned && !isCut && !GOVBoxTests::IsAround(place->box, thing.box)) return false;
    GQuad quad;
    GQuad::FromRect(quad, GRect(thing.box).Intersect(box));
    return element.Intersects(quad.Transform(toContent));
  };
  const std::int32_t mark = nearThings_.FindFirstNear(place->box, lies, place->first);
  backing.isMarked = backing.hasPanel || mark < place->first;
  if (mark < place->first) {
    // Lifts a thing to the element or form that lies directly in the same form as the element, or
    // gives null if there is none.
    const auto find = [&](std::int32_t number) {
      const GOElement* found = things_[number].element;
      while (found && places_[found].around != place->around) found = places_[found].around;
      return found;
    };
    backing.mark = find(mark);
    // What went beneath that one lies lower.
    const std::int32_t moved = nearThings_.FindFirstNear(
        place->box, [&](std::int32_t number) { return things_[number].wentBeneath && lies(number); }, place->first);
    const GOElement* const lower = moved < place->first ? find(moved) : nullptr;
    const GOContent* const content = element.GetParent();
    // For a thing that went beneath, the number no longer tells the order, so the index in the
    // shared content decides, and the earlier of the two becomes the mark. Things of different
    // contents have no common index and are not compared.
    if (lower && backing.mark && lower->GetParent() == content && backing.mark->GetParent() == content &&
        content->IndexOfObject(*lower) < content->IndexOfObject(*backing.mark))
      backing.mark = lower;
    const GOForm* const holder = isPaper ? nullptr : places_[backing.element].around;
    if (holder && !places_[holder].Has(place->first)) backing.mark = nullptr;
  }
  const auto isShaded = [&](std::int32_t top) { return !backing.panels.empty() && top >= 0 && things_[top].isSolid; };
  const auto stays = [&](GPoint point) {
    const std::int32_t top = FindTop(point.Transform(GOContextStack::GetUserMatrix()), place->first, {}, {});
    return isShaded(top) || !isPanel(top);
  };
  // Words are lost if they can be read just because of the element and what comes to light in its
  // stead is a panel. The ground itself, toned parts and shaded panels are accepted by `stays`.
  backing.losesWords = backing.isMarked && CarriesLetters(element, stays);
  // What was half-transparent is solid now, unless it went.
  const auto isPainted = [&](std::int32_t number) {
    const auto* const path = dynamic_cast<const GOPath*>(things_[number].element);
    // A path without a fill leaves its inside open, so it does not cover the points in it.
    return number > ground && !things_[number].isToned && (!path || path->GetFillMode() != kGONoFill);
  };
  const auto isCovered = [&](const GPoint& point) {
    const std::int32_t top = FindArea(point, place->first, false);
    return top >= 0 && isPainted(top) && !isShaded(top) && !things_[top].isPicture;
  };
  const auto isBeneathFade = [&](const GPoint& point) {
    const auto isSolidNow = [&](std::int32_t number) {
      return things_[number].fades && isPainted(number) && things_[number].box.Contains(point) && fills(number, point);
    };
    return nearThings_.AnyAtFromLast(point, isSolidNow, place->first);
  };
  // One painted point without cover keeps the element. Pictures and shaded panels do not count as
  // cover by area, but a thing that faded and is solid now does.
  backing.isLost = backing.isMarked && std::ranges::all_of(points, [&](const GPoint& point) {
                     return isCovered(point) || isBeneathFade(point);
                   });
  return backing;
}

std::vector<GOVUnderlay::Backing> GOVUnderlay::FindPanels(std::int32_t ground, const Place& place) {
  constexpr double kLine = 2;  // those are as good as strokes
  // The grid hands out candidates cell by cell; the set brings their numbers back into painting
  // order for the list below.
  std::set<std::int32_t> areas;
  const auto note = [&](std::int32_t number) {
    const Thing& thing = things_[number];
    const GRect common = GRect(thing.box).Intersect(GOVBoxTests::WithoutEdge(place.box));
    if (number > ground && !thing.isToned && thing.isSeen && !common.IsEmpty() &&
        std::min(thing.box.GetWidth(), thing.box.GetHeight()) > kLine && Fills(number, common))
      areas.insert(number);
    // False keeps the search going, so that the set gets the panels from all cells and not just
    // the first one.
    return false;
  };
  nearSolids_.AnyNear(place.box, note, place.first);
  std::vector<Backing> panels;
  for (const std::int32_t number : areas) {
    const auto sheet = backings_.find(number);
    const GOElement* const element = things_[number].element;
    // A single panel in another form, or without a sheet, empties the whole list, and
    // `FindBacking` then treats none of them as shaded.
    if (sheet == backings_.end() || !element || places_[element].around != place.around) return {};
    const auto color = colors_.find(number);
    panels.push_back({.element = element,
                      .color = sheet->second.isWhite    ? GOColor::CMYK(0, 0, 0, 0)
                               : color != colors_.end() ? color->second
                                                        : GOColor()});
  }
  return panels;
}

bool GOVUnderlay::HidesMark(const GOElement& element, const Backing& backing,
                            const std::function<bool(const GPoint&)>& isDense) {
  const Place *const place = Find(element), *const ground = backing.element ? Find(*backing.element) : nullptr;
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  const auto isHidden = [&](std::int32_t number) {
    const Thing& thing = things_[number];
    // Things up to the end of the ground are beneath it and cannot be hidden by the element any
    // more. On paper `ground` is null, and this limit falls away.
    if ((ground && number < ground->end) || !thing.isSeen || thing.isToned || !GOVBoxTests::Meet(thing.box, place->box))
      return false;
    if (std::ranges::find(backing.panels, thing.element, &Backing::element) != backing.panels.end()) return false;
    const GRect common = GRect(thing.box).Intersect(place->box);
    int painted = 0, dense = 0;
    for (int i = 0; i < kPoints; ++i) {
      const GPoint point = GetPoint(common, i);
      if (!Fills(place->first, {point.x, point.y, point.x, point.y})) continue;
      ++painted;
      dense += isDense(GPoint(point).Transform(toContent));
    }
    // More than a third of the painted points must be dense: with 12 painted, 5 will do, as 15 >
    // 12, but 4 will not. The mark's own ground is not looked up, so standing out from either
    // extreme is enough.
    return dense * 3 > painted &&
           (Marks(number, common, 0, kHardlySeen) || Marks(number, common, kWhitePaper, kHardlySeen));
  };
  return place && nearThings_.AnyNear(place->box, isHidden, place->first);
}

bool GOVUnderlay::IsWatermark(const Place& place, double opacity) const {
  const auto isFaintText = [&](const Thing& thing) {
    const double shown = std::max(thing.fill.opacity, thing.edge.opacity);
    // Text without any paint has opacity 0 and would otherwise pass as faint.
    return thing.isText && shown > 0 && shown < opacity;
  };
  // In a place without things the first test holds but the second fails, so it is no watermark.
  return std::ranges::all_of(GetThings(place), isFaintText) && std::ranges::any_of(GetThings(place), &Thing::isLarge);
}

bool GOVUnderlay::IsWatermark(const GOElement& element, double opacity) {
  const Place* const place = Find(element);
  return place && IsWatermark(*place, opacity);
}

bool GOVUnderlay::CoversWords(const GOElement& element) {
  const Place* const place = FindWithHost(element);
  if (!place) return false;
  const std::int32_t ground = FindGroundArea(*place);
  const auto covers = [&](double lightness) {
    return FindCovered(element, *place, lightness, ground + 1, true) != place->first;
  };
  // A light ground, or a dark one of known colour, has one lightness to compare with. On others
  // just a watermark is tested, against both extremes.
  if (!IsDarkArea(ground) || colors_.contains(ground)) return covers(GetGroundLightness(ground));
  return IsWatermark(*place, kReadable) &&
         (covers(0) || covers(kWhitePaper));  // nothing tells which words stand out there
}

bool GOVUnderlay::AnyLightLetters(const Place& place, const std::function<bool(std::int32_t)>& test) {
  return nearLetters_.AnyNear(place.box, [&](std::int32_t number) {
    if (number < place.end) return false;
    const GRect& line = things_[number].box;
    // Three points along the middle of the line stand for it, since a long line may cross several
    // grounds: between 100 and 300 they are 120, 200 and 280. Lines higher than wide are sampled
    // along their height.
    for (const double part : {0.1, 0.5, 0.9}) {
      const bool isUpright = line.GetHeight() > line.GetWidth();
      const GPoint point{line.x0 + line.GetWidth() * (isUpright ? 0.5 : part),
                         line.y0 + line.GetHeight() * (isUpright ? part : 0.5)};
      if (!place.box.Contains(point)) continue;
      const std::int32_t area = FindArea(point, number, false, &place);
      // An area from `end` on lies between the place and the letters and carries them instead, so
      // this point says nothing about the place. Paper, below all numbers, is passed to the test
      // as well.
      if (area < place.end && test(area)) return true;
    }
    return false;
  });
}

GOVUnderlay::Letters GOVUnderlay::GetLetters(const GOElement& element) {
  const Place* const place = FindWithHost(element);
  Letters letters = Letters::kNone;
  if (!place) return letters;
  // Letters on a light ground are noted, but the search goes on until some on a dark one turn up,
  // so `kOnDark` wins where both occur.
  AnyLightLetters(*place, [&](std::int32_t area) {
    letters = IsDarkArea(area) ? Letters::kOnDark : Letters::kOnPaper;
    return letters == Letters::kOnDark;
  });
  return letters;
}

bool GOVUnderlay::LosesLightLetters(const GOElement& element, const GOElement* next) {
  const Place* const place = FindWithHost(element);
  const auto areLost = [&](std::int32_t area) {
    if (area < 0) return false;  // they look as before
    // `next` is what the element would be put beneath. Areas from there on would then carry the
    // letters, and just dark ones that are no pictures keep them readable. The null test must come
    // first, as without `next` there is no place to look up.
    const bool isDark = IsDarkArea(area), willCarryThem = next && area >= places_[next].first;
    if (willCarryThem) return !isDark || things_[area].isPicture;  // a dark one may have a light sky
    return isDark || !things_[area].isSolid;
  };
  return place && AnyLightLetters(*place, areLost);
}

bool GOVUnderlay::CoversLetters(const GOElement& element) {
  const Place* const place = Find(element);
  if (!place) return false;
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  const auto covers = [&](std::int32_t number) {
    const Thing& letters = things_[number];
    if (!letters.isSeen || !GOVBoxTests::IsInside(letters.box, place->box)) return false;
    const GPoint middle = GetPoint(letters.box, kPoints / 2);
    GQuad quad;
    GQuad::FromRect(quad, letters.box);
    // The letters need a dark ground of their own, and no area may lie between them and the
    // element, as they would be out of sight already.
    return element.Intersects(quad.Transform(toContent)) && IsDarkArea(FindArea(middle, number, false)) &&
           FindArea(middle, place->first, true) < number;
  };
  return nearText_.AnyNear(place->box, covers, place->first);
}

bool GOVUnderlay::SwallowsLetters(GOElement& element) {
  const OwnGradient gradient(element);
  Place own;
  return AnyLetters(element, own, [&](std::int32_t letters, const GPoint& point) {
    if (letters < own.end) return false;
    const std::int32_t ground = FindTop(point, letters, own, {});
    // The element counts as solid here, however transparent it is. Letters above it are swallowed
    // when it is their topmost ground and its lightness is too close to theirs.
    return own.Has(ground) && !CanRead(letters, ground, gradient.GetLightnessAt(point));
  });
}

bool GOVUnderlay::CarriesLetters(GOElement& element, const std::function<bool(const GPoint&)>& stays,
                                 std::optional<double> lightness) {
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  const OwnGradient gradient(element);
  Place own;
  return AnyLetters(element, own, [&](std::int32_t letters, const GPoint& point) {
    const std::int32_t ground = FindTop(point, letters, own, {});
    // A word depends on the element when that is its topmost ground, it cannot be read without it,
    // and it can be read on it. A given `lightness` goes before that of the gradient.
    if (!own.Has(ground) || CanRead(letters, FindTop(point, letters, {}, own)) ||
        !CanRead(letters, ground, lightness ? lightness : gradient.GetLightnessAt(point)))
      return false;
    GPoint inContent = point;
    inContent.Transform(toContent);
    return !stays(inContent);
  });
}

bool GOVUnderlay::HidesLetters(const GOElement& element, const std::function<bool(const GPoint&)>& turnsSolid,
                               const std::function<std::optional<double>(const GPoint&)>& getLightness) {
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  Place own;
  return AnyLetters(element, own, [&](std::int32_t letters, const GPoint& point) {
    const bool isBeneath = letters < own.first;
    // Letters that could not be read without the element have nothing to lose.
    if (!CanRead(letters, FindTop(point, letters, {}, own))) return false;
    const std::int32_t ground = FindTop(point, isBeneath ? own.end : letters, own, {});
    GPoint inContent = point;
    inContent.Transform(toContent);
    // Letters beneath are covered wherever the element's ground is on top, whatever its lightness;
    // those above are lost just when they do not stand out from the new one.
    if (!own.Has(ground) || (!isBeneath && CanRead(letters, ground, getLightness(inContent)))) return false;
    if (isBeneath && FindTop(point, own.first, {}, {}) > letters) return false;  // they were hidden
    return turnsSolid(inContent);
  });
}

bool GOVUnderlay::AnyLetters(const GOElement& element, Place& own,
                             const std::function<bool(std::int32_t, const GPoint&)>& test) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return false;
  Read();
  const bool isHeld = GOContextStack::GetSpecialContentDepth() > 0;  // by a pattern
  const auto found = places_.find(isHeld ? GOContextStack::GetHostElement() : &element);
  if (found == places_.end()) return false;
  // Callers' tests hold `own` by reference, so it must be filled and trimmed before the first of
  // them runs.
  own = found->second;
  const auto isGround = [&](std::int32_t number) { return things_[number].isSeen && !things_[number].isText; };
  while (own.first < own.end && !isGround(own.first)) ++own.first;
  while (own.first < own.end && !isGround(own.end - 1)) --own.end;
  GRect box;  // that of the letters in it may be larger
  for (std::int32_t i = own.first; i < own.end; ++i) {
    if (isGround(i)) GOVBounds::Unite(box, things_[i].box);
  }
  return !box.IsEmpty() && nearText_.AnyNear(box, [&](std::int32_t number) {
    if (!things_[number].isSeen || own.Has(number)) return false;
    const GRect& line = things_[number].box;
    const bool isUpright = line.GetHeight() > line.GetWidth();
    // Six points stand for a line, near both ends and in the middle, off its centre line. One 200
    // wide and 10 high is tested at 2, 100 and 198 along and at 3 and 7 across.
    for (const double along : {0.01, 0.5, 0.99}) {
      for (const double across : {0.3, 0.7}) {
        const GPoint point{line.x0 + line.GetWidth() * (isUpright ? across : along),
                           line.y0 + line.GetHeight() * (isUpright ? along : across)};
        if (box.Contains(point) && test(number, point)) return true;
      }
    }
    return false;
  });
}

std::int32_t GOVUnderlay::FindTop(const GPoint& point, std::int32_t end, const Place& solid,
                                  const Place& missing) const {
  constexpr double kSolid = 0.5;
  std::int32_t top = -1;
  nearThings_.AnyAtFromLast(
      point,
      [&](std::int32_t number) {
        const Thing& thing = things_[number];
        // Things less than half opaque are looked through unless `solid` names them. So callers
        // can ask how it would be if an element turned solid, or with `missing`, if it were gone.
        // The test goes by boxes, not outlines.
        const bool isGround = thing.isSeen && !thing.isText && (thing.fill.opacity >= kSolid || solid.Has(number));
        if (!isGround || missing.Has(number) || !thing.box.Contains(point)) return false;
        top = number;
        return true;
      },
      end);
  return top;
}

bool GOVUnderlay::CanRead(std::int32_t letters, std::int32_t ground, std::optional<double> lightness) const {
  const std::optional<double> own = things_[letters].lightness;
  if (!lightness) lightness = ground < 0 ? kWhitePaper : things_[ground].lightness;
  // An unknown lightness on either side counts as readable. A ground of -1 is white paper unless a
  // lightness was given.
  return !lightness || !own || std::fabs(*own - *lightness) > kHardlySeen;
}

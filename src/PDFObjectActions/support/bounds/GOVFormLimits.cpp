#include "PDFObjectActions/support/bounds/GOVFormLimits.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

constexpr std::uint32_t kIsLimit = 16;  // a GOVUserFlag of clips
constexpr double kLeastOverhang = 0.01;
// Boxes of groups often go along the letters, as in browsers, which round them: a little of these sticks out.
constexpr double kLeastCrop = 0.5, kLettersOverhang = 0.05;  // in points; of the font size

GRect MapLimit(GRect box, const GMatrix& matrix) {
  if (box.IsUnbounded()) return GOVBounds::kEverywhere;
  return GOVBoxTests::HasArea(box) ? box.Transform(matrix) : GRect();
}

// Viewers don't cut a form that lacks it.
GRect GetBoxOf(const GOForm& form) {
  GRect box = GOVBounds::kEverywhere;
  GTry([&] { box = form.GetBBox(); });
  return box;
}

bool HasLimit(const GOElement& element) {
  return element.GetClipping() && GOVFormLimits::IsLimit(*element.GetClipping());
}

// What those of the element's clips let through that stand for a box, or the others.
GRect GetWindow(const GOElement& element, bool limits) {
  GRect window = GOVBounds::kEverywhere;
  const bool isLimited = HasLimit(element);
  for (const GOClipRef& member : GOVGetClips(element.GetClipping(), isLimited)) {
    if ((isLimited && GOVFormLimits::IsLimit(*member)) == limits)
      window = GOVBounds::Cut(window, member->GetBounds(kGOContentSpace));
  }
  return window;
}

void MarkAsLimit(GOClippingObject& clip) {
  if (!clip.IsPlainGroup()) return clip.SetFlags(kIsLimit);
  for (const GOClipRef& member : static_cast<const GOClippingGroup&>(clip).GetMembers()) MarkAsLimit(*member);
}

double GetHarmlessOverhang(const GOElement& element) {
  if (!element.IsKind(GOObjectKind::kText)) return kLeastOverhang;
  return std::max(kLettersOverhang * static_cast<const GOText&>(element).GetRenderedFontSize(), kLeastOverhang);
}

// What reaches beyond two opposite edges is a ground or a frame of the page, which ends there.
bool FillsPage(const GRect& box, const GRect& page) {
  const GRect inner = GOVBoxTests::Grow(box, -kLeastCrop);
  return (inner.x0 < page.x0 && inner.x1 > page.x1) || (inner.y0 < page.y0 && inner.y1 > page.y1);
}

bool HangsOver(const GRect& box, const GRect& page) {
  return !box.IsUnbounded() && !FillsPage(box, page) && !GOVBoxTests::IsInside(box, page);
}

// The forms whose contents are open, the innermost first; on request only those around one of the open contents.
class OpenForms {
 public:
  explicit OpenForms(const GOContent* within = nullptr) {
    GMatrix toPage = GOContextStack::GetUserMatrix();
    const std::span<GOContent* const> contents = GOContextStack::GetContents();
    std::size_t i = contents.size();
    while (within && i > 0 && contents[i - 1] != within) --i;
    while (i-- > 0) {
      auto* form = contents[i] ? dynamic_cast<GOForm*>(contents[i]->GetOwner()) : nullptr;
      if (!form) return;
      forms_.push_back(form);
      pages_.push_back(GetPageBox().Transform(toPage.GetInverse()));
      toPage = form->GetPlacementMatrix().GetInverse().Then(toPage);
    }
  }
  const std::vector<GOForm*>& Get() const { return forms_; }

  // Every object in the form takes over a limit that is given in the coordinates of its content; those in the next open
  // form do so one by one, since one of them is to leave it: the `mover`, if known, whose own clip may be where it will
  // be.
  void HandDown(std::size_t index, const GOClipRef& limit, bool isBox, const GOElement* mover, bool isClipThere) const {
    MarkAsLimit(*limit);
    GOContent& content = *forms_[index]->ReadContent();
    content.RequireWhole();
    const GRect bounds = limit->GetBounds(kGOContentSpace);
    GOVSurroundClips surround(limit);
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
      GOContentObject& object = content.GetObjectAt(i);
      if (!object.IsKind(GOObjectKind::kElement)) continue;
      auto& element = static_cast<GOElement&>(object);
      if (index > 0 && &element == forms_[index - 1]) {
        const GMatrix inwards = forms_[index - 1]->GetPlacementMatrix().GetInverse();
        HandDown(index - 1, GOVCopyClip(limit, inwards), isBox && GOKeepsUpright(inwards), mover, isClipThere);
        continue;
      }
      GRect shown = element.GetBoundingBox(kGOContentSpace);
      if (&element == mover && isClipThere) {
        // The box of a gradient is that of its clips, which may have moved already.
        if (element.IsKind(GOObjectKind::kShading)) shown = GOVBounds::kEverywhere;
        shown = GOVBounds::Cut(shown, GetWindow(element, true));
      } else if (const GOClipRef& clip = element.GetClipping()) {
        shown = GOVBounds::Cut(shown, clip->GetBounds(kGOContentSpace));
      }
      // What lies beyond the page is hidden by its edge alone.
      const GRect onPage = GOVBounds::Cut(shown, pages_[index]);
      if (onPage.IsEmpty() || (isBox && GOVBoxTests::IsInside(onPage, bounds, GetHarmlessOverhang(element)))) continue;
      // So is what a clip hides of the mover there alone: it comes to light in the new place.
      if (&element == mover && HangsOver(shown, pages_[index]) &&
          GOVBoxTests::IsInside(onPage, bounds, GOVBoxTests::kBoxRounding) &&
          GOVShowsAllOf(*limit, GOVBounds::Cut(onPage, bounds)))
        continue;
      surround(element);
    }
  }

 private:
  static GRect GetPageBox() {
    const GOPage* const page = GOContextStack::GetCurrentPage();
    return page ? page->GetBox(GOPage::kMediaBox) : GOVBounds::kEverywhere;
  }

  std::vector<GOForm*> forms_;
  std::vector<GRect> pages_;  // what may show of their contents
};

GRect MeasureRoom(const OpenForms& open, const std::function<bool(const GOForm&)>& countsClip) {
  GRect room = GOVBounds::kEverywhere;
  GMatrix toPage = GOContextStack::GetUserMatrix();
  for (const GOForm* form : open.Get()) {
    room = GOVBounds::Cut(room, MapLimit(GetBoxOf(*form), toPage));
    toPage = form->GetPlacementMatrix().GetInverse().Then(toPage);
    const GOClipRef& clip = form->GetClipping();
    if (clip && countsClip(*form)) room = GOVBounds::Cut(room, MapLimit(clip->GetBounds(kGOContentSpace), toPage));
  }
  return room;
}

}  // namespace

bool GOVFormLimits::AreHeldByMask(const GMatrix& move) {
  const OpenForms open;
  GMatrix toPage = GOContextStack::GetUserMatrix();
  for (const GOForm* form : open.Get()) {
    GRect box = MapLimit(GetBoxOf(*form), toPage);
    toPage = form->GetPlacementMatrix().GetInverse().Then(toPage);
    const GSharedObject<GOSoftMaskDict> mask = form->GetSoftMask();
    if (!mask) continue;
    const auto [known, isNew] = masked_.try_emplace(form->GetCreationNumber());
    Masked& masked = known->second;
    if (isNew) {
      if (const GOClipRef& clip = form->GetClipping())
        box = GOVBounds::Cut(box, MapLimit(clip->GetBounds(kGOContentSpace), toPage));
      masked = {GOVReadMaskedArea(*mask), GOVBounds::CutToPage(box)};
    }
    if (!masked.area) return true;
    const GOClipRef& shown = masked.area->clip;
    const GMatrix toMask = form->GetSoftMaskMatrix().Then(toPage).GetInverse();
    const auto shows = [&](const GRect& place) {
      const GRect inMask = GRect(place).Transform(toMask);
      return place.IsEmpty() || (GOVBoxTests::IsInside(inMask, shown->GetBounds(kGOContentSpace), kLeastOverhang) &&
                                 GOVShowsAllOf(*shown, inMask));
    };
    if (shown && !(shows(masked.box) && shows(GOVBounds::CutToPage(GRect(masked.box).Transform(move))))) return true;
  }
  return false;
}

bool GOVFormLimits::IsLimit(const GOClippingObject& clip) {
  if (!clip.IsPlainGroup()) return (clip.GetFlags() & kIsLimit) != 0 && !clip.IsSelected();
  const auto& group = static_cast<const GOClippingGroup&>(clip);
  return group.GetCount() > 0 && IsLimit(*group.GetAt(0));
}

GRect GOVFormLimits::GetRoom(const GOContent* within) {
  return MeasureRoom(OpenForms(within), [](const GOForm&) { return true; });
}

GRect GOVFormLimits::GetShown(GOElement& element, bool hangsOver) {
  std::optional<GRect> shown = GOVMeasureEndlessGroup(element);
  if (!shown) {
    const GOVGetClippedBoundingBox measure(false, GOVGetClippedBoundingBox::kNoLimit);
    const GRect box = element.GetBoundingBox(kGOContentSpace), whole = measure.ClipToVisible(box, nullptr);
    const GOClippingObject* const clip = element.GetClipping().Get();
    shown = measure.ClipToVisible(box, clip);
    const bool isCropped =
        hangsOver && clip && !element.IsKind(GOObjectKind::kShading) && !GRect::IsEqual(*shown, whole);
    if (isCropped && !shown->IsEmpty() && !FillsPage(whole, GOVBounds::CutToPage(GOVBounds::kEverywhere)) &&
        IsPageClip(*clip))
      shown = whole;
  }
  // What they hide of it beyond the page alone comes to light when it moves, as without them.
  const GRect room = GetRoom(), onPage = GOVBounds::CutToPage(*shown);
  const bool isWhole = hangsOver && !onPage.IsEmpty() &&
                       HangsOver(*shown, GOVBounds::CutToPage(GOVBounds::kEverywhere)) &&
                       GOVBoxTests::IsInside(onPage, room, std::max(kLeastCrop, GetHarmlessOverhang(element)));
  return isWhole ? *shown : GOVBounds::Cut(*shown, room);
}

bool GOVFormLimits::IsBeyondPage(const GRect& box) {
  const GRect onPage = GOVBounds::CutToPage(box);
  if (onPage.IsEmpty()) return true;
  const GRect page = GOVBounds::CutToPage(GOVBounds::kEverywhere);
  return onPage.x1 <= page.x0 + kLeastOverhang || onPage.x0 >= page.x1 - kLeastOverhang ||
         onPage.y1 <= page.y0 + kLeastOverhang || onPage.y0 >= page.y1 - kLeastOverhang;
}

bool GOVFormLimits::IsPageClip(const GOClippingObject& clip) {
  const GRect page = GOVBounds::CutToPage(GOVBounds::kEverywhere);
  if (page.IsUnbounded() || GOVHasSelectedClip(clip)) return false;
  const GRect inner =
      GOVBoxTests::Grow(page, -GOVBoxTests::kBoxRounding).Transform(GOContextStack::GetUserMatrix().GetInverse());
  return GOVBoxTests::IsInside(inner, clip.GetBounds(kGOContentSpace)) && GOVShowsAllOf(clip, inner);
}

bool GOVFormLimits::IsPicture(const GOElement& element) {
  return element.IsKind(GOObjectKind::kXObject) || element.IsKind(GOObjectKind::kImageInterface);
}

void GOVFormLimits::MakeRoom(const GRect& place, const GRect& seen, const GRect& was, const GOElement* mover,
                             bool isClipThere) {
  const OpenForms open;
  GMatrix toPage = GOContextStack::GetUserMatrix();
  for (std::size_t i = 0; i < open.Get().size(); ++i) {
    GOForm& form = *open.Get()[i];
    const GRect box = GetBoxOf(form), inside = GRect(place).Transform(toPage.GetInverse());
    if (!GOVBoxTests::IsInside(inside, box, kLeastOverhang)) {
      if (opened_.insert(form.GetCreationNumber()).second) {
        const auto limit = GMakeShared<GOClipPath>();
        limit->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
        open.HandDown(i, limit, true, mover, isClipThere);
      }
      form.SetBBox(GRect(box).AddRect(inside));
    }
    const GMatrix fromOutside = form.GetPlacementMatrix().GetInverse();
    toPage = fromOutside.Then(toPage);
    const GOClipRef clip = form.GetClipping();
    const auto hides = [&](const GRect& box) {
      const GRect inner = GRect(box).Transform(toPage.GetInverse());
      return !box.IsEmpty() && (!GOVBoxTests::IsInside(inner, clip->GetBounds(kGOContentSpace), kLeastOverhang) ||
                                !GOVShowsAllOf(*clip, inner));
    };
    // A selected one moves by itself.
    const bool isLimited = clip && HasLimit(form);
    const bool opens = clip && (hides(seen) || hides(was)) && !(isClipThere && GOVHasSelectedClip(*clip));
    if (!opens && !(isLimited && hides(place))) continue;
    form.SetClipping({});
    // Some may stand for the box of a form around it, before it was open.
    for (const GOClipRef& member : GOVGetClips(clip, isLimited)) {
      const bool isLimit = GOVFormLimits::IsLimit(*member);
      if (isLimit || opens) {
        const bool isBox = isLimit && GOKeepsUpright(fromOutside) &&
                           GOVShowsAllOf(*member, member->GetBounds(kGOContentSpace));  // it may be round
        open.HandDown(i, GOVCopyClip(member, fromOutside), isBox, mover, isClipThere);
      } else {
        form.AddClipping(member);
      }
    }
  }
}

void GOVFormLimits::MakeRoom(const GRect& box, const GMatrix& matrix, GOElement& element, bool takesFrames) {
  const OpenForms open;
  if (open.Get().empty() || (box.IsUnbounded() && !element.IsKind(GOObjectKind::kShading))) return;
  const GMatrix &toPage = GOContextStack::GetUserMatrix(), move = toPage.GetInverse().Then(matrix).Then(toPage);
  // What a clip around the forms hides may come to light. Clips that stand for a box count as such; only the element's
  // other clips are where they will be.
  const GRect limits = GOVBounds::ToPage(GetWindow(element, true));
  const GRect room = GOVBounds::Cut(MeasureRoom(open, HasLimit), limits);
  const GRect clip = GOVBounds::ToPage(GetWindow(element, false));
  // The box of a gradient is that of its clips, which may have moved already.
  const GRect whole = element.IsKind(GOObjectKind::kShading) ? GOVBounds::kEverywhere : GOVBounds::ToPage(box);
  const GRect shown = GOVBounds::Cut(whole, room), window = GOVBounds::Cut(GetRoom(), limits);
  const auto moved = [&](const GRect& part) {
    if (part.IsEmpty()) return part;
    const GRect there = GRect(part).Transform(move);
    // A clip need not go along where the page ends, but the element may come back.
    return IsBeyondPage(there) ? there : GOVBounds::Cut(there, clip);
  };
  const GRect was = GOVBounds::Cut(shown, window), place = moved(shown), seen = moved(was);
  const bool staysFramed = !takesFrames && IsPicture(element) && !IsBeyondPage(GOVBounds::Cut(moved(whole), window));
  if (place.IsUnbounded() || (staysFramed && !GOVBoxTests::IsInside(moved(whole), place, kLeastCrop))) return;
  const auto measure = [&] {
    const GRect around = MeasureRoom(open, [](const GOForm& form) { return !GOVHasSelectedClip(*form.GetClipping()); });
    return GOVBounds::Cut(around, GOVBounds::ToPage(GetWindow(element, true)));
  };
  const GRect before = measure();
  if (!place.IsEmpty()) {
    MakeRoom(place, staysFramed ? GRect() : GOVBounds::CutToPage(seen), staysFramed ? GRect() : was, &element, true);
    MoveLimits(element, matrix);
  }
  const GRect onPage = GOVBounds::CutToPage(whole.IsUnbounded() ? shown : whole);
  const bool hasLeftPage = !shown.IsEmpty() && IsBeyondPage(shown);
  const double harmless = std::max(kLeastCrop, GetHarmlessOverhang(element));
  if (staysFramed || hasLeftPage || GOVBoxTests::IsInside(onPage, before, harmless)) return;
  // What was hidden must not come to light in the new place.
  const GRect shows = GOVBounds::Cut(moved(whole), measure()), showed = moved(GOVBounds::Cut(whole, before));
  if (shows.IsEmpty() || GOVBoxTests::IsInside(shows, showed, harmless)) return;
  const auto crop = GMakeShared<GOClipPath>();
  crop->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(before);
  crop->SetMatrix(toPage.GetInverse().Then(matrix));
  element.AddClipping(crop);
}

void GOVFormLimits::MoveLimits(GOElement& element, const GMatrix& matrix) {
  if (!HasLimit(element)) return;
  const auto move = [&](const GOClipRef& clip) { return IsLimit(*clip) ? movedLimits_.Copy(clip, matrix) : clip; };
  const GOClipRef& clip = element.GetClipping();
  const GOClipRef moved = clip->IsPlainGroup() ? GOVMapClips(clip, move) : move(clip);
  moved->SetParent(element.GetParent());
  element.SetClipping(moved);
}

#include "PDFObjectActions/support/bounds/GOVFormLimits.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClipPath.h"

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

void MarkAsLimit(GOClippingObject& clip) {
  if (!clip.IsPlainGroup()) return clip.SetFlags(kIsLimit);
  for (const GOClipRef& member : static_cast<const GOClippingGroup&>(clip).GetMembers()) MarkAsLimit(*member);
}

void MoveLimits(GOElement& element, const GMatrix& matrix) {
  if (!HasLimit(element)) return;
  const auto move = [&](const GOClipRef& clip) {
    return GOVFormLimits::IsLimit(*clip) ? GOVCopyClip(clip, matrix) : clip;
  };
  const GOClipRef& clip = element.GetClipping();
  const GOClipRef moved = clip->IsPlainGroup() ? GOVMapClips(clip, move) : move(clip);
  moved->SetParent(element.GetParent());
  element.SetClipping(moved);
}

double GetHarmlessOverhang(const GOElement& element) {
  if (!element.IsKind(GOObjectKind::kText)) return kLeastOverhang;
  return std::max(kLettersOverhang * static_cast<const GOText&>(element).GetRenderedFontSize(), kLeastOverhang);
}

// The forms whose contents are open, the innermost first; on request only those around one of the open contents.
class OpenForms {
 public:
  explicit OpenForms(const GOContent* within = nullptr) {
    const std::span<GOContent* const> contents = GOContextStack::GetContents();
    std::size_t i = contents.size();
    while (within && i > 0 && contents[i - 1] != within) --i;
    while (i-- > 0) {
      auto* form = contents[i] ? dynamic_cast<GOForm*>(contents[i]->GetOwner()) : nullptr;
      if (!form) return;
      forms_.push_back(form);
    }
  }
  const std::vector<GOForm*>& Get() const { return forms_; }

  // Every object in the form takes over a limit that is given in the coordinates of its content; those in the next open
  // form do so one by one, since one of them is to leave it.
  void HandDown(std::size_t index, const GOClipRef& limit, bool isBox) const {
    MarkAsLimit(*limit);
    GOContent& content = *forms_[index]->ReadContent();
    content.RequireWhole();
    const GRect bounds = limit->GetBounds(kGOContentSpace);
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
      GOContentObject& object = content.GetObjectAt(i);
      if (!object.IsKind(GOObjectKind::kElement)) continue;
      auto& element = static_cast<GOElement&>(object);
      if (index > 0 && &element == forms_[index - 1]) {
        const GMatrix inwards = forms_[index - 1]->GetPlacementMatrix().GetInverse();
        HandDown(index - 1, GOVCopyClip(limit, inwards), isBox && GOKeepsUpright(inwards));
        continue;
      }
      GRect shown = element.GetBoundingBox(kGOContentSpace);
      if (const GOClipRef& clip = element.GetClipping())
        shown = GOVBounds::Cut(shown, clip->GetBounds(kGOContentSpace));
      if (isBox && GOVBoxTests::IsInside(shown, bounds, GetHarmlessOverhang(element))) continue;
      element.AddClipping(limit);
    }
  }

 private:
  std::vector<GOForm*> forms_;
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

bool GOVFormLimits::IsLimit(const GOClippingObject& clip) {
  if (!clip.IsPlainGroup()) return (clip.GetFlags() & kIsLimit) != 0 && !clip.IsSelected();
  const auto& group = static_cast<const GOClippingGroup&>(clip);
  const std::vector<GOClipRef> last = group.GetMembers(group.GetCount() - 1);
  return !last.empty() && IsLimit(*last.front());
}

GRect GOVFormLimits::GetRoom(const GOContent* within) {
  return MeasureRoom(OpenForms(within), [](const GOForm&) { return true; });
}

void GOVFormLimits::MakeRoom(const GRect& place, bool clipsToo) {
  const OpenForms open;
  GMatrix toPage = GOContextStack::GetUserMatrix();
  for (std::size_t i = 0; i < open.Get().size(); ++i) {
    GOForm& form = *open.Get()[i];
    const GRect box = GetBoxOf(form), inside = GRect(place).Transform(toPage.GetInverse());
    if (!GOVBoxTests::IsInside(inside, box, kLeastOverhang)) {
      if (opened_.insert(form.GetCreationNumber()).second) {
        const auto limit = GMakeShared<GOClipPath>();
        limit->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
        open.HandDown(i, limit, true);
      }
      form.SetBBox(GRect(box).AddRect(inside));
    }
    const GMatrix fromOutside = form.GetPlacementMatrix().GetInverse();
    toPage = fromOutside.Then(toPage);
    const GOClipRef clip = form.GetClipping();
    if (!clip || GOVBoxTests::IsInside(GRect(place).Transform(toPage.GetInverse()), clip->GetBounds(kGOContentSpace),
                                       kLeastOverhang))
      continue;
    if (clipsToo) {
      open.HandDown(i, GOVCopyClip(clip, fromOutside), false);
      form.SetClipping({});
    } else if (HasLimit(form)) {  // by the box of a form around it, before it was open
      form.SetClipping({});
      const bool isGroup = clip->IsPlainGroup();
      for (const GOClipRef& member :
           isGroup ? static_cast<const GOClippingGroup&>(*clip).GetMembers(0) : std::vector{clip}) {
        if (GOVFormLimits::IsLimit(*member)) {
          open.HandDown(i, GOVCopyClip(member, fromOutside), GOKeepsUpright(fromOutside));
        } else {
          form.AddClipping(member);
        }
      }
    }
  }
}

void GOVFormLimits::MakeRoom(const GRect& box, const GMatrix& matrix, GOElement& element) {
  const OpenForms open;
  if (open.Get().empty() || box.IsUnbounded()) return;
  const GMatrix &toPage = GOContextStack::GetUserMatrix(), move = toPage.GetInverse().Then(matrix).Then(toPage);
  // Their clips stay, and hide what they did, unless all of it would vanish. Those that stand for a box count as such.
  GRect room = MeasureRoom(open, HasLimit), clip = GOVBounds::kEverywhere;
  if (element.GetClipping()) clip = GOVBounds::ToPage(element.GetClipping()->GetBounds(kGOContentSpace));
  // Then the clip is the window, and not yet where it will be.
  if (HasLimit(element)) room = GOVBounds::Cut(room, std::exchange(clip, GOVBounds::kEverywhere));
  GRect whole = GOVBounds::ToPage(box), shown = GOVBounds::Cut(whole, room);
  if (shown.IsEmpty()) return;
  const GRect window = GetRoom();
  const bool wasSeen = !GOVBounds::Cut(shown, window).IsEmpty();
  whole = GOVBounds::Cut(whole.Transform(move), clip);
  shown = GOVBounds::Cut(shown.Transform(move), clip);
  if (shown.IsEmpty()) return;
  // Boxes of forms often go along the middle of a frame.
  const auto* path = element.IsKind(GOObjectKind::kPath) ? &static_cast<const GOPath&>(element) : nullptr;
  const double overhang = path && path->IsStroked() ? path->GetTransformedLineWidth() : 0;
  const bool isCropped = !GOVBoxTests::IsInside(whole, shown, std::max(overhang, kLeastCrop));
  const bool clipsToo = wasSeen && GOVBounds::Cut(shown, window).IsEmpty();
  if (isCropped && !clipsToo && !GOVBounds::Cut(shown, room).IsEmpty()) return;
  MakeRoom(shown, clipsToo);
  MoveLimits(element, matrix);
}

#include "PDFObjectActions/support/pages/GOVPageFrame.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <span>
#include <utility>
#include <vector>

#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathFlattener.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"

namespace {
namespace PageFrame {

// Moves elements by themselves, each with its clip, which others may share. The forms around them make room.
class MoveAlone {
 public:
  explicit MoveAlone(const GMatrix& matrix) : matrix_(matrix), mover_(matrix) {
    mover_.EnableLogging(false);
    mover_.SetEntersForms(false);
    mover_.SetTakesClips(false);
    mover_.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kClippingObject | GOVKinds::kSubPath);
  }
  // `shown`: what shows of the element, in the page's user space.
  void operator()(GOElement& element, const GRect& shown) {
    limits_.MakeRoom(GRect(shown).Transform(matrix_));
    if (const GOClipRef clip = element.GetClipping()) {
      const GMatrix &toPage = GOContextStack::GetUserMatrix(), matrix = toPage.Then(matrix_).Then(toPage.GetInverse());
      const auto move = [&](const GOClipRef& member) { return clips_.Copy(member, matrix); };
      const GOClipRef own = clip->IsPlainGroup() ? GOVMapClips(clip, move) : move(clip);
      own->SetParent(element.GetParent());
      element.SetClipping(own);
    }
    GOVNested::RunSelected(mover_, element);
  }

 private:
  GMatrix matrix_;
  GOVChangeMatrix mover_;
  GOVSharedClipCopies clips_;
  GOVFormLimits limits_;
};

// What shows of an element of the current content, in the page's user space.
GRect GetShown(const GOElement& element) {
  GRect box = element.GetBoundingBox(kGOContentSpace);
  if (const GOClipRef& clip = element.GetClipping()) box = GOVBounds::Cut(box, clip->GetBounds(kGOContentSpace));
  return GOVBounds::ToPage(box);
}

// Marks may begin at a corner of the page, with half the width of their line in it.
bool IsBeyond(const GRect& box, const GRect& page) {
  const GRect common = GOVBounds::Cut(box, page);
  return common.IsEmpty() || (!GOVBoxTests::EndsWithin(box, page) &&
                              std::max(common.GetWidth(), common.GetHeight()) <= GOVBoxTests::kBoxRounding);
}

GOVSurroundClips LimitTo(const GRect& box) {
  const auto limit = GMakeShared<GOClipPath>();
  limit->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
  return GOVSurroundClips(GOVCopyClip(limit, GOContextStack::GetUserMatrix().GetInverse()));
}

constexpr double kThickestLine = 3;

// Looks for trim marks that a page hides, or of which it shows the ends: lines that go on its edges, at both ends of
// each.
class HiddenTrimMarks final : public GOVGetClippedBoundingBox {
 public:
  explicit HiddenTrimMarks(const GOVPageFrame& frame)
      : GOVGetClippedBoundingBox(false, kNoLimit), page_(frame.trim.value_or(frame.crop)), shown_(frame.crop) {}
  bool AreFound() const { return std::ranges::all_of(found_, std::identity()); }

  void VisitElement(GOElement&) override {}
  void VisitPath(GOPath& path) override {
    const GOClippingObject* const clip = path.GetClipping().Get();
    const GRect box = Measure(path);
    // A clip only takes away, and one of many thousand parts takes its time.
    if (GOVBoxTests::IsInside(ClipToVisible(box, nullptr), shown_)) return;
    if (clip && GOVBoxTests::IsInside(ClipToVisible(box, clip), shown_)) return;
    for (std::int32_t i = 0; i < path.GetSubPathCount() && !AreFound(); ++i) {
      const GOSubPath& figure = path.GetSubPathAt(i);
      Add(ClipToVisible(figure.GetBoundingBox(kGOContentSpace), clip));
      if (figure.GetNodeCount() == 3) AddAngle(figure.GetSegmentData(), path.GetMatrix(), clip);
    }
  }

 private:
  // Japanese marks are two lines in one.
  void AddAngle(const GPathData& angle, const GMatrix& matrix, const GOClippingObject* clip) {
    constexpr double kHalfHairline = 0.05;
    GPoint start, end;
    for (std::int32_t i = 0; angle.GetPoint(i, end) != GPathOpcode::kNone; ++i, start = end) {
      end.Transform(matrix);
      if (i > 0) Add(ClipToVisible(GOVBoxTests::Grow(GOBoxOf(start, end), kHalfHairline), clip));
    }
  }

  void Add(const GRect& line) {
    const double x = (line.x0 + line.x1) / 2, y = (line.y0 + line.y1) / 2;
    const auto [thick, length] = std::minmax({line.GetWidth(), line.GetHeight()});
    const bool isLine = thick <= kThickestLine && length >= 3 * thick;
    if (line.IsEmpty() || !isLine || !IsBeyond(line, page_) || shown_.Contains(GPoint{x, y})) return;
    const bool isUpright = line.GetHeight() == length;
    const std::size_t side = isUpright ? (y < page_.y0 ? 0 : 1) : (x < page_.x0 ? 2 : 3);
    const auto isOn = [at = isUpright ? x : y](double edge) {
      return std::fabs(at - edge) <= GOVBoxTests::kBoxRounding;
    };
    found_[side] |= isOn(isUpright ? page_.x0 : page_.y0);
    found_[side + 4] |= isOn(isUpright ? page_.x1 : page_.y1);
  }

  GRect page_, shown_;
  std::array<bool, 8> found_{};
};

enum Place { kOnPage, kBleed, kMark, kCroppedOff };

// Tells of each element what it is, by where the page ends for what is about to happen to it.
struct Limits {
  GRect page;        // marks lie beyond it
  GRect whole;       // with the bleed that is known, and all that is shown
  GRect withBleed;   // what reaches over the edges up to there is bleed, too
  GRect end;         // of what reaches farther
  GRect background;  // it may be drawn up to there
  GRect crop;
  bool hasMarks;      // else all that lies beyond was cropped off
  bool hasTrimMarks;  // then the ends of other marks may show, too
  bool moves;
  double mostBleed;

  // A crop box that is about to change tells where the page ends, if somebody cropped it after the others were drawn.
  Limits(const GOVPageFrame& frame, bool changesCrop, bool moves)
      : page(frame.trim.value_or(frame.crop)),
        whole(frame.crop),
        crop(frame.crop),
        hasTrimMarks(frame.hidesMarks),
        moves(moves),
        mostBleed(frame.mostBleed) {
    const bool isCropped = changesCrop && frame.IsCropped(page);
    if (isCropped) page = frame.crop;
    whole.AddRect(page);
    // Without a trim box, a larger one is the page as it was before.
    if (!isCropped && frame.bleed && (frame.trim || !frame.IsCropped(*frame.bleed))) whole.AddRect(*frame.bleed);
    const bool hasBleed = (frame.trim && !isCropped) || GOVBoxTests::IsAround(whole, frame.sheet);
    withBleed = hasBleed ? GOVBoxTests::Grow(whole, mostBleed) : whole;
    end = GOVBoxTests::IsAround(withBleed, frame.sheet) ? withBleed : whole;
    // A sheet that was cut down hides more of it.
    background = GOVBoxTests::IsAround(whole, frame.sheet) ? GOVBoxTests::Grow(page, mostBleed) : whole;
    hasMarks = hasBleed || moves;
  }

  Place Find(const GOElement& element, const GRect& shown) const {
    if (shown.IsEmpty()) return kOnPage;
    const bool isWithin = GOVBoxTests::EndsWithin(shown, whole);
    if (hasMarks && IsMark(element, shown, isWithin)) return kMark;
    return isWithin ? kOnPage : GOVBoxTests::EndsWithin(shown, withBleed) ? kBleed : kCroppedOff;
  }
  bool IsMark(const GOElement& element, const GRect& shown, bool isWithin) const {
    if (IsMark(shown, isWithin, element.IsKind(GOObjectKind::kText))) return true;
    // All marks of a page may be one path around it.
    const auto* const path = dynamic_cast<const GOPathBase*>(&element);
    for (std::int32_t i = 0; path && i < path->GetSubPathCount(); ++i) {
      if (!IsMark(path->GetSubPathAt(i).GetBoundingBox(kGOUserSpace), isWithin, /*isText=*/false)) return false;
    }
    return path != nullptr;
  }
  // Of what moves, only names, lines, and small things that run out of the bleed, such as the patches of a color bar,
  // are marks there. All else is a piece of the background, such as a stripe.
  bool IsMark(const GRect& box, bool isWithin, bool isText) const {
    if (!IsBeyond(box, page)) return false;
    if (!moves || IsBeyond(box, background)) return !isWithin;
    // Where bleed shows, the page itself tells that it has marks. Content that was fitted into it ends at its edge.
    const GRect clear = GOVBoxTests::Grow(whole, -GOVBoxTests::kBoxRounding);
    if (!IsBeyond(box, crop) && (!hasTrimMarks || (isWithin && !GOVBoxTests::IsInside(box, clear)))) return false;
    const GRect end = GOVBounds::Cut(box, background);
    const auto [least, most] = std::minmax({end.GetWidth(), end.GetHeight()});
    const bool isLine = most <= mostBleed && least <= (isWithin ? most / 10 : kThickestLine);
    // Marks keep away from the page, while a background has pieces of any size that begin at its edge.
    const double gap = std::max({page.x0 - box.x1, box.x0 - page.x1, page.y0 - box.y1, box.y0 - page.y1});
    const bool isSmall = !isWithin && std::max(box.GetWidth(), box.GetHeight()) <= 20 * gap;
    return isText || isLine || isSmall;
  }
};

// Then viewers don't draw it.
bool IsWithinItself() {
  const std::span<GOForm* const> forms = GOContextStack::GetForms();
  return !forms.empty() && std::any_of(forms.begin(), forms.end() - 1, [&](const GOForm* outer) {
    return outer->GetStream() == forms.back()->GetStream();
  });
}

// Cuts off what was cropped off. Marks too, or where the page is about to `move`, they stay in their place.
void Keep(GOPage& page, const Limits& limits, const GMatrix* move) {
  constexpr std::size_t kMostParts = 1000;
  MoveAlone putBack(move ? move->GetInverse() : GMatrix());
  // A form may hold a whole page, so what it draws in its window is judged one by one.
  std::vector<std::pair<GOContent*, GRect>> parts{{page.ReadContent(), GOVBounds::kEverywhere}};
  for (std::size_t at = 0; at < parts.size(); ++at) {
    const auto [content, window] = parts[at];
    const GOContextChain context(content);
    if (IsWithinItself() || !GOVTransformPage::IsUsable(GOContextStack::GetUserMatrix())) continue;
    GOVSurroundClips hide = LimitTo(limits.whole), cut = LimitTo(limits.end);
    for (std::int32_t i = 0; i < content->GetObjectCount(); ++i) {
      GOContentObject& object = content->GetObjectAt(i);
      if (!object.IsKind(GOObjectKind::kElement)) continue;
      auto& element = static_cast<GOElement&>(object);
      const GRect shown = GOVBounds::Cut(GetShown(element), window);
      const Place place = limits.Find(element, shown);
      if (place == kOnPage) continue;
      auto* const form = place != kMark && limits.hasMarks ? dynamic_cast<GOForm*>(&element) : nullptr;
      // One too many, or one that can't be changed within, is cut as a whole.
      if (form && parts.size() < kMostParts && form->ReadContent()->IsComplete()) {
        parts.emplace_back(form->ReadContent(), shown);
      } else if (place != kBleed) {
        content->RequireWhole();
        place == kCroppedOff ? cut(element) : move ? putBack(element, shown) : hide(element);
      }
    }
  }
  // No clip holds for annotations. Notes and attached files show an icon only; hidden, they would be lost to readers.
  constexpr std::uint32_t kNotDrawn =
      GOAnnotation::kPopup | GOAnnotation::kLink | GOAnnotation::kText | GOAnnotation::kFileAttachment;
  for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) {
    const GRect box = annotation->GetRect();
    const std::int32_t flags = annotation->GetFlags();
    if (!GOVBoxTests::HasArea(box) || !GOVBounds::Cut(box, limits.whole).IsEmpty()) continue;
    if (move) {  // a popup goes with what is on the page
      if (annotation->GetKind() != GOAnnotation::kPopup)
        GOVChangeMatrix::TransformAnnotation(*annotation, move->GetInverse());
    } else if ((annotation->GetKind() & kNotDrawn) == 0 && (flags & GOAnnotation::kHidden) == 0) {
      annotation->SetFlags(flags | GOAnnotation::kHidden);
    }
  }
}

}  // namespace PageFrame
}  // namespace

GOVPageFrame::GOVPageFrame(const GOPage& page)
    : sheet(GOVGetShownBox(page, GOPage::kMediaBox, true)),
      crop(GOVGetShownBox(page, GOPage::kCropBox, true)),
      mostBleed(GOCropMarksSupport::kMostBleed / page.GetUserUnit()) {
  if (GOVHasShownBox(page, GOPage::kTrimBox)) trim = page.GetBox(GOPage::kTrimBox, true);
  if (GOVHasShownBox(page, GOPage::kBleedBox)) bleed = page.GetBox(GOPage::kBleedBox, true);
}

bool GOVPageFrame::IsBleedOf(const GRect& outer, const GRect& inner) const {
  return GOVBoxTests::IsAround(outer, inner) && GOVBoxTests::IsInside(outer, GOVBoxTests::Grow(inner, mostBleed));
}

bool GOVPageFrame::MakesBleed(const GRect& outer, const GRect& inner) const {
  return IsBleedOf(outer, inner) && !GOVBoxTests::IsAround(inner, outer);
}

bool GOVPageFrame::IsCropped(const GRect& box) const {
  return !GOVBoxTests::IsAround(GOVBoxTests::Grow(crop, mostBleed), box);
}

void GOVPageFrame::FindHiddenMarks(GOPage& page) {
  PageFrame::HiddenTrimMarks marks(*this);
  page.Accept(marks);
  hidesMarks = marks.AreFound();
}

bool GOVPageFrame::HidesPart() const {
  const bool hidesSlug = bleed && GOVBoxTests::IsAround(*bleed, crop) && !GOVBoxTests::IsAround(*bleed, sheet);
  return hidesMarks || hidesSlug || IsCropped(sheet);
}

bool GOVPageFrame::HidesMark(const GOElement& element) const {
  const GRect shown = PageFrame::GetShown(element);
  const PageFrame::Limits limits(*this, /*changesCrop=*/true, /*moves=*/true);
  return PageFrame::IsBeyond(shown, crop) || limits.Find(element, shown) == PageFrame::kMark;
}

void GOVPageFrame::KeepHidden(GOPage& page, GOPage::PageBoxType growing) const {
  if (growing != GOPage::kMediaBox || GOVBoxTests::IsAround(crop, sheet))
    PageFrame::Keep(page, PageFrame::Limits(*this, growing == GOPage::kCropBox, /*moves=*/false), nullptr);
}

void GOVPageFrame::KeepHiddenAndMarks(GOPage& page, const GMatrix& move, bool showsBleed) const {
  PageFrame::Limits limits(*this, /*changesCrop=*/true, /*moves=*/true);
  const GRect there = GOVBoxTests::Grow(GRect(crop).Transform(move), GOVBoxTests::kBoxRounding);
  for (GRect* limit : {&limits.whole, &limits.withBleed, &limits.end}) {
    if (showsBleed) break;
    if (there.x0 > crop.x0) limit->x0 = crop.x0;
    if (there.y0 > crop.y0) limit->y0 = crop.y0;
    if (there.x1 < crop.x1) limit->x1 = crop.x1;
    if (there.y1 < crop.y1) limit->y1 = crop.y1;
  }
  PageFrame::Keep(page, limits, &move);
}

void GOVPageFrame::KeepMarks(GOPage& page, const GMatrix& move) const {
  PageFrame::Limits limits(*this, /*changesCrop=*/false, /*moves=*/true);
  limits.whole = bleed.value_or(limits.page);
  limits.background = limits.whole;
  limits.hasTrimMarks = true;
  limits.withBleed = GOVBounds::kEverywhere;
  PageFrame::Keep(page, limits, &move);
}

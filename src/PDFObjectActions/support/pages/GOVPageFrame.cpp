#include "PDFObjectActions/support/pages/GOVPageFrame.h"

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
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

// All marks of a page may be one path around it.
bool IsBeyond(const GOElement& element, const GRect& shown, const GRect& page) {
  const auto* const path = dynamic_cast<const GOPathBase*>(&element);
  bool isBeyond = GOVPageFrame::IsBeyond(shown, page);
  if (!path || isBeyond) return isBeyond;
  for (std::int32_t i = 0; i < path->GetSubPathCount(); ++i) {
    if (!GOVPageFrame::IsBeyond(path->GetSubPathAt(i).GetBoundingBox(kGOUserSpace), page)) return false;
  }
  return true;
}

GOVSurroundClips LimitTo(const GRect& box) {
  const auto limit = GMakeShared<GOClipPath>();
  limit->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
  return GOVSurroundClips(GOVCopyClip(limit, GOContextStack::GetUserMatrix().GetInverse()));
}

enum Place { kOnPage, kBleed, kMark, kCroppedOff };

// How far the parts of a page reach.
struct Limits {
  GRect page;       // marks lie beyond it
  GRect whole;      // with the bleed that is known, and all that is shown
  GRect withBleed;  // what reaches over the edges up to there is bleed, too
  GRect end;        // of what reaches farther
  bool isForPrint;  // else all that lies beyond was cropped off

  // A crop box that is about to change tells where the page ends, if somebody cropped it after the others were drawn.
  Limits(const GOVPageFrame& frame, bool changesCrop) : page(frame.trim.value_or(frame.crop)), whole(frame.crop) {
    const bool isCropped = changesCrop && frame.IsCropped(page);
    if (isCropped) page = frame.crop;
    whole.AddRect(page);
    // Without a trim box, a larger one is the page as it was before.
    if (!isCropped && frame.bleed && (frame.trim || !frame.IsCropped(*frame.bleed))) whole.AddRect(*frame.bleed);
    isForPrint = (frame.trim && !isCropped) || GOVBoxTests::IsAround(whole, frame.sheet);
    withBleed = isForPrint ? GOVBoxTests::Grow(whole, frame.mostBleed) : whole;
    end = GOVBoxTests::IsAround(withBleed, frame.sheet) ? withBleed : whole;
  }

  Place Find(const GOElement& element, const GRect& shown) const {
    if (shown.IsEmpty() || GOVBoxTests::EndsWithin(shown, whole)) return kOnPage;
    if (isForPrint && IsBeyond(element, shown, page)) return kMark;
    return GOVBoxTests::EndsWithin(shown, withBleed) ? kBleed : kCroppedOff;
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
      auto* const form = place != kMark && limits.isForPrint ? dynamic_cast<GOForm*>(&element) : nullptr;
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

bool GOVPageFrame::HidesMarks() const {
  return bleed && GOVBoxTests::IsAround(*bleed, crop) && !GOVBoxTests::IsAround(*bleed, sheet);
}

bool GOVPageFrame::IsBeyond(const GRect& box, const GRect& page) {
  const GRect common = GOVBounds::Cut(box, page);
  return common.IsEmpty() || (!GOVBoxTests::EndsWithin(box, page) &&
                              std::max(common.GetWidth(), common.GetHeight()) <= GOVBoxTests::kBoxRounding);
}

void GOVPageFrame::KeepHidden(GOPage& page, GOPage::PageBoxType growing) const {
  if (growing != GOPage::kMediaBox || GOVBoxTests::IsAround(crop, sheet))
    PageFrame::Keep(page, PageFrame::Limits(*this, growing == GOPage::kCropBox), nullptr);
}

void GOVPageFrame::KeepHiddenAndMarks(GOPage& page, const GMatrix& move, bool showsBleed) const {
  PageFrame::Limits limits(*this, true);
  limits.isForPrint = true;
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
  PageFrame::Limits limits(*this, false);
  limits.whole = bleed.value_or(limits.page);
  limits.withBleed = GOVBounds::kEverywhere;
  limits.isForPrint = true;
  PageFrame::Keep(page, limits, &move);
}

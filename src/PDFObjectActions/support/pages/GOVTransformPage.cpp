#include "PDFObjectActions/support/pages/GOVTransformPage.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"

namespace {

// Then viewers don't draw it.
bool IsWithinItself(const GOForm& form) {
  const GOContent* around = form.GetParent();
  while (around && around->IsKind(GOObjectKind::kFormContent)) {
    const GOForm* const outer = static_cast<const GOFormContent*>(around)->GetForm();
    if (!outer || outer->GetStream() == form.GetStream()) return outer != nullptr;
    around = outer->GetParent();
  }
  return false;
}

// All marks of a page may be one path around it.
bool IsBeyond(const GOElement& element, const GRect& box, const GRect& crop, const GMatrix& toPage) {
  const auto* const path = dynamic_cast<const GOPathBase*>(&element);
  if (!path || GOVTransformPage::LiesBeyond(box, crop)) return GOVTransformPage::LiesBeyond(box, crop);
  for (std::int32_t i = 0; i < path->GetSubPathCount(); ++i) {
    const GRect part = path->GetSubPathAt(i).GetBoundingBox(kGOContentSpace);
    if (!GOVTransformPage::LiesBeyond(GRect(part).Transform(toPage), crop)) return false;
  }
  return true;
}

// With the contents around it open, too.
void RunWithin(GOContent& content, const std::function<void()>& run) {
  const auto open = [&] {
    const GOContextGuard guard = GOContextGuard::GOContextGuardContent(content);
    run();
  };
  const GOForm* const form =
      content.IsKind(GOObjectKind::kFormContent) ? static_cast<GOFormContent&>(content).GetForm() : nullptr;
  form && form->GetParent() ? RunWithin(*form->GetParent(), open) : open();
}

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

}  // namespace

namespace GOVTransformPage {

GMatrix WithoutCrumbs(GMatrix matrix) {
  constexpr double kCrumb = 1e-11;
  for (double* entry : {&matrix.a, &matrix.b, &matrix.c, &matrix.d, &matrix.e, &matrix.f}) {
    if (std::fabs(*entry - std::round(*entry)) < kCrumb) *entry = std::round(*entry) + 0.0;
  }
  return matrix;
}

bool IsUsable(const GMatrix& matrix) {
  return std::isnormal(matrix.GetDeterminant()) && std::isfinite(matrix.e) && std::isfinite(matrix.f);
}

GMatrix FromDisplay(const GOPage& page, const GMatrix& matrix) {
  const GMatrix display = page.GetDefaultMatrix();
  return display.Then(matrix).Then(display.GetInverse());
}

void MoveContent(GOPage& page, const GMatrix& matrix) {
  page.RequireWholeContent();
  const GProgressScope progress(0);
  GOVChangeMatrix mover(WithoutCrumbs(matrix));
  mover.EnableLogging(false);
  mover.SetEntersForms(false);
  mover.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kSubPath);
  GOVNested::RunOnAll(mover, page);
  page.GetDocument().MoveDestinations(page.GetGAObject(), WithoutCrumbs(matrix));
  if (GrReportDatabase* findings = GrReportDatabase::Current()) findings->MovePlaces(page, WithoutCrumbs(matrix));
}

void MoveAll(GOPage& page, const GMatrix& matrix) {
  MoveContent(page, matrix);
  page.TransformBoxes(WithoutCrumbs(matrix), false);
}

bool LiesBeyond(const GRect& box, const GRect& crop) {
  const GRect common = GOVBounds::Cut(box, crop);
  return common.IsEmpty() || (!GOVBoxTests::EndsWithin(box, crop) &&
                              std::max(common.GetWidth(), common.GetHeight()) <= GOVBoxTests::kBoxRounding);
}

bool IsCropped(const GOPage& page, const GRect& frame) {
  const double bleed = GOCropMarksSupport::kMostBleed / page.GetUserUnit();
  return !GOVBoxTests::IsAround(GOVBoxTests::Grow(GOVGetShownBox(page, GOPage::kCropBox, true), bleed), frame);
}

namespace {

// A form may hold a whole page, so what it draws in its window is judged one by one.
struct Part {
  GOContent* content;
  GMatrix toPage;
  GRect window;

  // What shows of an element in it, in the page's user space.
  GRect GetShown(const GOElement& element) const {
    GRect box = element.GetBoundingBox(kGOContentSpace);
    if (const GOClipRef& clip = element.GetClipping()) box = GOVBounds::Cut(box, clip->GetBounds(kGOContentSpace));
    return GOVBounds::Cut(box.IsEmpty() ? box : box.Transform(toPage), window);
  }
};
constexpr std::size_t kMostParts = 1000;

void KeepHidden(GOPage& page, GOPage::PageBoxType growing, const GMatrix* move, bool showsBleed) {
  const auto boxOf = [&](GOPage::PageBoxType type) { return GOVGetShownBox(page, type, true); };
  if (growing == GOPage::kMediaBox && !GOVBoxTests::IsAround(boxOf(GOPage::kCropBox), boxOf(growing))) return;
  GRect shown = boxOf(GOPage::kCropBox);
  const bool isMadeForPrint = growing != GOPage::kCropBox || !IsCropped(page, boxOf(GOPage::kTrimBox));
  const bool hasTrimBox = GOVHasShownBox(page, GOPage::kTrimBox);
  // Bleed reaches over its edge, and marks lie beyond it.
  const GRect frame = isMadeForPrint ? boxOf(GOPage::kTrimBox) : shown;
  shown.AddRect(frame);
  // Without a trim box, a larger one is the page as it was before.
  if (isMadeForPrint && (hasTrimBox || !IsCropped(page, boxOf(GOPage::kBleedBox))))
    shown.AddRect(boxOf(GOPage::kBleedBox));
  GRect withBleed = GOVBoxTests::Grow(shown, GOCropMarksSupport::kMostBleed / page.GetUserUnit());
  const bool isCropped = !GOVBoxTests::IsAround(shown, boxOf(GOPage::kMediaBox));
  const bool isBleedAll = GOVBoxTests::IsAround(withBleed, boxOf(GOPage::kMediaBox));
  // A cropped page that knows its trim box is made for print.
  const bool hasBleed = !isCropped || (isMadeForPrint && hasTrimBox);
  const auto limitTo = [](const GRect& box) {
    const auto limit = GMakeShared<GOClipPath>();
    limit->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
    return limit;
  };
  const GRect crop = boxOf(GOPage::kCropBox);
  if (move && !showsBleed) {
    const GRect there = GOVBoxTests::Grow(GRect(crop).Transform(*move), GOVBoxTests::kBoxRounding);
    for (GRect* limit : {&shown, &withBleed}) {
      if (there.x0 > crop.x0) limit->x0 = crop.x0;
      if (there.y0 > crop.y0) limit->y0 = crop.y0;
      if (there.x1 < crop.x1) limit->x1 = crop.x1;
      if (there.y1 < crop.y1) limit->y1 = crop.y1;
    }
  }
  MoveAlone putBack(move ? move->GetInverse() : GMatrix());
  std::vector<Part> parts{{page.ReadContent(), {}, GOVBounds::kEverywhere}};
  for (std::size_t at = 0; at < parts.size(); ++at) {
    const auto [content, toPage, window] = parts[at];
    const GMatrix fromPage = toPage.GetInverse();
    GOVSurroundClips cut(GOVCopyClip(limitTo(shown), fromPage));
    GOVSurroundClips cutFar(GOVCopyClip(limitTo(isBleedAll ? withBleed : shown), fromPage));
    for (std::int32_t i = 0; i < content->GetObjectCount(); ++i) {
      GOContentObject& object = content->GetObjectAt(i);
      if (!object.IsKind(GOObjectKind::kElement)) continue;
      auto& element = static_cast<GOElement&>(object);
      const GRect box = Part{content, toPage, window}.GetShown(element);
      if (box.IsEmpty() || GOVBoxTests::EndsWithin(box, shown)) continue;
      // Marks often begin within the bleed.
      if (move && IsBeyond(element, box, crop, toPage)) {
        content->RequireWhole();
        RunWithin(*content, [&] { putBack(element, box); });
        continue;
      }
      const bool showsPart = !GOVBounds::Cut(box, shown).IsEmpty() && !IsBeyond(element, box, frame, toPage);
      const bool reachesOut = hasBleed && showsPart;
      auto* const form = reachesOut || (move && showsPart) ? dynamic_cast<GOForm*>(&element) : nullptr;
      if (form && IsWithinItself(*form)) continue;
      // One too many, or one that can't be changed within, is cut as a whole.
      if (form && parts.size() < kMostParts && form->ReadContent()->IsComplete()) {
        const GMatrix inside = form->GetPlacementMatrix().Then(toPage);
        if (IsUsable(inside)) parts.push_back({form->ReadContent(), inside, box});
        continue;
      }
      if (reachesOut && GOVBoxTests::EndsWithin(box, withBleed)) continue;
      content->RequireWhole();
      (reachesOut ? cutFar : cut)(element);
    }
  }
  // No clip holds for annotations. Notes and attached files show an icon only; hidden, they would be lost to readers.
  constexpr std::uint32_t kNotDrawn =
      GOAnnotation::kPopup | GOAnnotation::kLink | GOAnnotation::kText | GOAnnotation::kFileAttachment;
  for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) {
    const GRect box = annotation->GetRect();
    const std::int32_t flags = annotation->GetFlags();
    if (!GOVBoxTests::HasArea(box) || !GOVBounds::Cut(box, shown).IsEmpty()) continue;
    if (move) {  // a popup goes with what is on the page
      if (annotation->GetKind() != GOAnnotation::kPopup)
        GOVChangeMatrix::TransformAnnotation(*annotation, move->GetInverse());
    } else if ((annotation->GetKind() & kNotDrawn) == 0 && (flags & GOAnnotation::kHidden) == 0) {
      annotation->SetFlags(flags | GOAnnotation::kHidden);
    }
  }
}

}  // namespace

void KeepHidden(GOPage& page, GOPage::PageBoxType growing) { KeepHidden(page, growing, nullptr, true); }

void KeepHiddenAndMarks(GOPage& page, const GMatrix& move, bool showsBleed) {
  KeepHidden(page, GOPage::kCropBox, &move, showsBleed);
}

void PutBackMarks(GOPage& page, const GRect& trim, const GRect& bleed, const GMatrix& moved) {
  const GMatrix back = moved.GetInverse();
  MoveAlone putBack(back);
  const GRect edge = GRect(trim).Transform(moved), frame = GRect(bleed).Transform(moved);
  std::vector<Part> parts{{page.ReadContent(), {}, GOVBounds::kEverywhere}};
  for (std::size_t at = 0; at < parts.size(); ++at) {
    const Part part = parts[at];
    for (std::int32_t i = 0; i < part.content->GetObjectCount(); ++i) {
      GOContentObject& object = part.content->GetObjectAt(i);
      if (!object.IsKind(GOObjectKind::kElement)) continue;
      auto& element = static_cast<GOElement&>(object);
      const GRect shown = part.GetShown(element);
      if (shown.IsEmpty() || GOVBoxTests::EndsWithin(shown, frame)) continue;
      if (IsBeyond(element, shown, edge, part.toPage)) {
        part.content->RequireWhole();
        RunWithin(*part.content, [&] { putBack(element, shown); });
        continue;
      }
      auto* const form = dynamic_cast<GOForm*>(&element);
      if (!form || IsWithinItself(*form) || parts.size() >= kMostParts || !form->ReadContent()->IsComplete()) continue;
      const GMatrix inside = form->GetPlacementMatrix().Then(part.toPage);
      if (IsUsable(inside)) parts.push_back({form->ReadContent(), inside, shown});
    }
  }
  for (const GSharedObject<GOAnnotation>& annotation : page.GetAnnotations()) {
    const GRect place = annotation->GetRect();
    if (annotation->GetKind() != GOAnnotation::kPopup && GOVBoxTests::HasArea(place) &&
        GOVBounds::Cut(place, frame).IsEmpty())
      GOVChangeMatrix::TransformAnnotation(*annotation, back);
  }
}

InnerBoxes::InnerBoxes(const GOPage& page, GOPage::PageBoxType outer, Kept kept) {
  const GRect frame = GOVGetShownBox(page, outer, true);
  bool isWithin = true;
  for (const auto type : {GOPage::kArtBox, GOPage::kTrimBox, GOPage::kBleedBox, GOPage::kCropBox}) {
    isWithin = isWithin && type != outer;
    if (type == outer || !(isWithin || type == GOPage::kCropBox) || !GOVHasShownBox(page, type)) continue;
    const GRect box = page.GetBox(type);
    if ((isWithin && kept == kAll) || !GOVBoxTests::IsAround(box, frame)) boxes_.emplace_back(type, box);
  }
}

void InnerBoxes::Move(GOPage& page, const GMatrix& matrix) const {
  for (const auto& [type, box] : boxes_) page.SetBox(type, GRect(box).Transform(matrix), false);
}

}  // namespace GOVTransformPage

/*
 * Walks page content and unites what the clips, the forms around it and the page box leave of each
 * element's box. limits_ is a stack in user space: BeginPage lays its bottom, BeginForm adds a
 * narrower box, EndForm takes it away, and ClipToVisible cuts against the top. So begin and end
 * calls must pair up. The free functions start the same walk at a single form, to replace a box as
 * large as a page by that of its contents.
 */
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"

#include <cmath>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

// Both sides have to be too long: 20000 by 15000 exceeds any page, while a rule of 20000 by 10
// keeps its own box.
bool ExceedsAnyPage(const GRect& box) {
  constexpr double kLongestSide = 14400;
  return box.IsUnbounded() || (box.GetWidth() > kLongestSide && box.GetHeight() > kLongestSide);
}

// One that was moved, turned or scaled since still has the page's size in its own coordinates: a second run must
// measure it as the first one did.
bool IsAsLargeAsPage(const GOForm& form, const GRect& box) {
  const GOPage* page = GOContextStack::GetCurrentPage();
  if (!page) return false;
  const GSize size = GOVBoxTests::GetSize(box);
  const GSize shown = GOVBoxTests::GetSize(GOVGetShownBox(*page, GOPage::kCropBox, true));
  if (size.width + GOVBoxTests::kBoxRounding >= shown.width && size.height + GOVBoxTests::kBoxRounding >= shown.height)
    return true;
  // Where several pages share a sheet, each has up to half of it, and keeps its margins.
  constexpr double kHalf = 0.51;
  // The determinant is the factor by which the area changes, negative when mirrored. Scaled by 0.8
  // a form keeps 0.64 and passes; scaled by 0.7 it keeps 0.49 and doesn't.
  return std::fabs(form.GetPlacementMatrix().GetDeterminant()) > kHalf &&
         GOVBoxTests::IsSameBox(form.GetBBox(), page->GetBox(GOPage::kMediaBox));
}

}  // namespace

GOVGetClippedBoundingBox::GOVGetClippedBoundingBox(bool selectedOnly, Limit limit)
    : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent), selectedOnly_(selectedOnly), limit_(limit) {}

GRect GOVGetClippedBoundingBox::Clip(const GRect& box, const GOClippingObject& clip) const {
  if (!selectedOnly_ && clip.IsOneFigure()) return GOVBounds::Cut(box, clip.GetBounds(kGOContentSpace));
  GRect shown;
  if (clip.IsKind(GOObjectKind::kClippingGroup)) {
    // In a plain group each member cuts what the one before it left; otherwise the parts add up.
    // Of a box from 0 to 100, members at 0 to 20 and 50 to 60 leave nothing in the first case and
    // 0 to 60 in the second.
    const bool addsUp = !clip.IsPlainGroup();
    if (!addsUp) shown = box;
    for (const GOClipRef& member : static_cast<const GOClippingGroup&>(clip).GetMembers()) {
      if (addsUp) {
        GOVBounds::Unite(shown, Clip(box, *member));
      } else {
        shown = Clip(shown, *member);
      }
    }
    return shown;
  }
  const bool whole = !selectedOnly_ || clip.IsSelected();
  if (!clip.IsKind(GOObjectKind::kClipPath)) return whole ? GOVBounds::Cut(box, clip.GetBounds(kGOContentSpace)) : box;
  const auto& path = static_cast<const GOClipPath&>(clip);
  // Tells a path of which no figure counts from one whose figures cut everything away: both leave
  // `shown` empty, but the first must not limit the box.
  bool limits = false;
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    const GOSubPath& figure = path.GetSubPathAt(i);
    if (!whole && !figure.IsSelected()) continue;
    limits = true;
    GOVBounds::Unite(shown, GOVBounds::Cut(box, figure.GetBoundingBox(kGOContentSpace)));
  }
  return limits ? shown : box;
}

GRect GOVGetClippedBoundingBox::ClipToVisible(const GRect& box, const GOClippingObject* clip) const {
  // The clip is measured in the coordinates of the content and the limit in those of the page, so
  // one cuts before ToPage and the other after it.
  const GRect shown = GOVBounds::Cut(GOVBounds::ToPage(clip ? Clip(box, *clip) : box), limits_.back());
  return GRect::IsEqual(shown, {}) ? GRect() : shown;
}

void GOVGetClippedBoundingBox::BeginPage(GOPage& page) {
  limits_ = {GOVBounds::kEverywhere};
  if (limit_ != kNoLimit) limits_.back() = page.GetBox(limit_ == kCropBox ? GOPage::kCropBox : GOPage::kMediaBox, true);
}

void GOVGetClippedBoundingBox::BeginForm(GOForm& form) {
  limits_.push_back(limits_.back());  // before anything can throw: the end comes all the same
  // The limit of the surroundings is still on top as a copy, so a nested form can only narrow it.
  // An unselected form passes it on as it is.
  if (!selectedOnly_ || form.IsSelected())
    limits_.back() = ClipToVisible(form.GetBoundingBox(kGOContentSpace), form.GetClipping().Get());
}

GRect GOVGetClippedBoundingBox::Measure(GOElement& element) { return element.GetBoundingBox(kGOContentSpace); }

void GOVGetClippedBoundingBox::VisitElement(GOElement& element) {
  if (selectedOnly_ && !element.IsSelected()) return;
  GRect& total = GOVIsUnseenText(element) ? unseen_ : box_;
  const GRect box = Measure(element);
  // A clip only takes away, and one of many thousand parts takes its time.
  if (!total.IsEmpty() && GOVBoxTests::IsInside(ClipToVisible(box, nullptr), total)) return;
  GOVBounds::Unite(total, ClipToVisible(box, element.GetClipping().Get()));
}

void GOVGetClippedBoundingBox::VisitPath(GOPath& path) {
  // Sub-paths can be selected while their path is not; then they alone are measured, under the
  // clip of the whole path.
  if (!selectedOnly_ || path.IsSelected()) return VisitElement(path);
  GRect selected;
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    const GOSubPath& figure = path.GetSubPathAt(i);
    if (figure.IsSelected()) GOVBounds::Unite(selected, figure.GetBoundingBox(kGOContentSpace));
  }
  GOVBounds::Unite(box_, ClipToVisible(selected, path.GetClipping().Get()));
}

std::optional<GRect> GOVMeasureEndlessGroup(GOElement& element, bool onAnyPage) {
  if (!element.IsKind(GOObjectKind::kForm)) return {};
  const GRect box = GOVBounds::ToPage(element.GetBoundingBox(kGOContentSpace));
  if (!ExceedsAnyPage(box) && (onAnyPage || !IsAsLargeAsPage(static_cast<GOForm&>(element), box))) return {};
  // The walk starts at the form, without BeginPage, so no page edge cuts it, but BeginForm still
  // applies the form's own box and clip.
  GOVGetClippedBoundingBox shown(false, GOVGetClippedBoundingBox::kNoLimit);
  element.Accept(shown);
  return ExceedsAnyPage(shown.GetBox()) ? GOVBounds::kEverywhere : shown.GetBox();
}

GRect GOVGetRoughBox(GOElement& element, GOBoundsMode space) {
  const std::optional<GRect> group = GOVMeasureEndlessGroup(element);
  // An empty or endless result is no usable place, so the element's own rough box stands in for
  // it.
  if (!group || group->IsEmpty() || group->IsUnbounded()) return element.GetRoughBox(space);
  return space == kGODisplaySpace ? GRect(*group).Transform(GOContextStack::GetBaseMatrix()) : *group;
}

#include "PDFObjectActions/selectors/geometry/GOVSelectOutsideMask.h"

#include <algorithm>
#include <optional>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

// The boxes through which a clip lets something show: that which its paths have in common, or the part of each of its
// texts in there. None when it holds neither.
std::vector<GRect> GetClipWindows(const GOClipRef& clip) {
  if (clip->IsOneFigure()) return {clip->GetBounds(kGOContentSpace)};
  std::optional<GRect> paths;
  std::vector<GRect> texts;
  for (std::vector<GOClipRef> open{clip}; !open.empty();) {
    const GOClipRef next = std::move(open.back());
    open.pop_back();
    if (next->IsKind(GOObjectKind::kClippingGroup)) {
      const std::vector<GOClipRef> members = static_cast<const GOClippingGroup&>(*next).GetMembers();
      open.insert(open.end(), members.begin(), members.end());
    } else if (const GRect box = next->GetBounds(kGOContentSpace); next->IsKind(GOObjectKind::kClipText)) {
      texts.push_back(box);
    } else {
      paths = paths ? paths->Intersect(box) : box;
    }
  }
  if (!paths) return texts;
  if (texts.empty()) return {*paths};
  for (GRect& text : texts) text = text.Intersect(*paths);
  return texts;
}

}  // namespace

GOVSelectOutsideMask::GOVSelectOutsideMask(bool outsideForm)
    : GOVClass({.id = 2063, .name = kName, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kCloses}),
      outsideForm_(outsideForm) {
  Ready();
}

bool GOVSelectOutsideMask::IsClippedAway(GRect box, const std::vector<GRect>& windows) const {
  // What lies in a pattern, a glyph or a soft mask has no one place on the page to hold against a form.
  if (outsideForm_ && GOContextStack::GetSpecialContentDepth() == 0) {
    if (!forms_->empty() && !forms_->back().IsUnbounded()) {
      GRect form = forms_->back();
      if (form.IsEmpty()) return true;
      box = box.Intersect(form.Transform(GOContextStack::GetUserMatrix().GetInverse()));
    }
    if (GRect::IsEqual(box, GRect())) return true;
  }
  return !windows.empty() && std::none_of(windows.begin(), windows.end(),
                                          [&](const GRect& window) { return GOVBoxTests::Meet(box, window); });
}

bool GOVSelectOutsideMask::SelectElement(GOElement& element) {
  const GOClipRef& clip = element.GetClipping();
  return clip && IsClippedAway(element.GetBoundingBox(kGOContentSpace), GetClipWindows(clip));
}

bool GOVSelectOutsideMask::SelectPath(GOPath& path) {
  if (!path.GetClipping()) return false;
  const std::vector<GRect> windows = GetClipWindows(path.GetClipping());
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    if (!IsClippedAway(path.GetSubPathAt(i).GetBoundingBox(kGOContentSpace), windows)) return false;
  }
  return true;
}

bool GOVSelectOutsideMask::SelectBeginForm(GOForm& form) {
  if (outsideForm_) {
    // The entry comes first, since the end of the form takes one off even when its box can't be read.
    forms_->push_back(forms_->empty() ? GOVBounds::kEverywhere : forms_->back());
    forms_->back() = GOVBounds::Cut(forms_->back(), form.GetBoundingBox(kGOUserSpace));
  }
  return SelectElement(form);
}

bool GOVSelectOutsideMask::SelectEndForm(GOForm&) {
  if (!forms_->empty()) forms_->pop_back();
  return false;
}

const GOVRegistration<GOVSelectOutsideMask> kRegisterSelectOutsideMask;

/*
 * Gathers elements of a page into runs that one image each can replace, and remembers the boxes of
 * what stays, so that nothing joins a run across something it must not change places with. Forms
 * push and pop scopes, which carry the visible bounds and how their content is treated. Each
 * element then either joins the current run or is kept, and the run closes at the end of the
 * content that holds its anchor. A transparency group is first tried by a second selector, which
 * reads the kept boxes and the run of the outer one but does not change them.
 */
#include "PDFObjectActions/fixes/pages/sandwich/GOVSelectForSandwich.h"

#include <algorithm>
#include <span>
#include <utility>

#include "PDFObjectActions/support/GOVSelectionScope.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"

namespace {

constexpr GOObjectTypeSet kSandwichKinds = GOVKinds::kPageContent | GOVKinds::kFormContent;
// Cutting stops once there are 17 parts, which is how GetBounds tells too many from just enough.
constexpr std::size_t kMostParts = 16;

// Rectangles that only touch have a line in common.
std::optional<GRect> GetCommonPart(const GRect& a, const GRect& b) {
  const GRect both{std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
  return both.x0 <= both.x1 && both.y0 <= both.y1 ? std::optional(both) : std::nullopt;
}

bool BlendsNormally(const GOElement& element) {
  return element.GetBlendMode() == GOBlendModeName::kNormal || element.GetBlendMode() == GOBlendModeName::kCompatible;
}

// This answer becomes `isolated` in the scope of the form, and CanJoin then treats all its content
// as mixing with the backdrop. A group that is not isolated therefore counts even if it is painted
// plainly.
bool IsTransparentFormGroup(const GOForm& form) {
  return form.HasTransparencyGroup() &&
         (!BlendsNormally(form) || form.GetFillAlpha() != 1 || !form.IsIsolated() || form.GetSoftMask());
}

// Such a group looks the same when some of what it holds becomes an image in it, as on imposed pages.
bool IsPaintedPlainly(const GOForm& form) {
  return BlendsNormally(form) && form.GetFillAlpha() == 1 && !form.GetSoftMask() && !form.IsKnockout();
}

// One text at any depth of nested clipping groups is enough.
bool IsClippedByText(const GOClippingObject* clip) {
  if (!clip || clip->IsOneFigure()) return false;
  if (!clip->IsKind(GOObjectKind::kClippingGroup)) return clip->IsKind(GOObjectKind::kClipText);
  const std::vector<GOClipRef> members = static_cast<const GOClippingGroup*>(clip)->GetMembers();
  return std::any_of(members.begin(), members.end(), [](const GOClipRef& one) { return IsClippedByText(one.Get()); });
}

GRect UniteBoxes(std::span<const GRect> boxes) {
  // Needs at least one box; the callers see to that.
  GRect all = boxes.front();
  for (const GRect& box : boxes) all.AddRect(box);
  return all;
}

// Cuts along the blank stripes that run up the page, then in each part along those across it, and so on, until there
// are more parts than anybody wants.
void CutApart(std::span<GRect> boxes, double gap, bool up, bool wasWhole, std::vector<GRect>& parts) {
  double GRect::*const low = up ? &GRect::x0 : &GRect::y0;
  double GRect::*const high = up ? &GRect::x1 : &GRect::y1;
  // Sorted by their low edges, the boxes can be grouped in one sweep. With a gap of 10, boxes at
  // 0-20, 5-50, 55-70 and 90-100 give the parts 0-70 and 90-100, as 55 is below 50 + 10 but 90 is
  // not below 70 + 10. The gap must be above 0, or a box without extent would not even join its
  // own part and the sweep would stand still.
  std::sort(boxes.begin(), boxes.end(), [&](const GRect& a, const GRect& b) { return a.*low < b.*low; });
  for (std::size_t start = 0, end = 0; start < boxes.size() && parts.size() <= kMostParts; start = end) {
    for (double reach = boxes[start].*high; end < boxes.size() && boxes[end].*low < reach + gap; ++end) {
      reach = std::max(reach, boxes[end].*high);
    }
    const std::span<GRect> part = boxes.subspan(start, end - start);
    const bool isWhole = part.size() == boxes.size();
    // No stripe was found in either direction, so this part is final. Without `wasWhole` the
    // recursion would turn from one direction to the other without end.
    if (isWhole && wasWhole) return parts.push_back(UniteBoxes(part));
    CutApart(part, gap, !up, isWhole, parts);
  }
}

}  // namespace

GOVSelectForSandwich::GOVSelectForSandwich(bool keepLineArt, bool overprints, const Elements& hidden)
    : GOVClass({.kinds = kSandwichKinds}), keepLineArt_(keepLineArt), overprints_(overprints), hidden_(hidden) {
  SetReportExceptions(false);
}

GOVSelectForSandwich::GOVSelectForSandwich(const GOVSelectForSandwich& outer, const SandwichScope& scope)
    : GOVSelectForSandwich(outer.keepLineArt_, outer.overprints_, outer.hidden_) {
  // The trial starts in the scope of the group instead of a page and looks up kept boxes in the
  // outer pass. Its own run serves to show whether anything was selected.
  pass_ = &outer;
  scopes_.push_back(scope);
}

std::optional<GRect> GOVSelectForSandwich::GetClippedBounds(const GOElement& element) const {
  std::optional<GRect> bounds = scopes_.back().bounds;
  const auto cut = [&](const GRect& box) {
    // No bounds means that nothing shows. Once that is so, later cuts leave it so.
    if (bounds) bounds = box.IsEmpty() ? std::nullopt : GetCommonPart(*bounds, GOVBounds::ToPage(box));
  };
  cut(element.GetBoundingBox(kGOContentSpace));
  if (element.GetClipping()) cut(element.GetClipping()->GetBounds(kGOContentSpace));
  return bounds;
}

bool GOVSelectForSandwich::CanJoin(const GOElement& element, const std::optional<GRect>& bounds) const {
  if ((element.GetFlags() & kGOVLastAdded) || element.IsKind(GOObjectKind::kText) ||
      (keepLineArt_ && element.IsKind(GOObjectKind::kPath)) || IsClippedByText(element.GetClipping().Get())) {
    return false;
  }
  // What mixes with its backdrop can't leave any of that behind; anything else only must not slip under it.
  const bool mixes = scopes_.back().isolated || !BlendsNormally(element) ||
                     (overprints_ && (element.GetFillOverprint() || element.GetStrokeOverprint()));
  const GOVSelectForSandwich& pass = pass_ ? *pass_ : *this;
  // An element that joins is painted at the anchor's place, so it moves below all that was kept
  // since the run began. If `keptBeforeRun_` is 5, kept box 6 stops any element that meets it, but
  // box 3, which lies under the run, stops just those that mix. Without a run `keptBeforeRun_` is
  // left over from an earlier one and must not count. The grid finds candidates; the common part
  // decides.
  return !bounds || !pass.keptGrid_.AnyNear(*bounds, [&](std::int32_t i) {
    const bool isAfterStart = !pass.run_.elements.empty() && static_cast<std::size_t>(i) >= pass.keptBeforeRun_;
    return (mixes || isAfterStart) && GetCommonPart(*bounds, pass.kept_[i]);
  });
}

bool GOVSelectForSandwich::CanSelectFormWhole(GOForm& form, const SandwichScope& scope) const {
  GOVSelectForSandwich trial(*this, scope);
  const GOVSelectionScope answers(*form.ReadContent(), trial);
  // A group in which nothing can be selected is refused too, as it would leave an anchor without
  // elements.
  return trial.allSelected_ && !trial.run_.elements.empty();
}

std::vector<GRect> GOVSelectForSandwich::Run::GetBounds(double gap) const {
  constexpr double kWorthCutting = 0.25;
  if (boxes.empty()) return {};
  const GRect whole = UniteBoxes(boxes);
  std::vector<GRect> sorted = boxes, parts;
  CutApart(sorted, gap, true, false, parts);
  double area = 0;
  for (const GRect& part : parts) area += part.GetWidth() * part.GetHeight();
  // For a whole of 600 by 800 the limit is 120000: two parts of 600 by 50 add up to 60000 and are
  // worth it.
  const bool isWorth = parts.size() <= kMostParts && area < kWorthCutting * whole.GetWidth() * whole.GetHeight();
  return isWorth ? parts : std::vector<GRect>{whole};
}

void GOVSelectForSandwich::Keep(const GRect& bounds) {
  // The grid stores the index that the box is about to get in `kept_`, so both must grow together
  // and in this order.
  keptGrid_.Add(static_cast<std::int32_t>(kept_.size()), bounds);
  kept_.push_back(bounds);
}

void GOVSelectForSandwich::SetAnchor(GOElement& element) {
  // The first call of a run wins. For a group that is selected whole it comes before its elements,
  // so the image takes the place of the group itself.
  if (run_.anchor) return;
  run_.anchor = &element;
  run_.anchorMatrix = GOContextStack::GetDisplayMatrix().GetInverse();
}

// The figures of one path may lie far apart.
void GOVSelectForSandwich::AddRunBoxes(const GOElement& element, const GRect& bounds) {
  constexpr std::int32_t kMostFigures = 10000;
  const auto* const path = dynamic_cast<const GOPath*>(&element);
  if (!path || path->GetSubPathCount() < 2 || path->GetSubPathCount() > kMostFigures)
    return run_.boxes.push_back(bounds);
  for (std::int32_t i = 0; i < path->GetSubPathCount(); ++i) {
    const GRect box = path->GetSubPathAt(i).GetBoundingBox(kGOContentSpace);
    if (box.IsEmpty()) continue;
    // Figures outside the visible bounds add nothing, so a run can have elements but no boxes.
    if (const std::optional<GRect> shown = GetCommonPart(bounds, GOVBounds::ToPage(box))) run_.boxes.push_back(*shown);
  }
}

bool GOVSelectForSandwich::SelectBeginPage(GOPage& page) {
  const GRect media = page.GetBox(GOPage::kMediaBox);
  scopes_ = {{false, media, kTest}};
  keptGrid_ = GOVRectGrid(media);
  return false;
}

bool GOVSelectForSandwich::SelectBeginForm(GOForm& form) {
  const SandwichScope outer = scopes_.back();
  scopes_.push_back({outer.isolated, outer.bounds, kKeep});  // before anything can throw: the end comes all the same
  SandwichScope scope{outer.isolated || IsTransparentFormGroup(form), GetClippedBounds(form), outer.mode};
  if (!form.ReadContent()->IsComplete() || IsClippedByText(form.GetClipping().Get())) scope.mode = kKeep;
  if (scope.mode == kKeep && !hidden_.contains(&form)) allSelected_ = false;
  // In a trial one element that stays decides for all groups around it, so those inside need no trial of their own.
  if (scope.mode == kTest && form.HasTransparencyGroup() && !pass_) {
    // A group that can go whole is replaced from outside. Otherwise a run may begin inside it,
    // provided none is open and the group is painted plainly. In all other cases its content
    // stays.
    if (CanSelectFormWhole(form, scope)) {
      scope.mode = kSelectAll;
      SetAnchor(form);
    } else if (!run_.anchor && IsPaintedPlainly(form)) {
      scope.isolated = outer.isolated;  // a run that begins in it also ends in it
    } else {
      scope.mode = kKeep;
    }
  }
  // Set after the trial, whose outermost scope thus has no form; the loop in SelectElement relies
  // on that to stop.
  scope.form = &form;
  scopes_.back() = scope;
  return false;
}

bool GOVSelectForSandwich::SelectEndForm(GOForm&) {
  scopes_.pop_back();
  return false;
}

bool GOVSelectForSandwich::SelectEndContent(GOContent& content) {
  // An image in the anchor's content could not show what comes after that.
  if (pass_ || !run_.anchor || run_.anchor->GetParent() != &content) return false;
  // The image to come counts as kept, so that what mixes with it can't join a later run.
  if (!run_.boxes.empty()) Keep(UniteBoxes(run_.boxes));
  runs_.push_back(std::exchange(run_, {}));
  return false;
}

bool GOVSelectForSandwich::SelectElement(GOElement& element) {
  if (hidden_.contains(&element) || element.IsKind(GOObjectKind::kPSXObject)) return false;
  const std::optional<GRect> bounds = GetClippedBounds(element);
  const Mode mode = scopes_.back().mode;
  if (mode == kSelectAll || (mode == kTest && CanJoin(element, bounds))) {
    SetAnchor(element);
    if (run_.elements.empty()) keptBeforeRun_ = kept_.size();
    run_.elements.push_back(&element);
    // Lists each form once per run. In the first run `runs` goes from 0 to 1, and the next element
    // stops there, since the forms further out are marked already. In the second run 1 <= 1 holds
    // and the form is listed again.
    for (auto scope = scopes_.rbegin(); scope->form && scope->runs <= runs_.size(); ++scope) {
      scope->runs = runs_.size() + 1;
      run_.forms.push_back(scope->form);
    }
    if (bounds) AddRunBoxes(element, *bounds);
    return false;
  }
  allSelected_ = false;
  // A trial stores no boxes, as one kept element already settles its answer.
  if (bounds && !pass_) Keep(*bounds);
  return false;
}

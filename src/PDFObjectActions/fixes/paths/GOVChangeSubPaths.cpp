#include "PDFObjectActions/fixes/paths/GOVChangeSubPaths.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>

#include "PDFObjectActions/fixes/paths/GOVFigureGroups.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathFlattener.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/runner/GOVSelectionHeirs.h"

namespace {

// Soft masks are left alone: other figures there would show or hide what lies under them.
constexpr GOObjectTypeSet kPathParts = GOVKinds::kPageAndFormContents | GOVKinds::kSubPath;

// Clips have sub-paths too.
bool IsPainted(const GOSubPath& path) {
  return path.GetOwner() && path.GetOwner()->GetTypeMask().Contains(GOObjectKind::kPath);
}

// A point alone stays as it is: with round caps it is a dot when it is closed, and else nothing.
bool IsPaintedLine(const GOSubPath& path) { return IsPainted(path) && path.GetNodeCount() > 1; }

void AddBox(std::vector<GRect>& boxes, const GRect& box, std::int32_t number) {
  constexpr std::size_t kMostBoxes = 256;  // more are united
  if (boxes.size() < kMostBoxes) {
    boxes.push_back(box);
  } else {
    GOVBounds::Unite(boxes[number % kMostBoxes], box);
  }
}

bool MeetsAny(const GRect& box, const std::vector<GRect>& others) {
  constexpr double kNoise = 0.01;
  return std::ranges::any_of(others, [&](const GRect& other) {
    return !other.IsEmpty() && GOVBoxTests::Meet(GOVBoxTests::Grow(box, -kNoise), other);
  });
}

// The direction in which a convex figure is drawn: 1 or -1. 0 for any other: it may cross itself, as an hourglass does,
// and then runs both ways.
int GetTurn(const GOEdgeList& edges) {
  std::vector<GPoint> steps;
  GPoint last = edges[0].start;
  const auto add = [&](const GPoint& next) {
    if (GOPointsCoincide(last, next)) return;
    steps.push_back({next.x - last.x, next.y - last.y});
    last = next;
  };
  for (const GOEdge& edge : edges) {
    if (edge.kind == GOEdge::kCurve) add(edge.control1), add(edge.control2);
    add(edge.end);
  }
  add(edges[0].start);
  double left = 0, right = 0;  // how far it turns; a convex figure goes around once
  for (std::size_t i = 0; i < steps.size(); ++i) {
    const GPoint &a = steps[i], &b = steps[(i + 1) % steps.size()];
    const double corner = std::atan2(a.x * b.y - a.y * b.x, a.x * b.x + a.y * b.y);
    (corner > 0 ? left : right) += std::fabs(corner);
  }
  constexpr double kRounding = 0.3;
  if (std::min(left, right) > kRounding || left + right > 2 * std::numbers::pi + 2 * kRounding) return 0;
  return left > right ? 1 : -1;
}

// The direction in which all figures of a path are drawn, and 0 where they differ, as in letters with holes.
int GetTurn(const GOPath& path) {
  bool left = false, right = false;
  path.ForEachSegments([&](const GPathData& segments) {
    GOPathFlattener figures(segments);
    for (GOEdgeList edges; figures.NextFigure(edges);) {
      const int turn = GetTurn(edges);
      left |= turn >= 0, right |= turn <= 0;
    }
  });
  return path.GetMatrix().GetDeterminant() < 0 ? right - left : left - right;
}

// Whether a box lies in a figure: inside every side of a convex one, whose curves count as straight. False for others.
bool HoldsBox(const GOEdgeList& figure, const GMatrix& toPage, const GRect& box, double noise) {
  const int turn = toPage.GetDeterminant() < 0 ? -GetTurn(figure) : GetTurn(figure);
  std::vector<GPoint> corners{figure[0].start};
  for (const GOEdge& edge : figure) corners.push_back(edge.end);
  for (GPoint& corner : corners) corner.Transform(toPage);
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const GPoint &a = corners[i], &b = corners[(i + 1) % corners.size()];
    const double x = turn * (b.x - a.x), y = turn * (b.y - a.y);
    const double nearest = x * ((x > 0 ? box.y0 : box.y1) - a.y) - y * ((y > 0 ? box.x1 : box.x0) - a.x);
    if (nearest < -noise * std::hypot(x, y)) return false;
  }
  return turn != 0;
}

// Whether a clip shows all of a box on the displayed page. The bounds of a round or turned frame hold more than it
// shows.
bool ShowsAll(const GOClippingObject& clip, const GRect& box) {
  constexpr double kNoise = 0.01;
  constexpr std::int32_t kMostClips = 64, kMostNodes = 32;  // under more, as in the outline of a map, paths stay apart
  if (!clip.IsOneFigure() || !GOVBoxTests::IsInside(box, clip.GetBounds(kGODisplaySpace), kNoise)) return false;
  if (clip.IsKind(GOObjectKind::kClippingGroup)) {
    const auto& group = static_cast<const GOClippingGroup&>(clip);
    return group.GetCount() <= kMostClips &&
           std::ranges::all_of(group.GetMembers(), [&](const GOClipRef& member) { return ShowsAll(*member, box); });
  }
  const auto& path = static_cast<const GOClipPath&>(clip);  // nothing else is one figure
  if (path.GetNodeCount() > kMostNodes) return false;
  const GMatrix toPage = path.GetMatrix().Then(GOContextStack::GetMatrixToSpace(kGODisplaySpace));
  bool showsAll = true;
  path.ForEachSegments([&](const GPathData& segments) {
    GOPathFlattener figures(segments);
    for (GOEdgeList edges; figures.NextFigure(edges);) showsAll = showsAll && HoldsBox(edges, toPage, box, kNoise);
  });
  return showsAll;
}

// Whether a place that is painted twice looks as if it were painted once.
bool CoversBeneath(const GOPath& path) {
  const GInternedName& mode = path.GetBlendMode();
  const auto isPlain = [](const GOColor& color, double alpha) {
    return alpha == 1 && (!color.HasColorSpace() || color.GetColorSpace()->IsNonPattern());
  };
  return (mode.IsNull() || mode == GOBlendModeName::kNormal || mode == GOBlendModeName::kCompatible) &&
         !path.GetSoftMask() && (!path.IsFilled() || isPlain(path.GetFillColor(), path.GetFillAlpha())) &&
         (!path.IsStroked() || isPlain(path.GetStrokeColor(), path.GetStrokeAlpha()));
}

// Areas that overlap would get holes by the even-odd rule, or when they are drawn in opposite directions, and lines
// that the next area covers would come to light. Transparent ones, of which many make a soft shadow, would add nothing.
bool MayOverlap(const GOPath& path, int turn) {
  return CoversBeneath(path) &&
         (!path.IsFilled() || (path.GetFillMode() != kGOEvenOdd && !path.IsStroked() && turn != 0));
}

bool AreSame(const GOColor& a, const GOColor& b) {
  return a.HasColorSpace() && b.HasColorSpace() && a.GetColorSpace()->IsNonPattern() &&
         a.GetColorSpace()->IsEqual(*b.GetColorSpace()) && std::ranges::equal(a.View(), b.View());
}

// Whether the pens have one shape and size on the page, however their paths are scaled or turned.
bool HaveSamePen(const GOPath& a, const GOPath& b) {
  const auto getSpread = [](const GOPath& path) {
    const GMatrix& m = path.GetMatrix();
    const double area = path.GetLineWidth() * path.GetLineWidth();
    return std::array{area * (m.a * m.a + m.c * m.c), area * (m.b * m.b + m.d * m.d), area * (m.a * m.b + m.c * m.d)};
  };
  const std::array pen = getSpread(a), other = getSpread(b);
  const double noise = 1e-3 * (pen[0] + pen[1]);
  return std::ranges::equal(pen, other, [&](double x, double y) { return std::fabs(x - y) <= noise; });
}

// Whether each would look the same in the other's graphics state, and is shown when the other is.
bool ArePaintedAlike(const GOPath& a, const GOPath& b) {
  if (a.GetFillMode() != b.GetFillMode() || a.IsStroked() != b.IsStroked() || a.GetBlendMode() != b.GetBlendMode() ||
      a.GetSoftMask() != b.GetSoftMask() || a.GetSoftMaskMatrix() != b.GetSoftMaskMatrix() ||
      a.GetOverprintMode() != b.GetOverprintMode())
    return false;
  if (a.IsFilled() && (!AreSame(a.GetFillColor(), b.GetFillColor()) || a.GetFillAlpha() != b.GetFillAlpha() ||
                       a.GetFillOverprint() != b.GetFillOverprint()))
    return false;
  if (a.IsStroked()) {
    const bool isDashed = !a.GetDashArray().IsEmpty();
    if (!AreSame(a.GetStrokeColor(), b.GetStrokeColor()) || a.GetStrokeAlpha() != b.GetStrokeAlpha() ||
        a.GetStrokeOverprint() != b.GetStrokeOverprint() || !HaveSamePen(a, b) || a.GetLineCap() != b.GetLineCap() ||
        a.GetLineJoin() != b.GetLineJoin() || a.GetMiterLimit() != b.GetMiterLimit() ||
        a.GetDashArray() != b.GetDashArray() || a.GetDashPhase() != b.GetDashPhase() ||
        (isDashed && a.GetLineWidth() != b.GetLineWidth()))  // then the dashes are scaled alike, too
      return false;
  }
  if (a.GetMarkedContentState() == b.GetMarkedContentState()) return true;
  GOOCGroupList layers, others;
  GODocument& document = *GOContextStack::GetCurrentDocument();
  GOCollectObjectOC(document, a, layers);
  GOCollectObjectOC(document, b, others);
  return layers == others;
}

}  // namespace

GOVChangeClosePath::GOVChangeClosePath()
    : GOVClass(
          {.id = 1083, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kPathParts}) {}

GOVEdit::Result GOVChangeClosePath::ChangeSubPath(GOSubPath& path) {
  if (path.IsClosed() || !IsPaintedLine(path)) return kUnchanged;
  path.Close();
  const auto context = GOContextGuard::GOContextGuardElement(path);  // each is a finding of its own
  return Changed();
}

GOVChangeOpenPath::GOVChangeOpenPath()
    : GOVClass(
          {.id = 1082, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kPathParts}) {}

GOVEdit::Result GOVChangeOpenPath::ChangeSubPath(GOSubPath& path) {
  if (!path.IsClosed() || !IsPaintedLine(path)) return kUnchanged;
  path.Open();
  const auto context = GOContextGuard::GOContextGuardElement(path);  // each is a finding of its own
  return Changed();
}

GOVChangeCombinePaths::GOVChangeCombinePaths()
    : GOVClass(
          {.id = 1085, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kPathParts}) {}

bool GOVChangeCombinePaths::CanJoin(Target& target, const GOPath& path, const GOContent& content) {
  const std::int32_t end = content.GetCurrentIndex();
  if (end < target.passed) return false;  // a form that is drawn again
  for (; target.passed < end; ++target.passed) {
    const auto* const element = dynamic_cast<const GOElement*>(&content.GetObjectAt(target.passed));
    if (element) AddBox(target.above, GOVGetClippedBox(*element), target.passed);
  }
  const GOPath& into = *target.path;
  // Some programs scale to nothing what they hide.
  if (!ArePaintedAlike(path, into) || into.GetMatrix().GetDeterminant() == 0) return false;
  const GRect box = path.GetBoundingBox(kGODisplaySpace);
  const auto isWhole = [&](const GOClipRef& clip) { return !clip || ShowsAll(*clip, box); };
  if (path.GetClipping() != into.GetClipping() && !(isWhole(path.GetClipping()) && isWhole(into.GetClipping())))
    return false;
  const int turn = path.IsFilled() && GetTurn(path) == target.turn ? target.turn : 0;
  if (MeetsAny(box, target.above) || (!MayOverlap(path, turn) && MeetsAny(box, target.taken))) return false;
  target.turn = turn;
  AddBox(target.taken, box, end);
  return true;
}

GOVEdit::Result GOVChangeCombinePaths::ChangeSubPath(GOSubPath& path) {
  GOContent* content = path.GetParent();
  if (!IsPainted(path) || !content) return kUnchanged;
  GOPath* const owner = static_cast<GOPath*>(path.GetOwner());
  Target& target = (*targets_)[content->GetCreationNumber()];
  if (owner == target.path) return kUnchanged;
  if (owner != target.joining) {
    if (!target.path || !CanJoin(target, *owner, *content)) {
      target = Target();
      target.path = owner;
      target.passed = content->GetCurrentIndex() + 1;
      target.taken.push_back(owner->GetBoundingBox(kGODisplaySpace));
      if (owner->IsFilled()) target.turn = GetTurn(*owner);
      return kUnchanged;
    }
    target.joining = owner;
  }
  if (owner->GetMatrix() != target.path->GetMatrix())
    path.Transform(owner->GetMatrix().Then(target.path->GetMatrix().GetInverse()));
  target.path->AppendSubPath(owner->RemoveSubPath(path));
  if (owner->GetSubPathCount() == 0) content->DeleteObject(*owner);
  const auto context = GOContextGuard::GOContextGuardElement(path);  // its owner may be gone
  return Changed();
}

GOVChangeSplitPath::GOVChangeSplitPath()
    : GOVClass({.id = 1086,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry,
                .kinds = kPathParts}) {}

GOVEdit::Result GOVChangeSplitPath::ChangePath(GOPath& path) {
  GOContent* content = path.GetParent();
  if (path.GetSubPathCount() < 2 || !content) return kUnchanged;
  std::vector<std::int32_t> groups(path.GetSubPathCount());
  std::iota(groups.begin(), groups.end(), 0);
  if (path.IsFilled() || !CoversBeneath(path)) {
    constexpr double kNoise = 0.1;  // on the displayed page
    const GMatrix toPage = path.GetMatrix().Then(GOContextStack::GetMatrixToSpace(kGODisplaySpace));
    const double scale = std::sqrt(std::fabs(toPage.GetDeterminant()));
    groups = GOVGroupFigures(path, scale > 0 ? kNoise / scale : kNoise, work_->left);
    if (work_->left < 0) return Failure(kTooDetailed), kUnchanged;
  }
  if (std::ranges::all_of(groups, [](std::int32_t group) { return group == 0; })) return kUnchanged;

  GOGraphicsState state;
  path.ExportGraphicsState(state);
  GOPathBase::SubPaths parts = path.RemoveAllSubPaths();
  std::vector<GOPath*> owners(parts.size());
  const std::int32_t last = groups.back();
  for (std::size_t i = 0; i < parts.size(); ++i) {
    GOPath*& owner = owners[groups[i]];
    const bool isFirst = !owner;
    if (groups[i] == last) {
      owner = &path;
    } else if (isFirst) {
      auto single = std::make_unique<GOPath>(state);
      single->SetMarkedContentState(path.GetMarkedContentState());
      single->SetMarkIndex(path.GetMarkIndex());
      owner = single.get();
      content->InsertObjectNextTo(path, std::move(single), true);
    }
    // What comes next works on the parts that were selected.
    if (isFirst || parts[i]->IsSelected()) owner->CopySelection(*parts[i]);
    owner->AppendSubPath(std::move(parts[i]));
  }
  for (GOPath* const owner : owners) {
    if (owner && owner != &path && !owner->IsSelected()) owner->SetFlags(kGOVStaysUnselected);
  }
  return Changed();
}

const GOVRegistration<GOVChangeClosePath> kRegisterChangeClosePath;
const GOVRegistration<GOVChangeOpenPath> kRegisterChangeOpenPath;
const GOVRegistration<GOVChangeCombinePaths> kRegisterChangeCombinePaths;
const GOVRegistration<GOVChangeSplitPath> kRegisterChangeSplitPath;

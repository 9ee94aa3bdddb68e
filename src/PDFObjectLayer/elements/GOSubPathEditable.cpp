/*
 * Keeps a flat list of nodes beside the segments of a sub-path, so that single points can be
 * selected, moved, inserted and removed. RebuildNodes turns segments into nodes, at construction
 * and when segments are added; edits change the nodes, and CommitNodes turns them back through
 * RebuildSegments. The order of the list carries meaning: the first control point of a curve
 * stands just before its anchor and the second just after, so two control points in a row belong
 * to different curves. Edits that insert or remove nodes work from the highest index down.
 */
#include "PDFObjectLayer/elements/GOSubPathEditable.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "PDFObjectLayer/elements/GOPathFlattener.h"

namespace {

GPoint Between(const GPoint& a, const GPoint& b, double t) { return {a.x + t * (b.x - a.x), a.y + t * (b.y - a.y)}; }
GPoint VectorTo(const GPoint& from, const GPoint& to) { return {to.x - from.x, to.y - from.y}; }

// Each once, the highest first: inserting and removing then moves no node that is still to come.
GOSubPathEditable::Indices FromLastToFirst(GOSubPathEditable::Indices indices) {
  // std::unique drops only equal neighbours, so the sort has to come first: {2, 5, 2} becomes {5,
  // 2, 2} and then {5, 2}.
  std::sort(indices.begin(), indices.end(), std::greater());
  indices.SetCount(static_cast<std::int32_t>(std::unique(indices.begin(), indices.end()) - indices.begin()));
  return indices;
}

}  // namespace

// Copying the base takes over the segments without a call to SegmentsAdded, so the nodes have to
// be made here.
GOSubPathEditable::GOSubPathEditable(const GOSubPath& source) : GOSubPath(source) { RebuildNodes(0); }

std::unique_ptr<GOContentObject> GOSubPathEditable::Clone(GOCloneStrategy&) const {
  // This picks the implicit copy constructor, a closer match than the one from GOSubPath, so the
  // nodes are copied and not rebuilt from the segments.
  return std::make_unique<GOSubPathEditable>(*this);
}

// Nodes and segments.

void GOSubPathEditable::RebuildNodes(std::int32_t offset) {
  using enum GOPathNode::Kind;
  // With another offset the new nodes are appended, and those already there stay as they are but
  // for the last-segment flag.
  if (offset == 0) nodes_.Clear();
  std::int32_t lastSegment = nodes_.GetCount();
  for (GPathIterator segment(GetSegmentData().GetBuffer(), offset); segment.Next();) {
    const GPathOpcode opcode = segment.GetOpcode();
    const GPoint* points = segment.GetPoints();
    if (opcode == GPathOpcode::kClosePath) {
      // Closing adds no node. The list may end in a second control point, so the anchor is
      // searched for backwards.
      if (const std::int32_t last = FindPreviousAnchor(nodes_.GetCount()); last != kNoNode)
        nodes_[last].SetClosing(true);
      continue;
    }
    // Moves on with each segment that makes nodes, so that only the nodes of the last one are
    // flagged in the end.
    lastSegment = nodes_.GetCount();
    if (opcode == GPathOpcode::kRectangle) {
      GPoint corners[4];
      segment.GetRectPoints(corners);
      // A rectangle is held as a move and three lines, the last of them closing; IsRectangleAt
      // looks for this same form.
      nodes_.AppendTable({{kMove, corners[0]}, {kLine, corners[1]}, {kLine, corners[2]}, {kLine, corners[3], true}});
    } else if (opcode == GPathOpcode::kCurveTo) {
      nodes_.AppendTable({{kControl, points[0]}, {kCurve, points[2]}, {kControl, points[1]}});
    } else if (opcode == GPathOpcode::kCurveToV) {
      nodes_.AppendTable({{kCurveV, points[1]}, {kControl, points[0]}});
    } else if (opcode == GPathOpcode::kCurveToY) {
      nodes_.AppendTable({{kControl, points[0]}, {kCurveY, points[1]}});
    } else {
      nodes_.Append({opcode == GPathOpcode::kMoveTo ? kMove : kLine, points[0]});
    }
  }
  SetNodeFlagInRange(lastSegment, nodes_.GetCount() - lastSegment);
}

// The second corner must lie level with the first: (0,0), (4,0), (4,3), (0,3) passes, while the
// same corners taken as (0,0), (0,3), (4,3), (4,0) stay a closed polygon.
bool GOSubPathEditable::IsRectangleAt(std::int32_t index) const {
  if (index + 4 > nodes_.GetCount()) return false;
  for (std::int32_t corner = 0; corner < 4; ++corner) {
    const GOPathNode& node = nodes_[index + corner];
    if (node.GetKind() != (corner == 0 ? GOPathNode::kMove : GOPathNode::kLine) || node.IsClosing() != (corner == 3))
      return false;
  }
  const GPoint &origin = PointAt(index), &opposite = PointAt(index + 2);
  return PointAt(index + 1) == GPoint{opposite.x, origin.y} && PointAt(index + 3) == GPoint{origin.x, opposite.y};
}

GPathData GOSubPathEditable::RebuildSegments() const {
  GPathData segments;
  for (std::int32_t i = 0; i < nodes_.GetCount(); ++i) {
    if (IsRectangleAt(i)) {
      segments.AppendRect(PointAt(i), VectorTo(PointAt(i), PointAt(i + 2)));
      // With the step of the loop this passes all four corners.
      i += 3;
      continue;
    }
    const GOPathNode& node = nodes_[i];
    // A control point just before the anchor may be the second one of the curve before. In curve,
    // control, line, the control belongs to the curve and must not count for the line.
    const bool hasFirst = IsControl(i - 1) && !(i >= 2 && nodes_[i - 2].HasControlAfter());
    // Leaving out an incomplete curve also leaves out its closing.
    if (!node.IsAnchor() || (node.HasControlBefore() && !hasFirst) || (node.HasControlAfter() && !IsControl(i + 1)))
      continue;
    switch (node.GetKind()) {
      case GOPathNode::kMove:
        segments.MoveTo(PointAt(i));
        break;
      case GOPathNode::kCurve:
        segments.CurveTo(PointAt(i - 1), PointAt(i + 1), PointAt(i));
        break;
      case GOPathNode::kCurveY:
        segments.CurveToY(PointAt(i - 1), PointAt(i));
        break;
      case GOPathNode::kCurveV:
        segments.CurveToV(PointAt(i + 1), PointAt(i));
        break;
      default:
        segments.LineTo(PointAt(i));
    }
    if (node.IsClosing()) segments.ClosePath();
  }
  return segments;
}

bool GOSubPathEditable::IsControl(std::int32_t index) const {
  return index >= 0 && index < nodes_.GetCount() && !nodes_[index].IsAnchor();
}

// The node at the index itself is not looked at, so the node count as index starts the search at
// the last node. IsControl is false outside the list, which ends the walk.
std::int32_t GOSubPathEditable::FindPreviousAnchor(std::int32_t index) const {
  while (IsControl(--index)) continue;
  return index >= 0 ? index : kNoNode;
}

// Likewise kNoNode as index starts the search at the first node.
std::int32_t GOSubPathEditable::FindNextAnchor(std::int32_t index) const {
  while (IsControl(++index)) continue;
  return index < nodes_.GetCount() ? index : kNoNode;
}

// Takes the flag from every node first, so a count of 0 only clears it.
void GOSubPathEditable::SetNodeFlagInRange(std::int32_t first, std::int32_t count) {
  for (GOPathNode& node : nodes_) node.ClearFlags(GOPathNode::kLastSegmentFlag);
  for (std::int32_t i = first; i < first + count; ++i) nodes_[i].SetFlags(GOPathNode::kLastSegmentFlag);
}

// The sub-path as a whole.

void GOSubPathEditable::Close() {
  const std::int32_t last = FindPreviousAnchor(nodes_.GetCount());
  if (last == kNoNode) return;
  nodes_[last].SetClosing(true);
  GOSubPath::Close();
}

void GOSubPathEditable::Open() {
  const std::int32_t last = FindPreviousAnchor(nodes_.GetCount());
  if (last == kNoNode) return;
  // The nodes of a rectangle are already a move and three lines, so dropping the mark is enough
  // for them.
  nodes_[last].SetClosing(false);
  GOSubPath::Open();
}

// Walks the anchors backwards; each gets the kind of the segment that left it, since that segment
// now ends there. Move A, line B, curve C becomes move C, curve B, line A.
void GOSubPathEditable::Reverse() {
  using enum GOPathNode::Kind;
  GTable<GOPathNode> reversed;
  GOPathNode::Kind kind = kMove;  // of the segment that leaves the anchor
  bool closed = false;
  for (std::int32_t i = FindPreviousAnchor(nodes_.GetCount()); i != kNoNode; i = FindPreviousAnchor(i)) {
    const GOPathNode& anchor = nodes_[i];
    closed |= anchor.IsClosing();
    GOPathNode& copy = reversed.Append(anchor);
    // The single control point of a "v" or "y" curve lies at the other end once the direction
    // turns, so the two kinds change places.
    copy.SetKind(kind == kCurveV ? kCurveY : kind == kCurveY ? kCurveV : kind);
    // The move comes last in its reversed figure, so it takes over the closing found on the way;
    // the exchange resets it for the figure before.
    copy.SetClosing(anchor.GetKind() == kMove && std::exchange(closed, false));
    kind = anchor.GetKind();
    if (!IsControl(i + 1)) continue;
    // Up to two control points follow an anchor: its own second one, then the first of the next
    // curve. Swapped, they become the second of the reversed curve that ends here and the first of
    // the next.
    if (IsControl(i + 2)) reversed.Append(nodes_[i + 2]);
    reversed.Append(nodes_[i + 1]);
  }
  nodes_ = std::move(reversed);
  CommitNodes();
}

void GOSubPathEditable::Transform(const GMatrix& matrix) {
  // Moving the control points with the anchors moves the whole curve, as the matrix is affine. A
  // rectangle that is turned askew no longer passes IsRectangleAt and is committed as a polygon.
  for (GOPathNode& node : nodes_) node.SetPoint(GPoint(node.GetPoint()).Transform(matrix));
  CommitNodes();
}

// Choosing nodes.

GTable<GPoint> GOSubPathEditable::GetAnchorPoints() const {
  GTable<GPoint> points;
  for (const GOPathNode& node : nodes_) {
    if (node.IsAnchor()) points.Append(node.GetPoint());
  }
  return points;
}

GOSubPathEditable::Indices GOSubPathEditable::GetNodesInQuad(const GQuad& quad) const {
  Indices inside;
  for (std::int32_t i = 0; i < nodes_.GetCount(); ++i) {
    if (quad.ContainsPoint(PointAt(i))) inside.Append(i);
  }
  return inside;
}

void GOSubPathEditable::PushNodeSelection(const Indices& selected) {
  for (GOPathNode& node : nodes_) node.PushSelection(false);
  // Duplicates must go first, as inverting a node twice would leave it unselected.
  for (const std::int32_t i : FromLastToFirst(selected)) nodes_[i].InvertSelection();
}

GOSubPathEditable::Indices GOSubPathEditable::GetSelectedNodes() const {
  Indices selected;
  for (std::int32_t i = 0; i < nodes_.GetCount(); ++i) {
    if (nodes_[i].IsSelected()) selected.Append(i);
  }
  return selected;
}

GOSubPathEditable::Indices GOSubPathEditable::PopSelectedNodes() {
  // Read before the pop, which brings back the selection that was there earlier.
  Indices selected = GetSelectedNodes();
  for (GOPathNode& node : nodes_) node.PopSelection();
  return selected;
}

// Flags are no part of the segments, so nothing needs to be committed.
void GOSubPathEditable::SetNodeFlags(const Indices& indices, std::uint32_t flags) {
  for (const std::int32_t i : indices) nodes_[i].SetFlags(flags);
}

void GOSubPathEditable::ClearNodeFlags(const Indices& indices, std::uint32_t flags) {
  for (const std::int32_t i : indices) nodes_[i].ClearFlags(flags);
}

// Editing.

void GOSubPathEditable::TransformNodes(const Indices& indices, const GMatrix& matrix) {
  // A node listed twice is transformed twice, and the control points of an anchor stay behind
  // unless they are listed too.
  for (const std::int32_t i : indices) nodes_[i].SetPoint(GPoint(PointAt(i)).Transform(matrix));
  CommitNodes();
}

bool GOSubPathEditable::ConvertToLines(const Indices& indices) {
  Indices curves;
  for (const std::int32_t i : FromLastToFirst(indices)) {
    if (nodes_[i].HasControlBefore() || nodes_[i].HasControlAfter()) curves.Append(i);
  }
  for (const std::int32_t i : curves) {
    // A copy, since the kind that tells which control points to remove is overwritten next.
    const GOPathNode curve = nodes_[i];
    nodes_[i].SetKind(GOPathNode::kLine);
    // The later one goes first, so that i - 1 still names the other.
    if (curve.HasControlAfter() && IsControl(i + 1)) nodes_.RemoveAt(i + 1);
    if (curve.HasControlBefore() && IsControl(i - 1)) nodes_.RemoveAt(i - 1);
  }
  CommitNodes();
  return !curves.IsEmpty();
}

bool GOSubPathEditable::ConvertToCurves(const Indices& indices) {
  bool changed = false;
  for (const std::int32_t i : FromLastToFirst(indices)) {
    const std::int32_t previous = FindPreviousAnchor(i);
    if (nodes_[i].GetKind() != GOPathNode::kLine || previous == kNoNode) continue;
    // Copies, because the inserts below shift the nodes.
    const GPoint start = PointAt(previous), end = PointAt(i);
    nodes_[i].SetKind(GOPathNode::kCurve);
    // Control points at the thirds keep the line straight: from (0,0) to (9,3) they are (3,1) and
    // (6,2).
    nodes_.InsertAt(i + 1, {GOPathNode::kControl, Between(start, end, 2.0 / 3)});
    nodes_.InsertAt(i, {GOPathNode::kControl, Between(start, end, 1.0 / 3)});
    SetNodeFlagInRange(i, 1);
    // The anchor now stands at i + 1. The first control point takes the flags of the node before
    // it, the second those of the anchor.
    nodes_[i].SetFlags(nodes_[i - 1].GetFlags());
    nodes_[i + 2].SetFlags(nodes_[i + 1].GetFlags() | GOPathNode::kLastSegmentFlag);
    changed = true;
  }
  CommitNodes();
  return changed;
}

// The direction in which the path arrives at an anchor, at any length.
std::optional<GPoint> GOSubPathEditable::GetTangent(std::int32_t index) const {
  // A "y" curve gives no direction, nor does a curve that lacks its second control point.
  const GOPathNode& node = nodes_[index];
  if (node.HasControlAfter() && IsControl(index + 1)) return VectorTo(PointAt(index + 1), node.GetPoint());
  if (node.GetKind() == GOPathNode::kLine && FindPreviousAnchor(index) != kNoNode) {
    return VectorTo(PointAt(FindPreviousAnchor(index)), node.GetPoint());
  }
  if (node.GetKind() != GOPathNode::kMove) return std::nullopt;
  // A path arrives at a move only by coming round: through the last anchor of the figure if it
  // lies on the same point, else along the closing line. For (0,0), (4,0), (4,3), closed, that is
  // (-4,-3).
  std::int32_t last = index;
  for (std::int32_t next; (next = FindNextAnchor(last)) != kNoNode && nodes_[next].GetKind() != GOPathNode::kMove;)
    last = next;
  if (last == index) return std::nullopt;
  if (GOPointsCoincide(PointAt(last), node.GetPoint())) return GetTangent(last);
  return nodes_[last].IsClosing() ? std::optional(VectorTo(PointAt(last), node.GetPoint())) : std::nullopt;
}

bool GOSubPathEditable::SmoothNode(std::int32_t index) {
  const std::optional<GPoint> tangent = GetTangent(index);
  const std::int32_t next = FindNextAnchor(index);
  // A zero tangent has no direction, and its length is the divisor below.
  if (!tangent || *tangent == GPoint() || next == kNoNode) return false;
  const auto onTangent = [&, from = PointAt(index)](const GPoint& arm) {
    // The arm keeps its length and only turns: for the tangent (3,4) and the arm (10,0) the scale
    // is 2, and the new arm is (6,8).
    const double scale = std::hypot(arm.x, arm.y) / std::hypot(tangent->x, tangent->y);
    return GPoint{from.x + scale * tangent->x, from.y + scale * tangent->y};
  };
  if (nodes_[next].HasControlBefore()) {
    nodes_[next - 1].SetPoint(onTangent(VectorTo(PointAt(index), PointAt(next - 1))));
    return true;
  }
  if (nodes_[next].GetKind() != GOPathNode::kCurveV || !IsControl(next + 1)) return false;
  nodes_[next].SetKind(GOPathNode::kCurve);
  // A "v" curve has no first arm whose length could be kept, so the new one gets the length of the
  // arm at its far end.
  nodes_.InsertAt(next, {GOPathNode::kControl, onTangent(VectorTo(PointAt(next), PointAt(next + 1)))});
  nodes_[next].SetFlags(nodes_[next - 1].GetFlags());
  SetNodeFlagInRange(next, 1);
  return true;
}

bool GOSubPathEditable::SmoothNodes(const Indices& indices) {
  bool changed = false;
  for (const std::int32_t i : FromLastToFirst(indices)) changed |= SmoothNode(i);
  CommitNodes();
  return changed;
}

// Both arms at a deleted anchor go with it, while the first control point of its segment may serve
// the joined curve. In move, c1, A, c2, c3, B, c4, deleting A leaves move, c1, B, c4.
void GOSubPathEditable::DeleteNodes(const Indices& indices) {
  GTable<bool> deleted;
  deleted.SetCount(nodes_.GetCount() + 1);  // one more, for a curve that lacks its last control point
  for (const std::int32_t i : indices) {
    deleted[i] = true;
    if (!nodes_[i].IsAnchor()) continue;
    if (nodes_[i].HasControlAfter()) deleted[i + 1] = true;
    if (const std::int32_t next = FindNextAnchor(i); next != kNoNode && nodes_[next].HasControlBefore())
      deleted[next - 1] = true;
  }
  // Must run before anything is removed, as it works with the old indices.
  RepairAroundDeleted(deleted);
  for (std::int32_t i = nodes_.GetCount(); i-- > 0;) {
    if (deleted[i]) nodes_.RemoveAt(i);
  }
  SetNodeFlagInRange(0, 0);
  CommitNodes();
}

// Gives the anchors that stay the kinds that fit the control points that stay.
void GOSubPathEditable::RepairAroundDeleted(GTable<bool>& deleted) {
  using enum GOPathNode::Kind;
  std::int32_t lastKept = kNoNode, spareControl = kNoNode;  // the first control point of a curve whose end goes
  bool needsMove = false;
  for (std::int32_t i = FindNextAnchor(kNoNode); i != kNoNode; i = FindNextAnchor(i)) {
    GOPathNode& anchor = nodes_[i];
    const std::int32_t first = anchor.HasControlBefore() && IsControl(i - 1) && !deleted[i - 1] ? i - 1 : kNoNode;
    if (deleted[i]) {
      // The closing passes to the last anchor kept before this one.
      if (anchor.IsClosing() && lastKept != kNoNode) nodes_[lastKept].SetClosing(true);
      needsMove |= anchor.GetKind() == kMove;
      // Offered to the next anchor that stays, whose segment then begins where this one began.
      if (first != kNoNode) spareControl = first;
      continue;
    }
    lastKept = i;
    const std::int32_t spare = std::exchange(spareControl, kNoNode);
    const bool moves = std::exchange(needsMove, false) || anchor.GetKind() == kMove;
    if (first != kNoNode && (moves || spare != kNoNode)) deleted[first] = true;
    // A move has no control points, so those on either side of the anchor go.
    if (moves) {
      if (spare != kNoNode) deleted[spare] = true;
      if (anchor.HasControlAfter()) deleted[i + 1] = true;
      anchor.SetKind(kMove);
      continue;
    }
    const bool hasFirst = first != kNoNode || spare != kNoNode, hasSecond = anchor.HasControlAfter() && !deleted[i + 1];
    anchor.SetKind(hasFirst ? (hasSecond ? kCurve : kCurveY) : (hasSecond ? kCurveV : kLine));
  }
  // No anchor is left for it to lead to.
  if (spareControl != kNoNode) deleted[spareControl] = true;
}

// For a control point, or a move without a closing line, nothing is split. After a line or a curve
// is split the index names the new anchor; for a move it still names the move.
std::int32_t GOSubPathEditable::SplitSegment(std::int32_t index, double t) {
  const GOPathNode::Kind kind = nodes_[index].GetKind();
  std::int32_t start = kind == GOPathNode::kMove ? index : FindPreviousAnchor(index);
  while (kind == GOPathNode::kMove && start != kNoNode && !nodes_[start].IsClosing()) start = FindNextAnchor(start);
  if (start != kNoNode && (kind == GOPathNode::kMove || kind == GOPathNode::kLine)) {
    const bool closing = kind == GOPathNode::kMove;
    // On a closing line the new anchor goes behind the closing one and its second control point.
    const std::int32_t at = !closing ? index : start + (nodes_[start].HasControlAfter() ? 2 : 1);
    // The new anchor is now the last of the figure and closes it instead.
    if (closing) nodes_[start].SetClosing(false);
    nodes_.InsertAt(at, {GOPathNode::kLine, Between(PointAt(start), PointAt(index), t), closing});
    SetNodeFlagInRange(at, 1);
  } else if (start != kNoNode && kind != GOPathNode::kControl) {
    SplitCurve(index, GPoint(PointAt(start)), t);
  }
  CommitNodes();
  return index;
}

// Splits by repeated interpolation, which keeps the shape. For (0,0), (0,4), (8,4), (8,0) at 0.5,
// left is (0,2), right (8,2), before (2,3), after (6,3), and the new anchor (4,3).
void GOSubPathEditable::SplitCurve(std::int32_t index, const GPoint& start, double t) {
  const GOPathNode end = nodes_[index];
  // A control point that the kind leaves out coincides with the nearer end of the curve.
  const GPoint control1 = end.HasControlBefore() ? PointAt(index - 1) : start;
  const GPoint control2 = end.HasControlAfter() ? PointAt(index + 1) : end.GetPoint();
  const GPoint left = Between(start, control1, t), middle = Between(control1, control2, t),
               right = Between(control2, end.GetPoint(), t);
  const GPoint before = Between(left, middle, t), after = Between(middle, right, t);
  if (end.HasControlBefore()) nodes_[index - 1].SetPoint(left);
  if (end.HasControlAfter()) {
    nodes_[index + 1].SetPoint(right);
    // A "v" curve gains a first control point here and so becomes a full one; a "y" curve keeps
    // its kind.
    nodes_[index].SetKind(GOPathNode::kCurve);
  }
  // Three inserts at the same place end up in reverse: the new anchor, before, after, then the old
  // anchor.
  nodes_.InsertAt(index, {GOPathNode::kControl, after});
  nodes_.InsertAt(index, {GOPathNode::kControl, before});
  nodes_.InsertAt(index,
                  {end.HasControlBefore() ? GOPathNode::kCurve : GOPathNode::kCurveV, Between(before, after, t)});
  SetNodeFlagInRange(index, 3);
}

#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/elements/GOSubPath.h"

// A point of an editable sub-path, which can be selected and flagged by itself.
class GOPathNode final : public GOSelectable, public GOUserFlags {
 public:
  // The anchor of a curve stands between its control points: the first before it, the second after it.
  enum Kind : std::int32_t {
    kMove = 1,
    kLine = 2,
    kCurve = 4,    // "c"
    kCurveY = 8,   // with the first control point only
    kCurveV = 16,  // with the second only
    kControl = 32,
  };
  // The user flag of the nodes that were made last.
  static constexpr std::uint32_t kLastSegmentFlag = 2;

  GOPathNode(Kind kind, const GPoint& point, bool closing = false) : point_(point), kind_(kind), closing_(closing) {}

  Kind GetKind() const { return kind_; }
  void SetKind(Kind kind) { kind_ = kind; }
  const GPoint& GetPoint() const { return point_; }
  void SetPoint(const GPoint& point) { point_ = point; }
  // The sub-path closes after this anchor.
  bool IsClosing() const { return closing_; }
  void SetClosing(bool closing) { closing_ = closing; }
  bool IsAnchor() const { return kind_ != kControl; }
  bool HasControlBefore() const { return kind_ == kCurve || kind_ == kCurveY; }
  bool HasControlAfter() const { return kind_ == kCurve || kind_ == kCurveV; }

 private:
  GPoint point_;
  Kind kind_;
  bool closing_;
};

// A sub-path that also keeps its points as nodes, so that they can be edited one by one. Nodes and segments stay in
// step: every operation here ends with CommitNodes. Indices count control points too, and must lie in the list.
class GOSubPathEditable final : public GOSubPath {
 public:
  static constexpr GOObjectTypeSet kTypes = GOSubPath::kTypes | GOObjectTypeSet::Of(GOObjectKind::kSubPathEditable);
  using Indices = GTable<std::int32_t>;

  explicit GOSubPathEditable(const GOSubPath& source);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Close() override;
  void Open() override;
  void Reverse() override;
  void Transform(const GMatrix& matrix) override;

  std::int32_t GetTotalNodeCount() const { return nodes_.GetCount(); }
  // Call CommitNodes after changing one.
  GOPathNode& GetNodeAt(std::int32_t index) { return nodes_[index]; }
  const GOPathNode& GetNodeAt(std::int32_t index) const { return nodes_[index]; }
  // Makes the segments from the nodes. Four corners that are one become a rectangle; a curve that lacks a control point
  // is left out.
  void CommitNodes() { SetSegments(RebuildSegments()); }
  GTable<GPoint> GetAnchorPoints() const;
  Indices GetNodesInQuad(const GQuad& quad) const;

  // Pushes on every node whether it is listed.
  void PushNodeSelection(const Indices& selected);
  Indices GetSelectedNodes() const;
  Indices PopSelectedNodes();
  void SetNodeFlags(const Indices& indices, std::uint32_t flags);
  void ClearNodeFlags(const Indices& indices, std::uint32_t flags);

  void TransformNodes(const Indices& indices, const GMatrix& matrix);
  // The segments that end at these anchors. They answer whether any changed.
  bool ConvertToLines(const Indices& indices);
  bool ConvertToCurves(const Indices& indices);
  // The curves that leave these anchors get the direction in which the path arrives there.
  bool SmoothNodes(const Indices& indices);
  // The neighbours of an anchor are joined, and keep the control points that lie towards them.
  void DeleteNodes(const Indices& indices);
  // Puts an anchor at `t` on the segment that ends at this one; for a move, on the closing line. Answers the index.
  std::int32_t SplitSegment(std::int32_t index, double t);

 private:
  static constexpr std::int32_t kNoNode = -1;

  void SegmentsAdded(std::int32_t offset) override { RebuildNodes(offset); }
  void RebuildNodes(std::int32_t offset);
  GPathData RebuildSegments() const;
  bool IsRectangleAt(std::int32_t index) const;
  bool IsControl(std::int32_t index) const;
  std::int32_t FindPreviousAnchor(std::int32_t index) const;
  std::int32_t FindNextAnchor(std::int32_t index) const;
  void SetNodeFlagInRange(std::int32_t first, std::int32_t count);
  std::optional<GPoint> GetTangent(std::int32_t index) const;
  bool SmoothNode(std::int32_t index);
  void RepairAroundDeleted(GTable<bool>& deleted);
  void SplitCurve(std::int32_t index, const GPoint& start, double t);
  const GPoint& PointAt(std::int32_t index) const { return nodes_[index].GetPoint(); }

  GTable<GOPathNode> nodes_;
};

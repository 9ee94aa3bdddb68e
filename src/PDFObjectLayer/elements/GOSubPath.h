#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "PDFObjectLayer/content/GOContentObject.h"

class GOPathBase;

// One figure of a path or a clip path: a move and what is drawn from there, or a rectangle. The GOPathBase that lists
// it owns it, and gives it its matrix, its way of being painted and its marked content; only selection and flags are
// its own. Coordinates are those before the owner's matrix. Every change marks the owner's content as modified.
class GOSubPath : public GOContentObject {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContentObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kSubPath);

  GOSubPath() = default;
  explicit GOSubPath(GPathData segments) : segments_(std::move(segments)) {}
  // Without an owner.
  GOSubPath(const GOSubPath& source) : GOContentObject(source), segments_(source.segments_) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
  void MarkContentModified() override;
  const GSharedObject<GOMarkedContentState>& GetMarkedContentState() const override;
  void SetMarkedContentSequence(const GOMarkedContentSequence& sequence) override;
  void SetMarkedContentState(const GSharedObject<GOMarkedContentState>& state) override;

  // Null outside a path; it then counts as unpainted, under the identity.
  GOPathBase* GetOwner() const { return owner_; }
  void SetOwner(GOPathBase* owner);

  // Read them with a GPathIterator, or as edges with GOPathGeometry::SubPathToEdges.
  const GPathData& GetSegmentData() const { return segments_; }
  // Points on the path: four for a rectangle, none for control points.
  std::int32_t GetNodeCount() const { return segments_.CountPoints(); }
  GPoint GetStartPoint() const { return segments_.GetFirstPoint(); }
  GPoint GetCurrentPoint() const { return segments_.GetCurrentPoint(); }
  bool IsClosed() const { return segments_.IsClosed(); }

  // These three replace what it holds.
  void MoveTo(const GPoint& point);
  void SetRect(const GPoint& origin, const GPoint& size);
  void SetRectFromBox(const GRect& box);
  void LineTo(const GPoint& point);
  void CurveTo(const GPoint& control1, const GPoint& control2, const GPoint& end);
  void CurveToV(const GPoint& control2, const GPoint& end);
  void CurveToY(const GPoint& control1, const GPoint& end);
  virtual void Close();
  // A rectangle becomes three lines.
  virtual void Open();
  // The same shape, drawn from its last point.
  virtual void Reverse();
  // A rectangle becomes a closed polygon.
  virtual void Transform(const GMatrix& matrix);

  // Of its stroke when the owner is a stroked path, else of its segments. Kept until DropCachedBounds.
  GRect GetBoundingBox(GOBoundsMode mode) const;
  void DropCachedBounds() { bounds_ = {}; }
  // Whether it meets a quad in the coordinates of the content, painted alone as its owner is painted. Of unpainted
  // paths and of clip paths only the outline counts; with `clipArea` also what a clip path lets through.
  bool IntersectsQuad(const GQuad& quad) const { return IntersectsQuadEx(quad, false); }
  bool IntersectsQuadEx(const GQuad& quad, bool clipArea) const;
  // The same for a rectangle in the coordinates of the mode; the bounding box decides where it can.
  bool IntersectsRect(const GRect& rect, GOBoundsMode mode) const;

 protected:
  void SetSegments(GPathData segments);
  // The segments from this offset on are new; 0 when all are.
  virtual void SegmentsAdded(std::int32_t) {}

 private:
  template <class F>
  void Draw(bool replace, F draw);
  void SegmentsChanged();

  GOPathBase* owner_ = nullptr;
  GPathData segments_;
  mutable GRect bounds_;
};

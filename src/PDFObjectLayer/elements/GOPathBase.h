#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOLineState.h"

struct GOStrokeStyle;

// The segments of several sub-paths in one piece. Each but perhaps the first begins with a move or is a rectangle.
struct GOSubPathBlock {
  GPathData segments;
  std::int32_t count = 0;

  // Of any segments, under a matrix that turns rectangles into polygons. What follows a closed figure without a move
  // starts where that figure did; what comes before the first move is dropped.
  static GOSubPathBlock FromSegments(GPathData segments, const GMatrix& matrix);
};

// The shape of a path or a clip path: its sub-paths in drawing order, which it owns. A page may hold millions, so they
// lie in one block until somebody asks for one as an object. Counting, measuring, hit tests and ForEachSegments leave
// them there. Every change marks the content as modified.
class GOPathBase {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObjectTypeSet::Of(GOObjectKind::kPathBase);
  using SubPaths = std::vector<std::unique_ptr<GOSubPath>>;

  GOPathBase& operator=(const GOPathBase&) = delete;

  // The GOPath or GOClipPath that it is, and what that answers.
  virtual GOContentObject& GetContentObject() = 0;
  const GOContentObject& GetContentObject() const { return const_cast<GOPathBase*>(this)->GetContentObject(); }
  virtual const GOObjectTypeSet& GetTypeMask() const = 0;
  virtual void Accept(GOVisitor& visitor) = 0;
  virtual const GMatrix& GetMatrix() const = 0;
  virtual GOFillMode GetFillMode() const = 0;
  // How it is painted; null for a clip path.
  virtual const GOLineState* GetPaint() const = 0;
  bool IsSelected() const { return GetContentObject().IsSelected(); }

  std::int32_t GetSubPathCount() const;
  bool IsSplit() const;  // whether they are objects by now
  // 0 <= index < count.
  GOSubPath& GetSubPathAt(std::int32_t index) { return *Split()[index]; }
  const GOSubPath& GetSubPathAt(std::int32_t index) const { return *Split()[index]; }
  // -1 when it is not here.
  std::int32_t IndexOfSubPath(const GOSubPath& subPath) const;
  std::int32_t GetNodeCount() const;
  // Calls `use` with GPathData that, one after the other, are all its segments.
  template <class F>
  void ForEachSegments(F use) const {
    if (!IsSplit()) return static_cast<void>(use(block_.segments));
    for (const std::unique_ptr<GOSubPath>& subPath : Split()) use(subPath->GetSegmentData());
  }

  GOSubPath& AppendSubPath(std::unique_ptr<GOSubPath> subPath);
  // Appends when the index is outside the list.
  GOSubPath& ReplaceSubPathAt(std::int32_t index, std::unique_ptr<GOSubPath> subPath);
  // For a sub-path that goes elsewhere: it has no owner afterwards. Null, and no change, when there is no such one.
  [[nodiscard]] std::unique_ptr<GOSubPath> RemoveSubPath(GOSubPath& subPath);
  [[nodiscard]] std::unique_ptr<GOSubPath> RemoveSubPathAt(std::int32_t index);
  [[nodiscard]] SubPaths RemoveAllSubPaths();
  // Also while it is being visited: it then lives until the walk has ended, and the walk skips no other.
  void DeleteSubPath(GOSubPath& subPath);
  void DeleteSubPathAt(std::int32_t index);

  // Around the boxes of the sub-paths, see GOSubPath::GetBoundingBox; the empty box without any.
  GRect GetBounds(GOBoundsMode mode) const;
  void DropCachedBounds();

 protected:
  GOPathBase();
  explicit GOPathBase(GOSubPathBlock block);
  // Sub-paths keep their selection and flags.
  GOPathBase(const GOPathBase& source);
  ~GOPathBase();

  void SetParentOfSubPaths(GOContent* parent);
  // When the visitor wants sub-paths.
  void VisitSubPaths(GOVisitor& visitor);
  // `stroke` may be null.
  bool MeetsQuad(const GQuad& quad, GOFillMode fill, const GOStrokeStyle* stroke) const;

 private:
  friend class GOSubPath;
  struct Parts;

  Parts& GetParts() const;
  GTable<std::unique_ptr<GOSubPath>>& Split() const;
  void Adopt(GOSubPath& subPath);
  std::unique_ptr<GOSubPath> TakeOut(std::int32_t index);
  void Discard(std::unique_ptr<GOSubPath> subPath);
  void SubPathsChanged();
  GRect Measure(const GPathData& segments) const;

  mutable GOSubPathBlock block_;  // empty once it is split
  mutable std::unique_ptr<Parts> parts_;
};

/*
 * Keeps sub-paths in one of two forms: a block of segments with a count, or separate objects in
 * Parts. Split() turns the first into the second for good, even through const access, so methods
 * that can work with either ask IsSplit() first. Edits of the list go through Split() and end in
 * SubPathsChanged(), which drops the kept box. While VisitSubPaths() walks the list, deleted
 * sub-paths are parked in Parts until the outermost walk ends.
 */
#include "PDFObjectLayer/elements/GOPathBase.h"

#include <optional>

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"

namespace {

// Shorter blocks are measured again: keeping their boxes would take more memory than they do themselves.
constexpr std::int32_t kShortestBlockWithKeptBounds = 256;

bool BeginsSubPath(GPathOpcode opcode) { return opcode == GPathOpcode::kMoveTo || opcode == GPathOpcode::kRectangle; }

}  // namespace

GOSubPathBlock GOSubPathBlock::FromSegments(GPathData segments, const GMatrix& matrix) {
  segments.Transform(matrix);
  GOSubPathBlock block;
  std::optional<GPoint> start;
  bool open = false;
  for (GPathIterator segment(segments); segment.Next();) {
    const GPathOpcode opcode = segment.GetOpcode();
    if (opcode == GPathOpcode::kMoveTo) {
      start = segment.GetEndPoint();
      ++block.count;
    } else if (!open) {
      // Drops what precedes the first move, and a close that follows another close.
      if (!start || opcode == GPathOpcode::kClosePath) continue;
      // Move, line, line, close, line becomes two sub-paths: the last line gets a move back to the
      // first point, so that it can stand as a figure of its own.
      block.segments.MoveTo(*start);
      ++block.count;
    }
    block.segments.AppendSegment(segment);
    open = opcode != GPathOpcode::kClosePath;
  }
  block.segments.Compact();
  return block;
}

// What most paths never need.
struct GOPathBase::Parts {
  GRect bounds;  // in the content's space; empty until they are known
  bool split = false;
  GTable<std::unique_ptr<GOSubPath>> subPaths;
  GTableIterator<std::unique_ptr<GOSubPath>>* walk = nullptr;  // the innermost
  SubPaths deleted;                                            // during a walk
};

GOPathBase::GOPathBase() = default;

GOPathBase::GOPathBase(GOSubPathBlock block) : block_(std::move(block)) {}

GOPathBase::GOPathBase(const GOPathBase& source) : block_(source.block_) {
  if (!source.IsSplit()) return;
  GetParts().split = true;
  GOCloneStrategyShallow strategy;  // sub-paths have no resources
  for (const std::unique_ptr<GOSubPath>& subPath : source.Split()) {
    // Adopt() can't be used here: it calls GetContentObject(), which is still pure virtual while
    // the base is being constructed. The parent arrives later through SetParentOfSubPaths().
    parts_->subPaths.Append(GOClone(*subPath, strategy))->SetOwner(this);
  }
}

GOPathBase::~GOPathBase() = default;

GOPathBase::Parts& GOPathBase::GetParts() const {
  if (!parts_) parts_ = std::make_unique<Parts>();
  return *parts_;
}

bool GOPathBase::IsSplit() const { return parts_ && parts_->split; }

GTable<std::unique_ptr<GOSubPath>>& GOPathBase::Split() const {
  Parts& parts = GetParts();
  if (parts.split) return parts.subPaths;
  // Filled apart from Parts, so that an exception on the way leaves the block and the flag as they
  // were.
  GTable<std::unique_ptr<GOSubPath>> subPaths;
  subPaths.Reserve(block_.count);
  GPathData figure;
  const auto finishFigure = [&] {
    if (figure.IsEmpty()) return;
    const_cast<GOPathBase*>(this)->Adopt(*subPaths.Append(std::make_unique<GOSubPath>(figure)));
    figure.Clear();
  };
  for (GPathIterator segment(block_.segments); segment.Next();) {
    // Move, line, rectangle gives two figures, as a rectangle ends the one before it just as a
    // move does. For the first segment there is nothing to finish yet.
    if (BeginsSubPath(segment.GetOpcode())) finishFigure();
    figure.AppendSegment(segment);
  }
  finishFigure();
  parts.subPaths = std::move(subPaths);
  parts.split = true;
  // From here on the objects alone hold the shape, and the count comes from their list.
  block_ = {};
  return parts.subPaths;
}

void GOPathBase::Adopt(GOSubPath& subPath) {
  subPath.SetOwner(this);
  subPath.SetParent(GetContentObject().GetParent());
}

void GOPathBase::SetParentOfSubPaths(GOContent* parent) {
  if (!IsSplit()) return;
  for (const std::unique_ptr<GOSubPath>& subPath : parts_->subPaths) subPath->SetParent(parent);
}

// The list.

std::int32_t GOPathBase::GetSubPathCount() const { return IsSplit() ? parts_->subPaths.GetCount() : block_.count; }

std::int32_t GOPathBase::GetNodeCount() const {
  std::int32_t count = 0;
  ForEachSegments([&](const GPathData& segments) { count += segments.CountPoints(); });
  return count;
}

std::int32_t GOPathBase::IndexOfSubPath(const GOSubPath& subPath) const {
  // While the shape is a block, no sub-path object can belong to it, so there is no need to split
  // for the answer.
  if (!IsSplit()) return -1;
  // A visitor that asks about the sub-path it is visiting gets the index from the innermost walk,
  // without a search through a long list.
  if (const auto* walk = parts_->walk; walk && walk->IsPositioned() && walk->Get().get() == &subPath)
    return walk->GetIndex();
  for (std::int32_t index = 0; index < parts_->subPaths.GetCount(); ++index) {
    if (parts_->subPaths[index].get() == &subPath) return index;
  }
  return -1;
}

void GOPathBase::SubPathsChanged() {
  if (parts_) parts_->bounds = {};
  GetContentObject().MarkContentModified();
}

GOSubPath& GOPathBase::AppendSubPath(std::unique_ptr<GOSubPath> subPath) {
  GOSubPath& added = *Split().Append(std::move(subPath));
  Adopt(added);
  SubPathsChanged();
  return added;
}

GOSubPath& GOPathBase::ReplaceSubPathAt(std::int32_t index, std::unique_ptr<GOSubPath> subPath) {
  if (index < 0 || index >= GetSubPathCount()) return AppendSubPath(std::move(subPath));
  // Taken before the move below, which leaves the pointer null but the object where it is.
  GOSubPath& added = *subPath;
  Discard(std::exchange(Split()[index], std::move(subPath)));
  Adopt(added);
  SubPathsChanged();
  return added;
}

std::unique_ptr<GOSubPath> GOPathBase::TakeOut(std::int32_t index) {
  // The -1 of IndexOfSubPath() ends here too, before anything is split.
  if (index < 0 || index >= GetSubPathCount()) return nullptr;
  std::unique_ptr<GOSubPath> subPath = std::move(Split()[index]);
  parts_->subPaths.RemoveAt(index);
  SubPathsChanged();
  return subPath;
}

void GOPathBase::Discard(std::unique_ptr<GOSubPath> subPath) {
  // During a walk the sub-path may be the one whose visit led here, so it must outlive the call;
  // otherwise it dies at the end of this method. The null test comes first because parts_ may not
  // exist without a sub-path.
  if (subPath && parts_->walk) parts_->deleted.push_back(std::move(subPath));
}

std::unique_ptr<GOSubPath> GOPathBase::RemoveSubPath(GOSubPath& subPath) {
  return RemoveSubPathAt(IndexOfSubPath(subPath));
}

std::unique_ptr<GOSubPath> GOPathBase::RemoveSubPathAt(std::int32_t index) {
  std::unique_ptr<GOSubPath> subPath = TakeOut(index);
  if (subPath) {
    subPath->SetOwner(nullptr);
    subPath->SetParent(nullptr);
  }
  return subPath;
}

GOPathBase::SubPaths GOPathBase::RemoveAllSubPaths() {
  SubPaths all(static_cast<std::size_t>(GetSubPathCount()));
  // From the back, so that the indices still to come stay right; each sub-path lands at its old
  // place in the result.
  for (std::size_t index = all.size(); index-- > 0;) all[index] = RemoveSubPathAt(static_cast<std::int32_t>(index));
  return all;
}

void GOPathBase::DeleteSubPath(GOSubPath& subPath) { DeleteSubPathAt(IndexOfSubPath(subPath)); }

void GOPathBase::DeleteSubPathAt(std::int32_t index) { Discard(TakeOut(index)); }

void GOPathBase::VisitSubPaths(GOVisitor& visitor) {
  // Tested before Split(), so that a visitor without interest in sub-paths leaves the block in one
  // piece.
  if (!visitor.GetProcessingStrategy().AcceptsTypes(GOObjectTypeSet::Of(GOObjectKind::kSubPath))) return;
  using Iterator = GTableIterator<std::unique_ptr<GOSubPath>>;
  // Registers itself as the innermost walk and restores the outer one at its end, also when a
  // visitor throws. Nested walks free nothing, since an outer one may still be inside a parked
  // sub-path.
  struct Walk : Iterator {
    explicit Walk(Parts& walked) : Iterator(walked.subPaths), parts(walked), outer(std::exchange(walked.walk, this)) {}
    ~Walk() {
      parts.walk = outer;
      if (!outer) parts.deleted.clear();
    }
    Parts& parts;
    Iterator* outer;
  };
  Split();
  const auto walk = std::make_unique<Walk>(*parts_);  // the list keeps its address
  while (walk->Next()) walk->Get()->Accept(visitor);
}

// Geometry.

GRect GOPathBase::Measure(const GPathData& segments) const {
  const GOLineState* line = GetPaint();
  // Without a stroke the segments alone set the box; a stroke reaches beyond them by its width and
  // joins.
  if (!line || !line->IsStroked()) return GOSegmentBounds(segments, GetMatrix());
  const GOStrokeStyle style = GOStrokeStyle::Of(*line);
  const GPathData* const all[] = {&segments};
  return GOPaintedBounds({all, GetMatrix(), line->GetFillMode(), &style});
}

GRect GOPathBase::GetBounds(GOBoundsMode mode) const {
  const GMatrix& toSpace = GOContextStack::GetMatrixToSpace(mode);
  // Under a slant, the box around the sub-paths' boxes is tighter than the box of the whole.
  const auto unite = [&](GOBoundsMode space) {
    GRect bounds;
    for (const std::unique_ptr<GOSubPath>& subPath : Split()) bounds.AddRect(subPath->GetBoundingBox(space));
    return bounds;
  };
  if (!GOKeepsUpright(toSpace) && GetSubPathCount() > 1) return unite(mode);
  GRect bounds = parts_ ? parts_->bounds : GRect();
  // Empty stands for unknown, so a shape whose box really is empty is measured on each call.
  if (bounds.IsEmpty()) {
    bounds = IsSplit() ? unite(kGOContentSpace) : Measure(block_.segments);
    // Kept in the content's space whatever the mode, so one box serves all upright spaces. Where
    // Parts exists already, keeping it takes no further memory.
    if (parts_ || block_.segments.GetBuffer().GetLength() >= kShortestBlockWithKeptBounds) GetParts().bounds = bounds;
  }
  return mode == kGOContentSpace || bounds.IsEmpty() ? bounds : bounds.Transform(toSpace);
}

void GOPathBase::DropCachedBounds() {
  if (!parts_) return;
  parts_->bounds = {};
  // The sub-paths' own boxes depend on the matrix and the line too. SubPathsChanged() can leave
  // them alone, as a change to the list does not move the other sub-paths.
  for (const std::unique_ptr<GOSubPath>& subPath : parts_->subPaths) subPath->DropCachedBounds();
}

bool GOPathBase::MeetsQuad(const GQuad& quad, GOFillMode fill, const GOStrokeStyle* stroke) const {
  std::vector<const GPathData*> all;
  // All figures are tested together because the fill mode needs them all: under an even-odd rule
  // an inner figure cuts a hole. The pointers hold only while nothing splits or edits the shape.
  ForEachSegments([&](const GPathData& segments) { all.push_back(&segments); });
  return GOPathMeetsQuad({all, GetMatrix(), fill, stroke}, quad);
}

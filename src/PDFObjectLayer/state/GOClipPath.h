#pragma once

#include <memory>

#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOMatrixState.h"

class GOGraphicsState;

// A clip made by "W" or "W*": sub-paths, the matrix that was in force, and a fill rule.
class GOClipPath final : public GOClippingObject, public GOPathBase {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOClippingObject::kTypes | GOPathBase::kTypes | GOObjectTypeSet::Of(GOObjectKind::kClipPath);

  // These have the identity and no fill rule.
  explicit GOClipPath(GOSubPathBlock subPaths = {});
  // A copy of the shape of a path or a clip path, with its marked content.
  explicit GOClipPath(const GOPathBase& shape);
  static GSharedObject<GOClipPath> GOClipPathFromOutline(const GPathData& outline);
  GOClipPath(const GOClipPath& source, GOCloneStrategy& strategy);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  // As the current element: its sub-paths when the visitor wants them, then the clip path.
  void Accept(GOVisitor& visitor) override;
  void SetParent(GOContent* parent) override;
  using GOClippingObject::IsSelected;
  using GOPathBase::GetContentObject;
  GOContentObject& GetContentObject() override { return *this; }
  const GOLineState* GetPaint() const override { return nullptr; }

  GRect GetBounds(GOBoundsMode mode) const override { return GOPathBase::GetBounds(mode); }
  bool IsOneFigure() const override { return GetSubPathCount() == 1; }
  bool IntersectsRegion(const GQuad& region, bool interior) const override;

  // kGONoFill when none was set.
  GOFillMode GetFillRule() const { return fillRule_; }
  void SetFillRule(GOFillMode rule);
  // The rule by which it clips: nonzero unless it is even-odd.
  GOFillMode GetFillMode() const override { return fillRule_ == kGOEvenOdd ? kGOEvenOdd : kGONonzero; }

  const GMatrix& GetMatrix() const override { return matrix_->GetMatrix(); }
  void SetMatrix(const GMatrix& matrix);
  const GOStateRef<GOMatrixState>& GetMatrixState() const { return matrix_; }
  void SetMatrixRecord(const GOStateRef<GOMatrixState>& record);
  // The matrix, and the state's fill mode as the rule.
  void ImportGraphicsState(const GOGraphicsState& state);
  void ExportGraphicsState(GOGraphicsState& state) const;

 private:
  bool IntersectsArea(const GQuad& region) const override { return MeetsQuad(region, GetFillMode(), nullptr); }

  GOStateRef<GOMatrixState> matrix_;
  GOFillMode fillRule_ = kGONoFill;
};

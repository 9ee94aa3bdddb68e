#pragma once

#include <memory>

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/state/GOColorState.h"
#include "PDFObjectLayer/state/GOLineState.h"

// A path that is filled, stroked, both or neither. Its shape comes from GOPathBase, its colours from GOColorAccess, its
// line parameters from GOLineAccess; those are in the units before its matrix. The records behind them are shared with
// other elements: a setter changes this path alone and marks its content as modified.
class GOPath final : public GOElement, public GOPathBase, public GOColorAccess<GOPath>, public GOLineAccess<GOPath> {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOElement::kTypes | GOPathBase::kTypes | GOObjectTypeSet::Of(GOObjectKind::kPath);

  // Without sub-paths, in the default state, which neither fills nor strokes.
  GOPath();
  explicit GOPath(const GOGraphicsState& state, GOSubPathBlock subPaths = {});
  // A copy of the shape of a path or a clip path, with its marked content, painted in the state.
  GOPath(const GOPathBase& shape, const GOGraphicsState& state);
  GOPath(const GOPath& source, GOCloneStrategy& strategy);
  // The segments go through the matrix first; the path's own is that of the state.
  static std::unique_ptr<GOPath> GOPathFromSegments(const GOGraphicsState& state, const GPathData& segments,
                                                    const GMatrix& matrix = GMatrix());
  ~GOPath() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  // As far as the visitor wants them: its clip, soft mask, colour spaces and sub-paths; then the path.
  void Accept(GOVisitor& visitor) override;
  // That of the fill first; a selected path takes their replacements.
  void VisitColorSpaces(GOVisitor& visitor);
  void SetParent(GOContent* parent) override;
  using GOElement::IsSelected;
  using GOPathBase::GetContentObject;
  GOContentObject& GetContentObject() override { return *this; }

  GRect GetBoundingBox(GOBoundsMode mode) const override { return GetBounds(mode); }
  // A path that paints nothing counts as a line one unit wide.
  bool Intersects(const GQuad& quad) const override;
  const GMatrix& GetMatrix() const override { return GOElement::GetMatrix(); }
  void SetMatrix(const GMatrix& matrix) override;
  void ImportGraphicsState(const GOGraphicsState& state) override;
  void ExportGraphicsState(GOGraphicsState& state) const override;

  bool IsStroked() const { return line_->IsStroked(); }
  void SetStroked(bool stroked) { ChangeLineState().SetStroked(stroked); }
  bool IsFilled() const { return line_->IsFilled(); }
  GOFillMode GetFillMode() const override { return line_->GetFillMode(); }
  void SetFillMode(GOFillMode mode) { ChangeLineState().SetFillMode(mode); }
  // In the units of its content, measured along the diagonal. Setting does nothing where the matrix collapses that.
  double GetTransformedLineWidth() const;
  void SetTransformedLineWidth(double width);
  // Leaves bounding boxes that are kept as they are.
  void SetDash(const GTable<double>& lengths, double phase);

  // The records as a whole.
  const GOLineState* GetPaint() const override { return &*line_; }
  const GOStateRef<GOLineState>& GetLineState() const { return line_; }
  GOLineState& ChangeLineState();
  const GOStateRef<GOColorState>& GetColorState() const { return color_; }
  GOColorState& ChangeColorState();

 private:
  GOStateRef<GOLineState> line_;
  GOStateRef<GOColorState> color_;
};

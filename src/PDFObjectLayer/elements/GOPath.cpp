/*
 * Joins the shape kept by GOPathBase with a line record and a colour record from a graphics state,
 * and hands both back on export. The records are changed through Write(); a new matrix, line
 * record or imported state also drops the boxes that GOPathBase keeps, since those depend on them.
 */
#include "PDFObjectLayer/elements/GOPath.h"

#include <cmath>
#include <numbers>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/elements/GOStrokeOutline.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// How much the matrix stretches the vector (1, 1): scales of 2 and 4 give hypot(2, 4) / 1.414,
// about 3.16. It is 0 when the matrix maps that vector to nothing.
double DiagonalScaleOf(const GMatrix& m) { return std::hypot(m.a + m.c, m.b + m.d) / std::numbers::sqrt2; }

}  // namespace

GOPath::GOPath() : GOPath(GOGraphicsState::GetDefaultInstance()) {}

GOPath::GOPath(const GOGraphicsState& state, GOSubPathBlock subPaths)
    : GOElement(state), GOPathBase(std::move(subPaths)), line_(state.GetLineState()), color_(state.GetColorState()) {}

GOPath::GOPath(const GOPathBase& shape, const GOGraphicsState& state)
    : GOElement(state), GOPathBase(shape), line_(state.GetLineState()), color_(state.GetColorState()) {
  // The base classes take only the shape and the state, so the marked content has to be carried
  // over separately.
  SetMarkedContentState(shape.GetContentObject().GetMarkedContentState());
  SetMarkIndex(shape.GetContentObject().GetMarkIndex());
}

GOPath::GOPath(const GOPath& source, GOCloneStrategy& strategy)
    : GOElement(source, strategy), GOPathBase(source), line_(source.line_), color_(source.color_.Clone(strategy)) {}

std::unique_ptr<GOPath> GOPath::GOPathFromSegments(const GOGraphicsState& state, const GPathData& segments,
                                                   const GMatrix& matrix) {
  return std::make_unique<GOPath>(state, GOSubPathBlock::FromSegments(segments, matrix));
}

GOPath::~GOPath() = default;

std::unique_ptr<GOContentObject> GOPath::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOPath>(*this, strategy);
}

void GOPath::SetParent(GOContent* parent) {
  GOElement::SetParent(parent);
  // Sub-paths that are objects have a parent of their own, which must follow; those still in the
  // block get it when they are split off.
  SetParentOfSubPaths(parent);
}

// Visiting.

void GOPath::Accept(GOVisitor& visitor) {
  if (GOWantsClips(visitor)) ProcessClipping(visitor);
  ProcessSoftMask(visitor);
  if (GOWantsColorSpaces(visitor)) VisitColorSpaces(visitor);
  VisitSubPaths(visitor);
  // The path comes last, so VisitPath already sees the colour spaces that were put in above.
  visitor.Guard([&] { visitor.VisitPath(*this); });
}

void GOPath::VisitColorSpaces(GOVisitor& visitor) {
  const GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  if (IsFilled() && strategy.GetOptionB() && !GOIsBorrowedColor(GetFillColor(), true)) {
    visitor.Guard([&] {
      GORebind(visitor, *this, GetFillColor().GetColorSpace().Get(),
               [&](const GOColorSpaceRef& space) { SetFillColorSpace(space); });
    });
  }
  if (IsStroked() && strategy.GetOptionC() && !GOIsBorrowedColor(GetStrokeColor(), false)) {
    visitor.Guard([&] {
      GORebind(visitor, *this, GetStrokeColor().GetColorSpace().Get(),
               [&](const GOColorSpaceRef& space) { SetStrokeColorSpace(space); });
    });
  }
}

// Geometry.

bool GOPath::Intersects(const GQuad& quad) const {
  if (IsFilled() && !IsStroked()) return MeetsQuad(quad, GetFillMode(), nullptr);
  GOStrokeStyle style = GOStrokeStyle::Of(*line_);
  // The style is a local copy, so this width never reaches the line record.
  if (!IsStroked()) style.width = 1;
  return MeetsQuad(quad, GetFillMode(), &style);
}

double GOPath::GetTransformedLineWidth() const { return GetLineWidth() * DiagonalScaleOf(GetMatrix()); }

void GOPath::SetTransformedLineWidth(double width) {
  // A width of 6 under a scale of 2 is stored as 3. A scale of 0 gives infinity, or NaN for a
  // width of 0, and both are turned down.
  if (const double own = width / DiagonalScaleOf(GetMatrix()); std::isfinite(own)) SetLineWidth(own);
}

// State.

void GOPath::SetMatrix(const GMatrix& matrix) {
  // Kept boxes are measured with the matrix applied, so they go stale with it.
  DropCachedBounds();
  GOElement::SetMatrix(matrix);
}

void GOPath::ImportGraphicsState(const GOGraphicsState& state) {
  line_ = state.GetLineState();
  color_ = state.GetColorState();
  DropCachedBounds();
  GOElement::ImportGraphicsState(state);
}

void GOPath::ExportGraphicsState(GOGraphicsState& state) const {
  GOElement::ExportGraphicsState(state);
  state.SetLineState(line_);
  state.SetColorState(color_);
}

void GOPath::SetDash(const GTable<double>& lengths, double phase) {
  line_.Write().SetDash(lengths, phase);
  MarkContentModified();
}

GOLineState& GOPath::ChangeLineState() {
  // The boxes go before the caller writes. Write through the reference at once: bounds asked for
  // in between could be kept with the old line width.
  DropCachedBounds();
  MarkContentModified();
  return line_.Write();
}

GOColorState& GOPath::ChangeColorState() {
  // Colours do not alter how far the paint reaches, so kept boxes stay.
  MarkContentModified();
  return color_.Write();
}

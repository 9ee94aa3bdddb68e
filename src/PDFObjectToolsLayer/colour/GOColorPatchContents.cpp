/*
 * Keeps a form of one or two squares up to date for showing a colour. The squares are drawn once
 * in unit coordinates, and SetBounds stretches them by their matrices. SetColor copies the colour
 * into the default document and brings a gradient into unit coordinates, which FitPattern then
 * scales to the patch. Both end in Regenerate, which writes the content and tells the observers,
 * but do nothing when the new value equals the old one.
 */
#include "PDFObjectToolsLayer/colour/GOColorPatchContents.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

GPoint PatchSize(const GOPixelBounds& bounds) {
  // A single open side makes the patch as large as possible in both directions.
  if (bounds.x0 == GOPixelBounds::kOpenLow || bounds.y0 == GOPixelBounds::kOpenLow ||
      bounds.x1 == GOPixelBounds::kOpenHigh || bounds.y1 == GOPixelBounds::kOpenHigh) {
    return {GOPixelBounds::kOpenHigh, GOPixelBounds::kOpenHigh};
  }
  // Widening to double before the subtraction avoids integer overflow with far-apart bounds. Empty
  // or reversed bounds give 1, so the matrices never collapse to zero size.
  return {std::max(static_cast<double>(bounds.x1) - bounds.x0, 1.0),
          std::max(static_cast<double>(bounds.y1) - bounds.y0, 1.0)};
}

// The copy is deep and belongs to the default document, so SetColor can change its shading without
// touching the caller's colour.
GOColor CopyForPatch(const GOColor& color) {
  GOCloneStrategyDeepRes strategy(GAGetDefaultDoc());
  return {color, strategy};
}

// Both circles, as the pattern's matrix shows them, come to lie in the unit square.
void FitCircles(GOShadingImpType3& shading, const GMatrix& matrix) {
  GPoint centres[2];
  double radii[2];
  shading.GetCoords(centres[0], radii[0], centres[1], radii[1]);
  for (GPoint& centre : centres) centre.Transform(matrix);
  // A radius grows by the length that the matrix gives to the horizontal unit vector: with a = 3
  // and b = 4, five times.
  for (double& radius : radii) radius *= std::hypot(matrix.a, matrix.b);
  const double left = std::min(centres[0].x - radii[0], centres[1].x - radii[1]);
  const double bottom = std::min(centres[0].y - radii[0], centres[1].y - radii[1]);
  // The larger side of the box around both circles sets one scale for both directions, so circles
  // stay round. With both centres at (10, 10) and radii 0 and 5, left and bottom are 5 and the
  // extent is 10; the centres move to (0.5, 0.5) and the larger radius becomes 0.5.
  const double extent = std::max(std::max(centres[0].x + radii[0], centres[1].x + radii[1]) - left,
                                 std::max(centres[0].y + radii[0], centres[1].y + radii[1]) - bottom);
  if (!std::isfinite(extent)) return shading.SetCoords({}, 0, {}, 0);
  // Two circles that are one single point have no extent, and 1 avoids the division by zero.
  const double scale = extent > 0 ? 1 / extent : 1;
  for (GPoint& centre : centres) centre = {(centre.x - left) * scale, (centre.y - bottom) * scale};
  shading.SetCoords(centres[0], radii[0] * scale, centres[1], radii[1] * scale);
}

}  // namespace

GOAcrobatRenderingContents::GOAcrobatRenderingContents() : form_(GOForm::GOFormNew(GAGetDefaultDoc(), {0, 0, 1, 1})) {}

GOAcrobatRenderingContents::~GOAcrobatRenderingContents() {
  try {
    // The form still exists while the observers are told, but the derived part is already gone, so
    // they must not call SetBounds from here.
    Notify(kContentsGo);
  } catch (const GException&) {  // an observer's failure can't keep it alive
  }
}

void GOAcrobatRenderingContents::Regenerate() {
  const GOContextGuard guard = GOContextGuard::GOContextGuardDocument(*GOGetDefaultDocument());
  form_->MarkContentModified();
  form_->UpdateContent(false);
  // Comes last, so that observers find the content already rewritten.
  Notify(kContentsChanged);
}

// The large square is appended first, so the inner one is painted over it. Without an inner colour
// nothing is generated until the bounds or the colour change.
GOColorPatchContents::GOColorPatchContents(const GOColor* innerColor) : patch_(AddSquare(0, 1)) {
  if (!innerColor) return;
  inner_ = AddSquare(0.25, 0.75);
  inner_->SetFillColor(CopyForPatch(*innerColor));
  Regenerate();
}

GOPath* GOColorPatchContents::AddSquare(double from, double to) {
  auto path = std::make_unique<GOPath>();
  path->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({from, from, to, to});
  path->SetFillMode(kGOEvenOdd);
  // The form's content takes the path over; the returned pointer is only borrowed and lasts as
  // long as the path stays there.
  return static_cast<GOPath*>(&GetForm().GetContent()->AppendObject(std::move(path)));
}

void GOColorPatchContents::SetBounds(const GOPixelBounds& bounds) {
  // The bounds start as the unit square, like the form's own box, so setting just these at first
  // generates nothing.
  if (bounds == bounds_) return;
  bounds_ = bounds;
  const GPoint size = PatchSize(bounds);
  for (GOPath* path : {patch_, inner_}) {
    if (path) path->SetMatrix({size.x, 0, 0, size.y, 0, 0});
  }
  GetForm().SetBBox({0, 0, size.x, size.y});
  FitPattern();
  Regenerate();
}

void GOColorPatchContents::SetColor(const GOColor& color) {
  if (color.Equals(patch_->GetFillColor())) return;
  const GOColor copy = CopyForPatch(color);
  if (const auto* pattern = copy.HasColorSpace() ? copy.GetColorSpace()->As<GOShadingColorSpace>() : nullptr) {
    GOShadingImp* const shading = pattern->GetShading()->GetImplementation();
    // An axial gradient is laid from left to right, whatever direction it had.
    if (auto* axial = dynamic_cast<GOShadingImpType2*>(shading)) axial->SetCoords({0, 0}, {1, 0});
    // This needs the pattern's original matrix, so it must run before FitPattern replaces it.
    if (auto* radial = dynamic_cast<GOShadingImpType3*>(shading)) FitCircles(*radial, pattern->GetMatrix());
  }
  patch_->SetFillColor(copy);
  FitPattern();
  Regenerate();
}

void GOColorPatchContents::FitPattern() {
  const GOColorSpaceRef& space = patch_->GetFillColor().GetColorSpace();
  auto* const pattern = space ? space->As<GOShadingColorSpace>() : nullptr;
  if (!pattern) return;
  const GPoint size = PatchSize(bounds_);
  const double side = std::min(size.x, size.y);
  // An axial gradient is stretched to the full size. Others keep their proportions and are
  // centred: a patch of 200 by 100 gives a side of 100, moved right by 50.
  pattern->SetMatrix(pattern->GetShadingType() == GOShadingType::kAxial
                         ? GMatrix{size.x, 0, 0, size.y, 0, 0}
                         : GMatrix{side, 0, 0, side, (size.x - side) / 2, (size.y - side) / 2});
}

// Paths, and the fill and stroke of any shape.

#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "renderer/painting/GprObjectBlender.h"

// The minimum counts in pixels of the layer, so it is set only for painting. MeasurePath works in
// the content's space and does without it.
GprLineSettings GprObjectBlender::GetLineSettings(const GOLineState& line) const {
  GprLineSettings settings = GprLineSettings::Of(line);
  settings.thinnest = inherited_.thinnestLine;
  return settings;
}

GRect GprObjectBlender::MeasurePath(const GOPath& path) {
  GRect box = kNowhere;
  if (!path.IsFilled() && !path.IsStroked()) return box;
  // A curve never leaves the hull of its control points, so their box is enough, though it may be
  // too large.
  path.ForEachSegments([&](const GPathData& segments) { GprAddControlPoints(segments, box); });
  // Without any point the box is still infinite and inverted, and arithmetic on it could give NaN.
  if (box == kNowhere) return box;
  // The reach is added before the matrix, which scales the line as well: a side from 0 to 10 with
  // a reach of 1 becomes -2 to 22 under a scale of 2.
  return Widened(box, path.IsStroked() ? GprLineSettings::Of(*path.GetLineState()).GetReach() : 0)
      .Transform(path.GetMatrix());
}

void GprObjectBlender::VisitPath(GOPath& path) {
  const Opening opening = Open(path);
  if (opening.bounds.IsEmpty()) return;
  const GMatrix matrix = path.GetMatrix().Then(toDevice_);
  GprOutline& outline = rendering_.outline;
  const double scale = GprLargestScale(matrix);
  // The edge of a wide line shows the corners of its middle much enlarged.
  constexpr double kWideLine = 8;
  outline.Reset(path.IsStroked() && scale * path.GetLineWidth() > kWideLine ? scale * kWideLine : scale);
  // The outline is shared by the whole rendering. Both coverages are finished before the colours
  // are painted, since a pattern's cell may hold paths that reset it.
  path.ForEachSegments([&](const GPathData& segments) { outline.AppendPath(segments); });
  rendering_.budget.Spend(std::ssize(outline.GetPoints()));
  const Region fill(rendering_), stroke(rendering_);
  if (path.IsFilled()) {
    const GprFillRule rule = path.GetFillMode() == kGOEvenOdd ? GprFillRule::kEvenOdd : GprFillRule::kNonZero;
    GprFillOutline(outline, matrix, rule, opening.bounds, rendering_.rasterizer, *fill);
    Clip(*fill, *opening.clip);
  }
  if (path.IsStroked()) {
    rendering_.stroker.Stroke(outline, GetLineSettings(*path.GetLineState()), matrix, opening.bounds, *stroke);
    Clip(*stroke, *opening.clip);
  }
  // Both paints are made for the joint area, so a soft mask that was rendered for the fill also
  // serves the stroke.
  const GIntRect area = fill->GetBounds().Unite(stroke->GetBounds());
  const auto paintOf = [&](const GprScanlines& coverage, const GOColor& color, bool isFill) {
    // The default paint has neither colour nor channels, which PaintFillAndStroke takes as nothing
    // to paint.
    return coverage.IsEmpty() ? GprPaint() : MakePaint(path, color, GOColorUse::kPath, isFill, area);
  };
  GprPaint fillPaint = paintOf(*fill, path.GetFillColor(), true);
  fillPaint.mode.isArea = true;
  PaintFillAndStroke(*fill, fillPaint, *stroke, paintOf(*stroke, path.GetStrokeColor(), false));
}

// The two are one object (ISO 32000, 11.7.4.4): a translucent stroke does not show the fill.
void GprObjectBlender::PaintFillAndStroke(const GprScanlines& fill, const GprPaint& fillPaint,
                                          const GprScanlines& stroke, const GprPaint& strokePaint) {
  const GprPaintMode &ofFill = fillPaint.mode, &ofStroke = strokePaint.mode;
  // What stands in cells may blend or overprint, and then doesn't meet the fill either.
  const bool strokeIsTiled = strokePaint.IsPattern() && !strokePaint.color->GetColorSpace()->As<GOShadingColorSpace>();
  const bool strokeIsPlain =
      !strokeIsTiled && ofStroke.transparency.IsOpaque() && ofStroke.blendMode == GprBlendMode::kNormal;
  const bool strokeIsNone = strokePaint.channels.empty() && !strokePaint.IsPattern();
  // With one part missing, or a stroke that hides what is under it, painting one after the other
  // already gives the right result.
  if (fill.IsEmpty() || stroke.IsEmpty() || strokeIsPlain || strokeIsNone) {
    PaintColor(fill, fillPaint, targetLayer_);
    PaintColor(stroke, strokePaint, targetLayer_);
  } else if (!strokeIsTiled && fillPaint.overprints && strokePaint.overprints &&
             ofFill.transparency.shape == ofStroke.transparency.shape &&
             ofFill.transparency.opacity == ofStroke.transparency.opacity) {
    // Overprinting needs the fill's inks under the stroke, so both are painted opaque in a group
    // that gets the transparency once. At an opacity of 0.5 the overlap then has 0.5, not 0.75.
    GprLayer group(fill.GetBounds().Unite(stroke.GetBounds()), MakeGroupInfo(targetLayer_, false), rendering_.planes);
    const auto paintOpaque = [&](const GprScanlines& coverage, GprPaint paint) {
      paint.mode.transparency = GprTransparency();
      paint.mode.blendMode = GprBlendMode::kNormal;
      PaintColor(coverage, paint, group);
    };
    paintOpaque(fill, fillPaint);
    paintOpaque(stroke, strokePaint);
    GprCompositeLayerRegion(nullptr, group, nullptr, {ofFill.transparency, ofFill.blendMode}, targetLayer_,
                            rendering_.budget);
  } else if (strokePaint.IsPattern()) {  // which may leave holes
    // In a knockout group the stroke replaces the fill only where the pattern paints, and the fill
    // stays in its holes. The parts keep their own modes, so the group is composited with the
    // default one.
    GprLayer group(fill.GetBounds().Unite(stroke.GetBounds()), MakeGroupInfo(targetLayer_, true), rendering_.planes);
    PaintColor(fill, fillPaint, group);
    PaintColor(stroke, strokePaint, group);
    GprCompositeLayerRegion(nullptr, group, nullptr, {}, targetLayer_, rendering_.budget);
  } else {
    // A flat stroke leaves no holes, so taking its coverage from the fill's does without a layer.
    const Region rest(rendering_);
    GprSubtractScanlines(fill, stroke, *rest);
    PaintColor(*rest, fillPaint, targetLayer_);
    PaintColor(stroke, strokePaint, targetLayer_);
  }
}

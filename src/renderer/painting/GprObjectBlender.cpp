/*
 * Paints the objects of a content into a layer, within one rectangle of the device. PaintContent
 * passes over objects by their boxes and sends the others back to this visitor through Accept. To
 * paint an element, Open gives its clip and the pixels left to it, MakePaint or MakeLayerPaint
 * joins its state with what the surrounding contents hand down, and PaintColor or PaintLayer
 * composites the result. GetInheritedBy prepares what a nested content receives in its turn.
 * Caches, scratch regions and the budget are shared through rendering_.
 */
#include "renderer/painting/GprObjectBlender.h"

#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "renderer/GprException.h"

namespace {

// Boxes that merely touch count as meeting, which matters for lines without height or width. The
// test is a negated one, so a NaN coordinate also counts as meeting and the object is not lost.
bool BoxesMeet(const GRect& a, const GRect& b) { return !(a.x0 > b.x1 || a.x1 < b.x0 || a.y0 > b.y1 || a.y1 < b.y0); }

}  // namespace

bool GprIsRegular(const GMatrix& m) {
  constexpr double kSingular = 1e-30;
  const double determinant = std::abs(m.GetDeterminant());
  // The determinant can hide a collapsed axis: with a = 1e-40 and d = 1e20 it is 1e-20 and passes,
  // though the x axis has no extent.
  const bool hasFlatAxis = m.b == 0 && m.c == 0 && std::min(std::abs(m.a), std::abs(m.d)) < kSingular;
  // A NaN determinant fails the first comparison; adding e and f catches a shift that is not
  // finite.
  return determinant >= kSingular && std::isfinite(determinant + m.e + m.f) && !hasFlatAxis;
}

// The clip is read for deviceRect_ before it is moved into clipManager_. Members are initialized
// in the order of their declaration, so deviceRect_ must stay declared ahead of clipManager_.
GprObjectBlender::GprObjectBlender(GprRendering& rendering, GprLayer& target, GprScanlinesRef clip,
                                   const GIntRect& area, const GMatrix& toDevice, const Inherited& inherited)
    : rendering_(rendering),
      targetLayer_(target),
      deviceRect_(area.Intersect(target.GetBounds()).Intersect(clip->GetBounds())),
      toDevice_(toDevice),
      inherited_(inherited),
      clipManager_(rendering, std::move(clip), toDevice) {}

GprObjectBlender::Inherited GprObjectBlender::GetInheritedBy(Nested kind, const GOGraphicsState& state,
                                                             const Inherited::SoftMask& softMask,
                                                             const Inherited::Paints& paints) const {
  Inherited result;
  result.thinnestLine = inherited_.thinnestLine;
  result.paints = paints;
  // Only forms stand in the picture as such, so only their objects are selected one by one.
  const bool isForm = kind == Nested::kPlainForm || kind == Nested::kGroup;
  result.paintUnselected = inherited_.paintUnselected || !isForm;
  // The objects of a plain form meet the mask one by one; other kinds of content start without it.
  if (kind == Nested::kPlainForm) result.softMask = softMask;
  if (kind == Nested::kColoredGlyph) result.transparency = state.GetTransparencyState();
  if (isForm) result.transparency = inherited_.transparency;
  result.isShape = kind == Nested::kGlyph || (isForm && inherited_.isShape);
  if (isForm) {  // inside a glyph it may have been given a colour
    const auto keepOrDrop = [](const GprPatternPaint*& paint, const GOColor& color) {
      // A paint meant for inherited colours ends where the form has been given a colour of its
      // own.
      if (paint && paint->onlyInherited && color.GetOrigin() != GOColor::kInherited) paint = nullptr;
    };
    keepOrDrop(result.paints.ofFills, state.GetFillColor());
    keepOrDrop(result.paints.ofStrokes, state.GetStrokeColor());
  }
  if (isForm || kind == Nested::kSoftMask) {
    const auto note = [this](const GOColor& color, const Inherited::Pattern& outer, Inherited::Pattern& pattern) {
      const GOColorSpaceResource* const space = color.GetColorSpace().Get();
      // A pattern is anchored in the content where it was set. If a form merely inherits the
      // pattern, its space equals the outer one and the outer matrix stays; a new pattern takes
      // the matrix of this content.
      pattern = !space || space->IsNonPattern() || space == outer.space ? outer : Inherited::Pattern{space, toDevice_};
    };
    note(state.GetFillColor(), inherited_.fillPattern, result.fillPattern);
    note(state.GetStrokeColor(), inherited_.strokePattern, result.strokePattern);
  }
  return result;
}

// Most objects lie in other bands, and cost no more than a look at their boxes.
void GprObjectBlender::PaintContent(GOContent& content) {
  const std::int32_t count = content.GetObjectCount();
  // Even a content that is not painted costs its object count, so the budget also limits long runs
  // of nested contents outside the area.
  rendering_.budget.Spend(GprBudget::kObject + count);
  // Must come before the window is computed, which needs the inverse of the matrix.
  if (deviceRect_.IsEmpty() || !GprIsRegular(toDevice_)) return;
  if (!content.IsComplete()) throw GprSimpleException(GprCode::kDamagedContent);
  // The area is brought into content space once, which spares transforming the box of each object.
  // The margin leaves room for lines that are drawn wider than their geometry.
  const GRect window = Widened(deviceRect_.ToRect(), 2 * inherited_.thinnestLine).Transform(toDevice_.GetInverse());
  std::vector<GRect>& boxes = rendering_.objectBounds[content.GetCreationNumber()];
  // kEverywhere marks a box as not measured yet. The boxes belong to the rendering, so the next
  // band finds them ready.
  boxes.resize(count, kEverywhere);
  for (std::int32_t i = 0; i < count; ++i) {
    if (!BoxesMeet(boxes[i], window)) continue;
    GOContentObject& object = content.GetObjectAt(i);
    rendering_.budget.Spend(GprBudget::kObject);
    if (!object.IsKind(GOObjectKind::kElement)) continue;
    const bool isSought = object.IsSelected() || (rendering_.entersAllForms && object.IsKind(GOObjectKind::kForm));
    // Tested before measuring, so that objects nobody asked for cost little.
    if (!inherited_.paintUnselected && !isSought) continue;
    if (boxes[i] == kEverywhere) {
      const bool isHidden = inherited_.paintUnselected && rendering_.IsHiddenByLayers(object);
      boxes[i] = isHidden ? kNowhere : Measure(static_cast<GOElement&>(object));
    }
    // Asked again because an unmeasured box passes the first test whatever the object's place.
    if (BoxesMeet(boxes[i], window)) object.Accept(*this);
  }
}

GRect GprObjectBlender::Measure(GOElement& element) {
  if (element.IsKind(GOObjectKind::kPath)) return MeasurePath(static_cast<GOPath&>(element));
  if (element.IsKind(GOObjectKind::kText)) return MeasureText(static_cast<GOText&>(element));
  // Has no outline of its own to measure; what it covers is decided by the clip.
  if (element.IsKind(GOObjectKind::kShading)) return kEverywhere;
  return element.GetBoundingBox(kGOContentSpace);
}

GprObjectBlender::Opening GprObjectBlender::Open(const GOElement& element) {
  const GprScanlinesRef& clip = clipManager_.GetClipForObject(element.GetClipping());
  // The rectangle may be empty, and then nothing of the element can be seen in this area.
  return {clip, clip->GetBounds().Intersect(deviceRect_)};
}

void GprObjectBlender::Clip(GprScanlines& coverage, const GprScanlines& clip) {
  // A clip that lets the whole coverage through leaves it as it is and spares the intersection.
  if (coverage.IsEmpty() || clip.GetSolidRect().Contains(coverage.GetBounds())) return;
  const Region clipped(rendering_);
  GprIntersectScanlines(coverage, clip, *clipped);
  std::swap(coverage, *clipped);
}

GOStateRef<GOTransparencyState> GprObjectBlender::GetTransparency(const GOElement& element) const {
  // The element now being painted as a group has its transparency replaced by the one recorded for
  // it.
  if (&element == grouped_.element) return grouped_.transparency;
  const GOStateRef<GOTransparencyState>&own = element.GetTransparencyState(), &outer = inherited_.transparency;
  if (outer == GOGraphicsState::GetDefaultInstance().GetTransparencyState()) return own;
  using State = GOTransparencyState;
  // Parameters the element did not give come from the surrounding content; they replace its values
  // and are not multiplied. If the form sets a fill alpha of 0.5 and the element just a blend
  // mode, the element gets 0.5 and keeps its blend mode.
  const std::uint8_t given = own->GetGivenParameters();
  GOStateRef<State> result = own;
  State& record = result.Write();
  if (!(given & State::kFillAlpha)) record.SetFillAlpha(outer->GetFillAlpha());
  if (!(given & State::kStrokeAlpha)) record.SetStrokeAlpha(outer->GetStrokeAlpha());
  if (!(given & State::kAlphaIsShape)) record.SetAlphaIsShape(outer->GetAlphaIsShape());
  if (!(given & State::kBlendMode)) record.SetBlendModes(outer->GetBlendModes());
  if (!(given & State::kFillOverprint)) record.SetFillOverprint(outer->GetFillOverprint());
  if (!(given & State::kStrokeOverprint)) record.SetStrokeOverprint(outer->GetStrokeOverprint());
  if (!(given & State::kOverprintMode)) record.SetOverprintMode(outer->GetOverprintMode());
  return result;
}

GprObjectBlender::Inherited::SoftMask GprObjectBlender::GetSoftMask(const GOElement& element) const {
  // For the grouped element the mask is left out here, so that it is not applied a second time to
  // what is inside.
  if (element.IsSoftMaskNone() || &element == grouped_.element) return {};
  if (!element.GetSoftMask()) return inherited_.softMask;
  return {element.GetSoftMask().Get(), element.GetSoftMaskMatrix().Then(toDevice_)};
}

// Works with rectangles alone and so rasterizes nothing; the box can be larger than the region
// that Open returns.
GRect GprObjectBlender::GetClipBox(const GOElement& element) const {
  const GOClipRef& clip = element.GetClipping();
  return clip ? clip->GetBounds(kGOContentSpace).Transform(toDevice_).Intersect(inherited_.clipBox)
              : inherited_.clipBox;
}

GprPaintMode GprObjectBlender::MakePaintMode(const GOElement& element, bool isFill, const GIntRect& area,
                                             bool withSoftMask) {
  GprPaintMode mode;
  const GOStateRef<GOTransparencyState> state = GetTransparency(element);
  const double alpha = isFill ? state->GetFillAlpha() : state->GetStrokeAlpha();
  (state->GetAlphaIsShape() ? mode.transparency.shape : mode.transparency.opacity) = GCClampToUnit(alpha);
  if (const Inherited::SoftMask softMask = GetSoftMask(element); withSoftMask && softMask.mask) {
    // The mask is looked up for the given area, so the mode must not be used for pixels outside
    // it.
    mode.transparency.softMask = FindSoftMask(softMask, state->GetAlphaIsShape(), area);
  }
  // Objects that merely form a shape keep the default blend mode, since their colours do not reach
  // the picture.
  if (!inherited_.isShape)
    mode.blendMode = GprLookupBlendMode({state->GetBlendModes().begin(), state->GetBlendModes().end()});
  // The count lets a caller compare before and after to learn whether the backdrop was needed.
  rendering_.backdropReadings += mode.ReadsBackdrop();
  return mode;
}

// The paint points to `color` or to the paint handed down, so both must live as long as it does.
GprPaint GprObjectBlender::MakePaint(const GOElement& element, const GOColor& color, GOColorUse use, bool isFill,
                                     const GIntRect& area) {
  if (!color.HasColorSpace()) return {};
  const GOStateRef<GOTransparencyState> state = GetTransparency(element);
  // As in other programs, the cells of a pattern are a fill that the line cuts out.
  const bool isTiled = color.GetColorSpace()->GetFamily() &
                       (GOColorSpaceResource::kTilingPattern | GOColorSpaceResource::kUncoloredTilingPattern);
  GprPaint paint{&color,
                 GOConversionSettings::ForElement(element, use, isFill),
                 MakePaintMode(element, isFill || isTiled, area),
                 {},
                 toDevice_,
                 state->GetSmoothness(),
                 rendering_.appliesOverprint && !inherited_.isShape &&
                     (isFill ? state->GetFillOverprint() : state->GetStrokeOverprint())};
  const Inherited::Pattern& outer = isFill ? inherited_.fillPattern : inherited_.strokePattern;
  const GprPatternPaint* const given = isFill ? inherited_.paints.ofFills : inherited_.paints.ofStrokes;
  // The pattern was inherited, so its cells stay aligned with the content that set it. Otherwise a
  // paint handed down may take the place of the colour, together with its conversion settings and
  // its own base.
  if (color.GetColorSpace() == outer.space) {
    paint.patternBase = outer.base;
  } else if (given && (!given->onlyInherited || color.GetOrigin() == GOColor::kInherited)) {
    paint.color = &given->color;
    paint.colorState = given->colorState;
    paint.patternBase = given->patternBase;
  }
  const GOColorSpaceRef& space = paint.color->GetColorSpace();
  const GprLayerInfo& info = targetLayer_.GetInfo();
  paint.greys = rendering_.GetGreysOf(element);
  // Must follow the replacement above, or the channels would be those of the wrong colour.
  if (!paint.IsPattern()) {
    paint.channels = rendering_.colors.MakeSourceColor(*paint.color, paint.colorState, info, paint.greys);
  }
  // A tiling pattern gets no record here, because it has neither channels nor a shading.
  if (paint.overprints && (!paint.channels.empty() || (space && space->As<GOShadingColorSpace>()))) {
    const bool nonZero = state->GetOverprintMode() && !paint.IsPattern();
    paint.mode.overprint = rendering_.colors.MakeOverprintRecord(space, nonZero, paint.colorState, info);
    // The record can make a mode read the backdrop that did not do so before, so it is asked
    // again.
    rendering_.backdropReadings += paint.mode.ReadsBackdrop();
  }
  return paint;
}

// Meant for sources that bring their own pixels: colour and channels stay unset, and the fill
// parameters apply throughout.
GprPaint GprObjectBlender::MakeLayerPaint(const GOElement& element, const GOColorSpaceRef& space, const GIntRect& area,
                                          bool withSoftMask) {
  GprPaint paint;
  paint.colorState = GOConversionSettings::ForElement(element, GOColorUse::kImage);
  paint.mode = MakePaintMode(element, true, area, withSoftMask);
  paint.mode.isArea = true;
  paint.greys = rendering_.GetGreysOf(element);
  paint.smoothness = element.GetSmoothness();
  if (rendering_.appliesOverprint && GetTransparency(element)->GetFillOverprint()) {
    paint.mode.overprint =
        rendering_.colors.MakeOverprintRecord(space, false, paint.colorState, targetLayer_.GetInfo());
    rendering_.backdropReadings += paint.mode.ReadsBackdrop();
  }
  return paint;
}

// The order of the tests matters. A flat colour has channels; a colour that has none and is no
// pattern paints nothing; past that point a pattern space is certain and can be asked for its
// shading.
void GprObjectBlender::PaintColor(const GprScanlines& coverage, const GprPaint& paint, GprLayer& target) {
  if (coverage.IsEmpty()) return;
  if (!paint.channels.empty()) {
    GprCompositeColorRegion(coverage, paint.channels.data(), paint.mode, target, rendering_.budget);
  } else if (!paint.IsPattern()) {
    return;
  } else if (const auto* const pattern = paint.color->GetColorSpace()->As<GOShadingColorSpace>()) {
    PaintShading(coverage, *pattern->GetShading(), pattern->GetMatrix().Then(paint.patternBase), true, paint, target);
  } else {
    PaintTiling(coverage, paint, target);
  }
}

void GprObjectBlender::PaintLayer(const GprScanlines* coverage, const GprLayer& source,
                                  const GOConversionSettings& colorState, const GprPaintMode& mode, GprLayer& target,
                                  GprColorSetup::Greys greys) {
  // Held here until compositing is done, since the compositor gets a bare pointer.
  const GprColorConverterRef converter =
      rendering_.colors.MakeLayerConverter(source.GetInfo(), colorState, target.GetInfo(), greys);
  GprCompositeLayerRegion(coverage, source, converter.get(), mode, target, rendering_.budget);
}

// Inside a knockout group every object meets what lay there before that group (ISO 32000, 11.4.6).
GprLayerInfo GprObjectBlender::MakeGroupInfo(GprLayer& target, bool knockout) {
  const GprLayerInfo& info = target.GetInfo();
  // The new info may point to the target as its backdrop, so the target must outlive the group's
  // layer.
  return info.ForGroup(info.knockout ? info.backdrop : &target, knockout);
}

// Text: glyphs with outlines, and those of Type 3 fonts.

#include <algorithm>
#include <optional>

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectLayer/state/GONestedState.h"
#include "renderer/painting/GprObjectBlender.h"

namespace {

// Null stands both for text without a font and for a font of another kind, so the result serves as
// a test as well as a cast.
GOType3FontResource* Type3FontOf(const GOText& text) {
  GOFontResource* const font = text.GetFont().Get();
  return font && font->IsKind(GOObjectKind::kType3FontResource) ? static_cast<GOType3FontResource*>(font) : nullptr;
}

// Text without a font object gives false, as does a Type 3 font, whose glyphs are procedures and
// need no font program. What remains is a font resource whose encoding has found no font.
bool LacksFont(const GOText& text) {
  const GOFontResource* const font = text.GetFont().Get();
  return font && !Type3FontOf(text) && !font->GetEncoding()->HasFont();
}

// As in other programs, glyphs that blend and overprint meet the page together, not each other.
bool AreOneShape(const GprPaint& paint) { return paint.overprints && paint.mode.blendMode != GprBlendMode::kNormal; }

}  // namespace

GRect GprObjectBlender::MeasureText(const GOText& text) {
  // The union below starts from kNowhere, which must therefore be neutral to min and max. Boxes
  // from 0 to 5 and from 3 to 9 then give 0 to 9.
  GRect all = kNowhere;
  if (!text.IsFilled() && !text.IsStroked()) return all;
  const auto add = [&all](GRect box, const GMatrix& toText) {
    box.Transform(toText);
    all = {std::min(all.x0, box.x0), std::min(all.y0, box.y0), std::max(all.x1, box.x1), std::max(all.y1, box.y1)};
  };
  if (GOType3FontResource* const font = Type3FontOf(text)) {
    for (GOTextIterator glyph(text); glyph.Next();) {
      // Type 3 fonts are simple fonts with codes of one byte, so the first byte is the whole code.
      GOType3GlyphContent* const content = font->GetGlyphContentForCode(glyph.GetCharCode().Data()[0]);
      const GRect box = content ? MeasureGlyph(*content) : kNowhere;
      // An unbounded glyph makes the whole text unbounded. The marker is returned as it is, since
      // callers compare with kEverywhere and a transformed one would no longer match.
      if (box == kEverywhere) return box;
      if (box != kNowhere) add(box, glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()));
    }
  } else if (rendering_.missingGlyphs == GprGlyphCache::kFails && LacksFont(text)) {
    // Without outlines there is only the estimate. It already includes the text matrix and the
    // stroke, so it must not pass through the widening at the end.
    return MeasureLine(text);
  } else {
    rendering_.glyphs.ForEachGlyph(
        text, GprLargestScale(text.GetMatrix().Then(toDevice_)), rendering_.missingGlyphs,
        [&](const GprGlyphCache::Glyph& glyph, const GMatrix& toText) { add(glyph.bounds, toText); });
  }
  // The marker has to leave before it is widened and transformed, or callers couldn't recognise
  // it.
  if (all == kNowhere) return all;
  // The reach of a stroke is a length in text space, so the box grows before the text matrix is
  // applied, not after.
  return Widened(all, text.IsStroked() ? GetLineSettings(*text.GetLineState()).GetReach() : 0)
      .Transform(text.GetMatrix());
}

// Text in a missing font is no loss where it doesn't show. Letters stray from their line by less than its height, and
// those without a known width make it longer by up to as much.
GRect GprObjectBlender::MeasureLine(const GOText& text) {
  GOTextIterator glyph(text);
  if (!glyph.Next()) return kNowhere;
  const double height = GprLargestScale(glyph.GetGlyphMatrix().Then(text.GetMatrix()));
  double margin = height;
  // The first glyph has already been fetched, hence the test at the end. With a height of 12 and
  // three glyphs of width zero, the margin becomes 12 + 3 * 12 = 48.
  do margin += glyph.GetGlyphWidth() == 0 ? height : 0;
  while (glyph.Next());
  const double line = text.IsStroked() ? GprLineSettings::Of(*text.GetLineState()).GetReach() : 0;
  // The margin was measured with the text matrix applied, but the reach of the line was not, so
  // only the latter is scaled: a reach of 0.5 under a scale of 2 adds 1.
  return Widened(text.GetRoughQuad().GetBounds(), margin + line * GprLargestScale(text.GetMatrix()));
}

// Only a shape ends at the box that it declares.
GRect GprObjectBlender::MeasureGlyph(GOType3GlyphContent& glyph) {
  // Bounds are kept in the glyph's own space, independent of text and size, so one measurement
  // serves wherever the glyph is used.
  const auto known = rendering_.glyphBounds.find(glyph.GetCreationNumber());
  if (known != rendering_.glyphBounds.end()) return known->second;
  // The glyph's objects may be text in a Type 3 font again, which leads back here. The nesting
  // must therefore last while they are measured.
  const GprRendering::Nesting nesting(rendering_, &glyph);
  GRect box = GRect(glyph.GetBBox()).Normalize();
  // A declared box without area counts as none: 500 wide and 0 high gives a product of 0, and the
  // objects are measured instead.
  if (!glyph.IsShapeOnly() || box.GetWidth() * box.GetHeight() == 0) {
    box = kNowhere;
    for (std::int32_t i = 0; i < glyph.GetObjectCount() && box != kEverywhere; ++i) {
      GOContentObject& object = glyph.GetObjectAt(i);
      if (!object.IsKind(GOObjectKind::kElement)) continue;
      const GRect part = Measure(static_cast<GOElement&>(object));
      box = {std::min(box.x0, part.x0), std::min(box.y0, part.y0), std::max(box.x1, part.x1),
             std::max(box.y1, part.y1)};
    }
  }
  // Stored even if it is kNowhere, so that a glyph without elements isn't searched again.
  return rendering_.glyphBounds[glyph.GetCreationNumber()] = box;
}

void GprObjectBlender::VisitText(GOText& text) {
  const Opening opening = Open(text);
  if (opening.bounds.IsEmpty()) return;
  // The estimate errs towards too large, so text is dropped only if even the widened line misses
  // the visible bounds. This comes before painting, which would ask for the missing glyphs.
  if (LacksFont(text) && !GIntRect::Enclosing(MeasureLine(text).Transform(toDevice_)).Meets(opening.bounds)) {
    return;
  }
  IsGroup(text) ? PaintTextAsGroup(text, opening) : PaintText(text, opening);
}

void GprObjectBlender::PaintText(const GOText& text, const Opening& opening) {
  // Reached directly from VisitText or from within a group. The latter enters here rather than at
  // VisitText, so the text isn't opened or grouped a second time.
  Type3FontOf(text) ? TextPaintType3(text, opening) : PaintGlyphs(text, opening);
}

// As in other programs: under a soft mask no glyph, and no part of one, shows through another, and what procedures
// paint blends and overprints as a whole.
bool GprObjectBlender::IsGroup(const GOText& text) const {
  if (GetSoftMask(text).mask) return true;
  // Without a mask, a group is needed only for Type 3 text outside a shape, where overprint is
  // applied, the fill overprints and its blend mode isn't normal. Outlined glyphs in that case are
  // gathered by PaintGlyphs instead.
  if (!Type3FontOf(text) || inherited_.isShape || !rendering_.appliesOverprint) return false;
  const GOStateRef<GOTransparencyState> state = GetTransparency(text);
  return state->GetFillOverprint() &&
         GprLookupBlendMode({state->GetBlendModes().begin(), state->GetBlendModes().end()}) != GprBlendMode::kNormal;
}

void GprObjectBlender::PaintTextAsGroup(const GOText& text, const Opening& opening) {
  const GRect box = MeasureText(text);
  // Very thin lines may be painted wider than they measure, so the area gets a reserve in device
  // pixels. Transform changes its object; the copy leaves box fit for the comparison with
  // kEverywhere.
  const GRect onDevice = Widened(GRect(box).Transform(toDevice_), 2 * inherited_.thinnestLine);
  const GIntRect area = box == kEverywhere ? opening.bounds : GIntRect::Enclosing(onDevice).Intersect(opening.bounds);
  if (area.IsEmpty()) return;
  GprPaintMode mode = MakePaintMode(text, true, area);
  GprLayer group(area, MakeGroupInfo(targetLayer_, false), rendering_.planes);
  GprObjectBlender inside(rendering_, group, opening.clip, area, toDevice_, inherited_);
  inside.grouped_ = {&text, GetTransparency(text)};
  if (Type3FontOf(text)) {
    // The mode applies the text's transparency to the finished group. The glyphs inside get the
    // state derived for a group's content, as the outer one would take effect twice.
    GOGraphicsState outer;
    outer.SetTransparencyState(inside.grouped_.transparency);
    inside.grouped_.transparency = GOMakeNestedState(outer, GONesting::kGroup).GetTransparencyState();
  } else {  // fill and stroke may differ in all but the mask
    // Fill and stroke bring their own settings inside, so the rest returns to its defaults here.
    // An opacity of 0.5 applied in both places would leave 0.25.
    mode = {.transparency = {.softMask = mode.transparency.softMask}};
  }
  inside.PaintText(text, {opening.clip, area});
  // No coverage is passed, because the glyphs were clipped to opening.clip while they were painted
  // into the group.
  GprCompositeLayerRegion(nullptr, group, nullptr, mode, targetLayer_, rendering_.budget);
}

void GprObjectBlender::PaintGlyphs(const GOText& text, const Opening& opening) {
  const auto paintOf = [&](bool isPainted, const GOColor& color, bool isFill) {
    return isPainted ? MakePaint(text, color, GOColorUse::kText, isFill, opening.bounds) : GprPaint();
  };
  const GprPaint fillPaint = paintOf(text.IsFilled(), text.GetFillColor(), true);
  const GprPaint strokePaint = paintOf(text.IsStroked(), text.GetStrokeColor(), false);
  const GMatrix matrix = text.GetMatrix().Then(toDevice_);
  const double scale = GprLargestScale(matrix);
  const GprLineSettings line = GetLineSettings(*text.GetLineState());
  // In device pixels, unlike the reach itself: a reach of 0.5 at scale 10 with a thinnest line of
  // 1 gives 6.
  const double margin = text.IsStroked() ? line.GetReach() * scale + line.thinnest : 0;
  const auto forEachGlyph = [&](auto use) {
    rendering_.glyphs.ForEachGlyph(text, scale, rendering_.missingGlyphs,
                                   [&](const GprGlyphCache::Glyph& glyph, const GMatrix& toText) {
                                     // Spent before the test against the bounds, so glyphs outside
                                     // them count as work too.
                                     rendering_.budget.Spend(GprBudget::kObject);
                                     const GMatrix toDevice = toText.Then(matrix);
                                     const GRect box = Widened(GRect(glyph.bounds).Transform(toDevice), margin);
                                     if (GIntRect::Enclosing(box).Meets(opening.bounds))
                                       use(glyph.outline, toText, toDevice);
                                   });
  };
  GprRasterizer& rasterizer = rendering_.rasterizer;
  const Region fill(rendering_), stroke(rendering_);

  // Cells that are painted once for all glyphs are quicker.
  if (!text.IsStroked() && (AreOneShape(fillPaint) || (fillPaint.IsPattern() && fillPaint.mode.Hides()))) {
    rasterizer.SetClipBox(opening.bounds);
    forEachGlyph([&](const GprOutline& outline, const GMatrix&, const GMatrix& toDevice) {
      rasterizer.AddOutline(outline, toDevice);
    });
    // Where two glyphs wound alike overlap, the winding number is 2: still inside by this rule,
    // but a hole by the even-odd one.
    rasterizer.Sweep(GprFillRule::kNonZero, *fill);
    Clip(*fill, *opening.clip);
    return PaintColor(*fill, fillPaint, targetLayer_);
  }

  // As in other programs, others that overlap show through each other.
  forEachGlyph([&](const GprOutline& outline, const GMatrix& toText, const GMatrix& toDevice) {
    if (text.IsFilled()) {
      GprFillOutline(outline, toDevice, GprFillRule::kNonZero, opening.bounds, rasterizer, *fill);
      Clip(*fill, *opening.clip);
    }
    if (text.IsStroked()) {
      // The outline is shared by the whole rendering and must be emptied for each glyph, or
      // earlier glyphs would be stroked again. It stays in text space and the stroker gets the
      // matrix separately, so that an uneven matrix also distorts the line's width.
      rendering_.outline.Reset(scale);
      rendering_.outline.AppendOutline(outline, toText);
      rendering_.stroker.Stroke(rendering_.outline, line, matrix, opening.bounds, *stroke);
      Clip(*stroke, *opening.clip);
    }
    PaintFillAndStroke(*fill, fillPaint, *stroke, strokePaint);
  });
}

// A glyph with colours of its own is painted as if its objects stood in the place of the text. Any other is a shape,
// whatever its procedure paints.
void GprObjectBlender::TextPaintType3(const GOText& text, const Opening& opening) {
  // Requires a Type 3 font, which PaintText has checked.
  GOType3FontResource& font = *Type3FontOf(text);
  const GprPaint paint = MakePaint(text, text.GetFillColor(), GOColorUse::kText, true, opening.bounds);
  if (!paint.color) return;
  const GprPaint strokePaint = MakePaint(text, text.GetStrokeColor(), GOColorUse::kText, false, opening.bounds);
  // A shape takes the text's fill colour for its fills and strokes alike; a coloured glyph can
  // inherit both colours. The blenders below get the addresses of these paints, so they must
  // outlive the loop.
  const GprPatternPaint ofShape{*paint.color, paint.colorState, paint.patternBase},
      ofFills{*paint.color, paint.colorState, paint.patternBase, true},
      ofStrokes{strokePaint.color ? *strokePaint.color : GOColor(), strokePaint.colorState, strokePaint.patternBase,
                true};
  GOGraphicsState state;
  state.SetTransparencyState(GetTransparency(text));
  const GMatrix matrix = text.GetMatrix().Then(toDevice_);
  // Unlike AreOneShape, this asks for no overprint: a blend mode other than normal is enough.
  const bool areOneShape = paint.mode.blendMode != GprBlendMode::kNormal;
  std::optional<GprLayer> shape;
  const auto finishShape = [&] {
    if (shape) GprCompositeLayerRegion(nullptr, *shape, nullptr, paint.mode, targetLayer_, rendering_.budget);
    shape.reset();
  };

  for (GOTextIterator glyph(text); glyph.Next();) {
    rendering_.budget.Spend(GprBudget::kObject);
    const GMatrix toDevice = glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()).Then(matrix);
    GOType3GlyphContent* const content = font.GetGlyphContentForCode(glyph.GetCharCode().Data()[0]);
    if (!content || content->GetObjectCount() == 0) continue;
    const GRect box = MeasureGlyph(*content);
    const GIntRect area = box == kEverywhere
                              ? opening.bounds
                              : GIntRect::Enclosing(GRect(box).Transform(toDevice)).Intersect(opening.bounds);
    if (area.IsEmpty()) continue;
    const GprRendering::Nesting nesting(rendering_, content);
    const bool isShape = content->IsShapeOnly();
    const Inherited inherited = isShape ? GetInheritedBy(Nested::kGlyph, state, {}, {&ofShape, &ofShape})
                                        : GetInheritedBy(Nested::kColoredGlyph, state, {}, {&ofFills, &ofStrokes});
    // A procedure may paint over itself. At an opacity of 0.5, two overlapping parts painted
    // directly would reach 0.75; collected in a layer, they stay at 0.5. Paint that hides needs no
    // layer. One kept for several glyphs must span the full bounds, as later glyphs lie elsewhere.
    if (isShape && !paint.mode.Hides() && !shape) {
      shape.emplace(areOneShape ? opening.bounds : area, targetLayer_.GetInfo().ForGroup(nullptr, true),
                    rendering_.planes);
    }
    GprObjectBlender(rendering_, isShape && shape ? *shape : targetLayer_, opening.clip, area, toDevice, inherited)
        .PaintContent(*content);
    // Finished after each glyph, the layers let overlapping glyphs show through each other;
    // otherwise one layer waits for the end of the text.
    if (!areOneShape) finishShape();
  }
  finishShape();
}

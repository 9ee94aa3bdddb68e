/*
 * Sets a text on one baseline that is held by a single anchor point on the page. Layout learns
 * from glyphs that already stand somewhere: it sorts them if needed and takes the anchor and the
 * spacing from them, unless the settings are to be kept. Reflow sets the glyphs anew and shifts
 * the whole run back onto that anchor. Both end by renewing the bounds that GetBounds hands out.
 */
#include "text-editing/layouts/GtxTextLineLayout.h"

#include <algorithm>
#include <numeric>

#include "text-editing/edit/GtxEditText.h"

GtxTextLineLayout::GtxTextLineLayout(GtxAlignment alignment, const Settings& settings)
    : GtxEditTextLayout(alignment, settings.angle) {
  anchor_ =
      ToPage({settings.box.x0 + GetAnchorShare() * settings.box.GetWidth(), settings.box.y1 - settings.firstBaseline});
}

void GtxTextLineLayout::Layout(GtxEditText& text, bool, bool isInOrder, const GQuad*) {
  GtxGlyphs& glyphs = text.GetGlyphs();
  // The two outer glyphs keep their places: of five, only 1, 2 and 3 are sorted.
  if (!isInOrder && glyphs.GetCount() > 2) {
    std::vector<std::int32_t> order(static_cast<std::size_t>(glyphs.GetCount() - 2));
    std::iota(order.begin(), order.end(), 1);
    std::stable_sort(order.begin(), order.end(), [&](std::int32_t a, std::int32_t b) {
      return ToFrame(glyphs[a].start).x < ToFrame(glyphs[b].start).x;
    });
    glyphs.Reorder(order);
  }
  if (!keepsSettings_) {
    // With nothing between the outer glyphs there is no text to measure.
    anchor_ = glyphs.GetCount() > 2 ? GetAnchorOf(glyphs[1], glyphs[glyphs.GetLast() - 1]) : glyphs[0].start;
  }
  glyphs[0].start = glyphs[0].end = anchor_;
  text.InsertEmptySpaceGlyphs();
  if (!keepsSettings_) TakeSpacing(glyphs);
  if (const std::int32_t last = glyphs.FindKind(kGtxFlowing, glyphs.GetCount(), false); last != GtxGlyphs::kNone)
    glyphs[last].spacing = GetSpacingFor(glyphs[last]);
  UpdateBounds(text);
}

void GtxTextLineLayout::Reflow(GtxEditText& text, GtxGlyphMoves& moves) {
  const GtxGlyphs& glyphs = text.GetGlyphs();
  const std::int32_t first = glyphs.FindKind(kGtxFlowing, GtxGlyphs::kNone, true);
  const std::int32_t last = glyphs.FindKind(kGtxFlowing, glyphs.GetCount(), false);
  if (first != GtxGlyphs::kNone) {
    FlowGlyphs(glyphs, first, last, 0, moves);
    // Measured after the flow, because changed text has another width and its middle or end has
    // moved.
    const GPoint at = GetAnchorOf(glyphs[first], glyphs[last]);
    if (!IsSamePoint(at, anchor_)) ShiftGlyphs(glyphs, first, last, {anchor_.x - at.x, anchor_.y - at.y}, moves);
  }
  UpdateBounds(text);
}

void GtxTextLineLayout::UpdateBounds(const GtxEditText& text) {
  const std::vector<GQuad> quads = text.GetRangeQuads(0, text.GetGlyphs().GetLast());
  bounds_ = quads.empty() ? GQuad() : quads.front();
}

/*
 * Creates the line and paragraph layouts and gives them their common tools: turning between page
 * and frame, measuring and changing spacing, and shifting glyphs behind one another. Glyphs change
 * their places at once, while the moves of those with text objects are summed up for the caller,
 * who can pass them on to the page. Spacing is kept as vectors in page space, so lengths along the
 * baseline are turned by the angle first.
 */
#include "text-editing/layouts/GtxEditTextLayout.h"

#include <cmath>

#include "text-editing/edit/GtxEditText.h"
#include "text-editing/layouts/GtxTextLineLayout.h"
#include "text-editing/layouts/GtxTextParagraphLayout.h"

std::unique_ptr<GtxEditTextLayout> GtxEditTextLayout::Create(GtxLayoutKind kind, GtxAlignment alignment, double angle) {
  if (kind == GtxLayoutKind::kLine) return std::make_unique<GtxTextLineLayout>(alignment, angle);
  return std::make_unique<GtxTextParagraphLayout>(alignment, angle);
}

std::unique_ptr<GtxEditTextLayout> GtxEditTextLayout::CreateLike(const GtxEditTextLayout& prototype) {
  std::unique_ptr<GtxEditTextLayout> layout;
  if (const auto* line = dynamic_cast<const GtxTextLineLayout*>(&prototype)) {
    layout = std::make_unique<GtxTextLineLayout>(*line);
  } else {
    // The cast to a reference throws std::bad_cast if the prototype is neither of the two kinds.
    layout = std::make_unique<GtxTextParagraphLayout>(dynamic_cast<const GtxTextParagraphLayout&>(prototype));
  }
  // Has to follow the copying, which brings along the prototype's own flag.
  layout->keepsSettings_ = true;
  return layout;
}

std::unique_ptr<GtxEditTextLayout> GtxEditTextLayout::CreateInRect(GtxLayoutKind kind, GtxAlignment alignment,
                                                                   const Settings& settings) {
  std::unique_ptr<GtxEditTextLayout> layout;
  if (kind == GtxLayoutKind::kLine) {
    layout = std::make_unique<GtxTextLineLayout>(alignment, settings);
  } else {
    layout = std::make_unique<GtxTextParagraphLayout>(alignment, settings);
  }
  // Needs the finished layout, because the matrix that turns the lengths into page vectors is set
  // by its constructor.
  layout->charSpacing_ = layout->ToPage({settings.charSpacing, 0});
  layout->wordSpacing_ = layout->ToPage({settings.wordSpacing, 0});
  layout->keepsSettings_ = true;
  return layout;
}

// Both matrices are pure rotations about the origin and undo each other, so points and vectors can
// go through them alike.
GtxEditTextLayout::GtxEditTextLayout(GtxAlignment alignment, double angle)
    : alignment_(alignment), angle_(angle), toFrame_(GMatrix::Rotation(-angle)), toPage_(GMatrix::Rotation(angle)) {}

double GtxEditTextLayout::GetAnchorShare() const {
  // Justified lines are anchored at their start, like left-aligned ones.
  return alignment_ == GtxAlignment::kCenter ? 0.5 : alignment_ == GtxAlignment::kRight ? 1 : 0;
}

GPoint GtxEditTextLayout::GetAnchorOf(const GtxGlyph& first, const GtxGlyph& last) const {
  const double share = GetAnchorShare();
  // For a centred line from x 100 to 200 the anchor is at 150.
  return {first.start.x + share * (last.end.x - first.start.x), first.start.y + share * (last.end.y - first.start.y)};
}

bool GtxEditTextLayout::IsSamePoint(const GPoint& a, const GPoint& b) {
  constexpr double kTolerance = 0.01;
  return std::abs(a.x - b.x) <= kTolerance && std::abs(a.y - b.y) <= kTolerance;
}

// Spacing.

GPoint GtxEditTextLayout::GetSpacingFor(const GtxGlyph& glyph) const {
  return glyph.Is(kGtxSpaces) ? wordSpacing_ : glyph.Is(kGtxVisible) ? charSpacing_ : GPoint();
}

void GtxEditTextLayout::TakeSpacing(const GtxGlyphs& glyphs) {
  struct Mean {
    void Add(const GPoint& vector) { x += vector.x, y += vector.y, ++count; }
    GPoint Get() const { return {x / count, y / count}; }
    double x = 0, y = 0, count = 0;
  } characters, spaces;
  for (std::int32_t i = 0; i < glyphs.GetCount(); ++i) {
    const std::int32_t next = glyphs.FindKind(kGtxFlowing | kGtxLineBreak, i, true);
    // The last glyph of a line is left out, as its spacing separates it from nothing on that line
    // and would distort the mean.
    const bool endsLine = next == GtxGlyphs::kNone || glyphs[next].Is(kGtxLineBreak);
    if (glyphs[i].Is(kGtxFlowing) && !endsLine) (glyphs[i].Is(kGtxSpaces) ? spaces : characters).Add(glyphs[i].spacing);
  }
  charSpacing_ = characters.count > 0 ? characters.Get() : GPoint();
  // A text without inner spaces takes the character spacing for its words too; without any samples
  // both are zero.
  wordSpacing_ = spaces.count > 0 ? spaces.Get() : charSpacing_;
}

void GtxEditTextLayout::SetCharSpacing(GtxEditText& text, double spacing, GtxGlyphMoves& moves) {
  SetSpacing(text, kGtxVisible, spacing, charSpacing_, moves);
}

void GtxEditTextLayout::SetWordSpacing(GtxEditText& text, double spacing, GtxGlyphMoves& moves) {
  SetSpacing(text, kGtxSpaces, spacing, wordSpacing_, moves);
}

void GtxEditTextLayout::SetSpacing(GtxEditText& text, std::uint32_t kinds, double spacing, GPoint& own,
                                   GtxGlyphMoves& moves) {
  const GPoint wanted = ToPage({spacing, 0}), along = ToPage({1, 0});
  // Glyphs are changed by the difference and not set to the new value, which keeps their
  // individual deviations: going from 1 to 3, a glyph that had 0.5 gets 2.5.
  const GPoint change{wanted.x - own.x, wanted.y - own.y};
  const GtxGlyphs& glyphs = text.GetGlyphs();
  GPoint sum;
  std::int32_t count = 0;
  for (std::int32_t i = 0; i < glyphs.GetCount(); ++i) {
    GtxGlyph& glyph = glyphs[i];
    if (!glyph.Is(kinds)) continue;
    const GPoint advance = glyph.GetAdvance();
    glyph.spacing = {glyph.spacing.x + change.x, glyph.spacing.y + change.y};
    // Compares lengths along the baseline. A glyph that advances by 6 and would get -8 is held at
    // -6, so the next one starts where it starts.
    if (glyph.spacing.x * along.x + glyph.spacing.y * along.y < -(advance.x * along.x + advance.y * along.y))
      glyph.spacing = {-advance.x, -advance.y};
    sum = {sum.x + glyph.spacing.x, sum.y + glyph.spacing.y};
    ++count;
  }
  // Held glyphs can make the real mean differ from the wish, and the next change is reckoned from
  // this mean. Without glyphs of the kind, the wish is kept for those still to come.
  own = count > 0 ? GPoint{sum.x / count, sum.y / count} : wanted;
  Reflow(text, moves);
}

// Moving.

void GtxEditTextLayout::ShiftGlyphs(const GtxGlyphs& glyphs, std::int32_t first, std::int32_t last, const GPoint& by,
                                    GtxGlyphMoves& moves) {
  for (std::int32_t i = first; i <= last; ++i) {
    GtxGlyph& glyph = glyphs[i];
    if (!glyph.Is(kGtxFlowing)) continue;
    glyph.Translate(by);
    // Empty spaces move too but have no text object, so no move is noted for them.
    if (!glyph.Is(kGtxTexts)) continue;
    // A glyph may be shifted several times before the page is changed; its entry starts at zero
    // and ends up as the total.
    GPoint& sum = moves[&glyph];
    sum = {sum.x + by.x, sum.y + by.y};
  }
}

// The first glyph stays put and the pen starts from its end, so it must already be in place. Each
// flowing glyph then starts where the one before it ends, plus that one's spacing and, behind a
// space, the spare length: a space ending at 20 with spacing 1 and spare 2 puts the next glyph at
// 23.
void GtxEditTextLayout::FlowGlyphs(const GtxGlyphs& glyphs, std::int32_t first, std::int32_t last, double spare,
                                   GtxGlyphMoves& moves) const {
  const GPoint more = ToPage({spare, 0});
  const auto getPen = [&](const GtxGlyph& glyph) {
    const double share = glyph.Is(kGtxSpaces) ? 1 : 0;
    return GPoint{glyph.end.x + glyph.spacing.x + share * more.x, glyph.end.y + glyph.spacing.y + share * more.y};
  };
  GPoint pen = getPen(glyphs[first]);
  for (std::int32_t i = first + 1; i <= last; ++i) {
    GtxGlyph& glyph = glyphs[i];
    if (!glyph.Is(kGtxFlowing)) continue;
    // Tiny deviations are left alone, so glyphs that already stand right cause no moves. The pen
    // goes on from where the glyph really stands.
    if (!IsSamePoint(pen, glyph.start))
      ShiftGlyphs(glyphs, i, i, {pen.x - glyph.start.x, pen.y - glyph.start.y}, moves);
    pen = getPen(glyph);
  }
}

// The caret.

std::int32_t GtxEditTextLayout::MoveCaret(const GtxEditText& text, std::int32_t from, Direction direction,
                                          Unit unit) const {
  const GtxGlyphs& glyphs = text.GetGlyphs();
  const bool forward = direction == Direction::kForwards;
  // Up and down leave the caret where it is here; a layout with several lines can override this.
  if (direction != Direction::kBackwards && !forward) return from;
  if (unit == Unit::kGlyph) return glyphs.StepContent(from, forward);
  if (unit == Unit::kWord) return glyphs.FindWordStart(from, forward);
  // Going forward stops at the last content glyph before the break, or at the end glyph on the
  // last line.
  const GtxGlyphs::Line line = glyphs.GetLineAt(from);
  return forward ? line.second : line.first;
}

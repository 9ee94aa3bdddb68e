/*
 * Sets text in lines that fit a box, and finds such lines in glyphs that already stand on a page.
 * Layout is the learning half: it sorts the glyphs, puts in line breaks, and takes the anchors
 * and, unless the settings are to be kept, the line feed and the box from them. Reflow drops the
 * breaks, breaks the lines anew by the box's width and puts each line onto its anchor. Origin and
 * anchors are points on the page, box and line feed belong to the turned frame, so values pass
 * through ToFrame and ToPage on their way. Layout has to run before Reflow, which continues from
 * the last anchor.
 */
#include "text-editing/layouts/GtxTextParagraphLayout.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectToolsLayer/text/GtxBreakLines.h"
#include "text-editing/edit/GtxEditText.h"

namespace {

// Heights in the frame that differ by no more than this count as one line.
constexpr double kSameHeight = 0.01;

GPoint Add(const GPoint& a, const GPoint& b) { return {a.x + b.x, a.y + b.y}; }

// Behind a hyphen the word goes on, and Chinese and Japanese have no blanks.
bool GoesOnInNextLine(const GtxGlyph& last) {
  GString text;
  // A glyph whose text is unknown counts as going on, so that no blank is made up behind it.
  if (last.Is(kGtxSpaces) || !last.text || !last.text->GetUnicodeText(text) || text.IsEmpty()) return true;
  const std::uint16_t unit = text.GetChar(text.GetCharCount() - 1);
  constexpr std::uint16_t kHyphen = 0x2010, kFirstIdeographic = 0x2E80, kFirstKorean = 0xAC00;
  // Only the last unit decides: "a" gives false and gets a blank, "-" and U+4E00 give true. Korean
  // syllables begin at 0xAC00 and are left out, since Korean puts blanks between words.
  return unit == '-' || unit == kHyphen || (unit >= kFirstIdeographic && unit < kFirstKorean);
}

// As wide as the others; where there is none, a quarter of the font's size.
GPoint GetUsualSpace(const GtxGlyphs& glyphs, const GtxGlyph& before) {
  GPoint sum;
  std::int32_t count = 0;
  for (std::int32_t i = 0; i < glyphs.GetCount(); ++i) {
    if (glyphs[i].Is(kGtxSpaces)) sum = Add(sum, glyphs[i].GetAdvance()), ++count;
  }
  if (count > 0) return {sum.x / count, sum.y / count};
  const GPoint along = before.GetAdvance();
  // The share scales the glyph's own advance, which keeps the direction of turned text: an advance
  // of 6 at size 12 gives 12 / 4 / 6 = 0.5, so a blank of 3. Without an advance there is no
  // direction, and the blank has no width.
  const double length = std::hypot(along.x, along.y), share = length > 0 ? before.emSize / 4 / length : 0;
  return {along.x * share, along.y * share};
}

}  // namespace

GtxTextParagraphLayout::GtxTextParagraphLayout(GtxAlignment alignment, const Settings& settings)
    : GtxEditTextLayout(alignment, settings.angle), box_(settings.box), lineFeed_{0, -settings.leading} {
  // The first baseline is counted down from the box's top edge; y grows upwards in the frame,
  // which is why the line feed is negative.
  origin_ = ToPage({GetAnchorX(), box_.y1 - settings.firstBaseline});
}

// Learning how the glyphs stand.

// By lines first: heights that are nearly equal are no order to sort by.
void GtxTextParagraphLayout::SortGlyphs(GtxGlyphs& glyphs) const {
  if (glyphs.GetCount() <= 3) return;
  std::vector<std::int32_t> order(static_cast<std::size_t>(glyphs.GetCount() - 2));
  std::iota(order.begin(), order.end(), 1);
  const auto at = [&](std::int32_t i) { return ToFrame(glyphs[i].start); };
  std::stable_sort(order.begin(), order.end(), [&](std::int32_t a, std::int32_t b) { return at(a).y > at(b).y; });
  // Each group is measured from its first and highest glyph, so small differences cannot add up:
  // of the heights 100, 99.995 and 99.985, the third is 0.015 below the first and begins a new
  // line.
  for (auto first = order.begin(); first != order.end();) {
    const double height = at(*first).y;
    const auto end = std::find_if(first, order.end(), [&](std::int32_t i) { return height - at(i).y > kSameHeight; });
    std::stable_sort(first, end, [&](std::int32_t a, std::int32_t b) { return at(a).x < at(b).x; });
    first = end;
  }
  glyphs.Reorder(order);
}

// A line starts where a glyph stands left of the one before it and also at another height than its
// line's first glyph. Both are needed: a raised glyph changes the height but goes on to the right,
// and a glyph set back a little stays at its height.
void GtxTextParagraphLayout::DetectLines(GtxEditText& text) {
  GtxGlyphs& glyphs = text.GetGlyphs();
  // Breaks from an earlier run would otherwise be doubled.
  glyphs.RemoveKinds(kGtxLineBreak);
  std::vector<std::int32_t> starts;
  std::int32_t first = GtxGlyphs::kNone, before = GtxGlyphs::kNone;
  for (std::int32_t i = 0; i < glyphs.GetCount(); ++i) {
    if (!glyphs[i].Is(kGtxFlowing)) continue;
    const GPoint at = ToFrame(glyphs[i].start);
    if (first == GtxGlyphs::kNone) {
      first = i;
    } else if (at.x < ToFrame(glyphs[before].start).x &&
               std::abs(at.y - ToFrame(glyphs[first].start).y) > kSameHeight) {
      starts.push_back(first = i);
    }
    before = i;
  }
  // From the last to the first, so that the indices still to be used stay valid.
  for (auto start = starts.rbegin(); start != starts.rend(); ++start)
    glyphs.Insert(*start, GtxGlyph::OfKind(kGtxLineBreak));
  text.InsertEmptySpaceGlyphs();
  if (!keepsSettings_) TakeSpacing(glyphs);
  SeparateLines(glyphs);
  anchors_.clear();
  // Lines and anchors are matched by their index from here on.
  for (const GtxGlyphs::Line& line : glyphs.SplitIntoLines(0, glyphs.GetLast())) {
    glyphs[line.second].spacing = GetSpacingFor(glyphs[line.second]);
    anchors_.push_back(GetLineAnchor(glyphs, line));
  }
}

// A line may end without a blank, but its last word must not run into the next one when the text flows anew.
void GtxTextParagraphLayout::SeparateLines(GtxGlyphs& glyphs) const {
  std::vector<std::int32_t> ends;
  for (std::int32_t i = 0; i < glyphs.GetCount(); ++i) {
    if (!glyphs[i].Is(kGtxLineBreak)) continue;
    const std::int32_t last = glyphs.FindKind(kGtxFlowing, i, false);
    if (last != GtxGlyphs::kNone && !GoesOnInNextLine(glyphs[last])) ends.push_back(last);
  }
  if (ends.empty()) return;
  // Measured once before the insertion, so that the added blanks do not count towards the mean.
  const GPoint width = GetUsualSpace(glyphs, glyphs[ends.front()]);
  for (auto end = ends.rbegin(); end != ends.rend(); ++end) {
    GtxGlyph& last = glyphs[*end];
    last.spacing = GetSpacingFor(last);
    // The copy keeps what the last glyph has, such as its size and spacing; kind, text and place
    // are then replaced.
    GtxGlyph space = last;
    space.kind = kGtxEmptySpace;
    space.text = nullptr;
    space.start = Add(last.end, last.spacing);
    space.end = Add(space.start, width);
    glyphs.Insert(*end + 1, space);
  }
}

GPoint GtxTextParagraphLayout::GetLineAnchor(const GtxGlyphs& glyphs, const GtxGlyphs::Line& line) const {
  // Going by the last visible glyph keeps blanks at the line's end from pushing a centred or
  // right-aligned line aside.
  return GetAnchorOf(glyphs[line.first], glyphs[glyphs.FindLastVisible(line.first, line.second)]);
}

void GtxTextParagraphLayout::TakeLines(const GtxEditText& text) {
  constexpr double kUsualLeading = 1.1;
  // Relies on DetectLines having filled the anchors.
  origin_ = anchors_.front();
  const double lineCount = static_cast<double>(anchors_.size());
  // The mean distance of the baselines: four lines from 700 down to 664 give -36 / 3 = -12. A
  // single line shows no distance, so 1.1 times the font size is taken, -11 for size 10.
  lineFeed_ = {0, anchors_.size() > 1 ? (ToFrame(anchors_.back()).y - ToFrame(anchors_.front()).y) / (lineCount - 1)
                                      : -kUsualLeading * text.GetDominantFontSize()};
  box_ = GetTextRect(text);
}

void GtxTextParagraphLayout::SetUpEmptyText(const GtxEditText& text) {
  const GtxDefaultTextSettings& usual = GtxDefaultTextSettings::Get();
  const GtxGlyph& start = text.GetGlyphs()[0];
  // The usual leading is scaled to the start glyph's ascent: a leading of 14 for size 12 becomes
  // -10.5 at an ascent of 9.
  lineFeed_ = {0, -usual.leading * start.ascent / usual.fontSize};
  origin_ = start.start;
  anchors_ = {origin_};
  constexpr double kWidth = 10;
  const GPoint corner = ToFrame(origin_);
  // An ascent of 9 gives a box 90 wide, from 3 below the baseline to 9 above it.
  box_ = {corner.x, corner.y - start.ascent / 3, corner.x + kWidth * start.ascent, corner.y + start.ascent};
}

void GtxTextParagraphLayout::Layout(GtxEditText& text, bool updateBox, bool isInOrder, const GQuad* box) {
  GtxGlyphs& glyphs = text.GetGlyphs();
  if (!isInOrder) SortGlyphs(glyphs);
  const bool isEmpty = glyphs.GetCount() <= 2;
  if (isEmpty) {
    if (keepsSettings_) {
      anchors_ = {origin_};
    } else {
      SetUpEmptyText(text);
    }
  } else {
    DetectLines(text);
    if (!keepsSettings_) TakeLines(text);
  }
  if (updateBox) {
    // A given box replaces the one measured from the text, but never one that came with kept
    // settings.
    if (box && box->valid && !keepsSettings_) {
      GQuad inFrame = *box;
      box_ = inFrame.Transform(toFrame_).GetBounds();
    }
    AlignAnchors();
  }
  glyphs[0].start = glyphs[0].end = origin_;
}

void GtxTextParagraphLayout::AlignAnchors() {
  if (box_.IsUnbounded()) return;
  const auto align = [&](const GPoint& point) { return ToPage({GetAnchorX(), ToFrame(point).y}); };
  // Where the text begins at the origin's height, the anchors keep their heights and only take the
  // box's x. Otherwise the origin wins and stays as the only anchor; Reflow then adds the other
  // lines below it by the line feed. Outside of kept settings the origin has just been set to the
  // first anchor, so the first case applies.
  if (std::abs(ToFrame(origin_).y - ToFrame(anchors_.front()).y) <= kSameHeight) {
    for (GPoint& anchor : anchors_) anchor = align(anchor);
    origin_ = anchors_.front();
  } else {
    origin_ = align(origin_);
    anchors_ = {origin_};
  }
}

// Reflowing.

GtxTextParagraphLayout::Lines GtxTextParagraphLayout::BreakLines(const GtxGlyphs& glyphs) const {
  // Both lists hold only the flowing glyphs and share their indices, which leads from the
  // breaker's positions back to glyphs: if 1, 2, 4 and 5 flow and the ends are 2 and 4, the lines
  // are {1, 2} and {4, 5}.
  std::vector<GtxBreakGlyph> widths;
  std::vector<std::int32_t> indices;
  for (std::int32_t i = 0; i < glyphs.GetCount(); ++i) {
    const GtxGlyph& glyph = glyphs[i];
    if (!glyph.Is(kGtxFlowing)) continue;
    // The x part of the turn alone, without an offset, because advances and spacings are distances
    // and not points.
    const auto getLength = [&](const GPoint& vector) { return vector.x * toFrame_.a + vector.y * toFrame_.c; };
    widths.push_back({getLength(glyph.GetAdvance()),
                      glyph.Is(kGtxSpaces)      ? GtxBreakKind::kSpace
                      : glyph.Is(kGtxWordBreak) ? GtxBreakKind::kWordBreak
                                                : GtxBreakKind::kCharacter,
                      getLength(glyph.spacing)});
    indices.push_back(i);
  }
  Lines lines;
  std::size_t start = 0;
  for (const std::size_t end : GtxBreakLines(widths, box_.IsUnbounded() ? HUGE_VAL : box_.GetWidth())) {
    // An empty range has no first and last glyph to name, so it makes no line.
    if (end > start) lines.push_back({indices[start], indices[end - 1]});
    start = end;
  }
  return lines;
}

void GtxTextParagraphLayout::UpdateAnchors(const GtxGlyphs& glyphs, const Lines& lines) {
  const auto align = [&](const GPoint& inFrame) {
    return ToPage({box_.IsUnbounded() ? inFrame.x : GetAnchorX(), inFrame.y});
  };
  // One anchor stays even without lines, because new ones are counted on from the last: after 700
  // with a line feed of -12 come 688 and 676.
  if (anchors_.size() > lines.size()) anchors_.resize(std::max<std::size_t>(lines.size(), 1));
  while (anchors_.size() < lines.size()) anchors_.push_back(align(Add(ToFrame(anchors_.back()), lineFeed_)));
  for (std::size_t i = 0; i < lines.size(); ++i) {
    // The glyphs have not been flowed yet, so this asks where the line stood before. A line that
    // still stands on its anchor keeps it exactly; another takes the box's x and keeps the
    // anchor's height.
    if (!IsSamePoint(anchors_[i], GetLineAnchor(glyphs, lines[i]))) anchors_[i] = align(ToFrame(anchors_[i]));
  }
}

void GtxTextParagraphLayout::PlaceLine(const GtxGlyphs& glyphs, const GtxGlyphs::Line& line, std::size_t number,
                                       bool isLast, GtxGlyphMoves& moves) const {
  // First without extra width, since the natural width is needed to work out how far to stretch.
  FlowGlyphs(glyphs, line.first, line.second, 0, moves);
  const std::int32_t lastVisible = glyphs.FindLastVisible(line.first, line.second);
  if (alignment_ == GtxAlignment::kJustified && !isLast && !box_.IsUnbounded()) {
    std::int32_t spaces = 0;
    // Blanks behind the last visible glyph get no share, or the text would end short of the box's
    // edge.
    for (std::int32_t i = line.first; i < lastVisible; ++i) spaces += glyphs[i].Is(kGtxSpaces);
    const double width = ToFrame(glyphs[lastVisible].end).x - ToFrame(glyphs[line.first].start).x;
    // A box of 200 and a natural width of 188 with 4 blanks add 3 to each. Without blanks the line
    // stays as it is.
    if (spaces > 0) FlowGlyphs(glyphs, line.first, line.second, (box_.GetWidth() - width) / spaces, moves);
  }
  const GPoint at = GetLineAnchor(glyphs, line), &anchor = anchors_[number];
  if (!IsSamePoint(at, anchor)) ShiftGlyphs(glyphs, line.first, line.second, {anchor.x - at.x, anchor.y - at.y}, moves);
}

void GtxTextParagraphLayout::Reflow(GtxEditText& text, GtxGlyphMoves& moves) {
  GtxGlyphs& glyphs = text.GetGlyphs();
  // Made before the breaks go, because removing and inserting glyphs changes the indices.
  const GtxCaretKeeper keeper(text);
  glyphs.RemoveKinds(kGtxLineBreak);
  const Lines lines = BreakLines(glyphs);
  const std::size_t before = anchors_.size();
  UpdateAnchors(glyphs, lines);
  // All lines are placed before any break is inserted, as their indices count glyphs without
  // breaks. The insertion then runs backwards for the same reason, and the first line gets no
  // break.
  for (std::size_t i = 0; i < lines.size(); ++i) PlaceLine(glyphs, lines[i], i, i + 1 == lines.size(), moves);
  for (std::size_t i = lines.size(); i-- > 1;) glyphs.Insert(lines[i].first, GtxGlyph::OfKind(kGtxLineBreak));
  // The bottom follows the text only when the number of lines has changed.
  if (anchors_.size() != before) FitBottom(text);
}

// The box.

GRect GtxTextParagraphLayout::GetTextRect(const GtxEditText& text) const {
  GRect rect;
  for (GQuad quad : text.GetRangeQuads(0, text.GetGlyphs().GetLast()))
    rect.AddRect(quad.Transform(toFrame_).GetBounds());
  return rect;
}

void GtxTextParagraphLayout::FitBottom(const GtxEditText& text) {
  // Empty text has no quads to measure; with a line feed of -12 the bottom lies 3 below the
  // baseline.
  box_.y0 = text.GetGlyphs().GetCount() <= 2 ? ToFrame(origin_).y + lineFeed_.y / 4 : GetTextRect(text).y0;
}

GQuad GtxTextParagraphLayout::GetBounds(double margin) const {
  GQuad quad;
  GQuad::FromRect(quad, {box_.x0 - margin, box_.y0 - margin, box_.x1 + margin, box_.y1 + margin});
  return quad.Transform(toPage_);
}

void GtxTextParagraphLayout::MoveBoxEdge(GtxEditText& text, Edge edge, const GPoint& by) {
  // The anchor's old x must be taken before the edge moves. With an anchor share of 0.5, moving
  // one edge by 10 moves each line by 5.
  const double distance = ToFrame(by).x, before = GetAnchorX();
  (edge == Edge::kLeft ? box_.x0 : box_.x1) += distance;
  const GPoint step = ToPage({GetAnchorX() - before, 0});
  for (GPoint& anchor : anchors_) anchor = Add(anchor, step);
  origin_ = Add(origin_, step);
  text.GetGlyphs()[0].start = text.GetGlyphs()[0].end = origin_;
}

void GtxTextParagraphLayout::Translate(GtxEditText& text, const GPoint& by, GtxGlyphMoves& moves) {
  // The shift is converted like a point, which holds as long as the frame is turned but not
  // offset.
  const GPoint inFrame = ToFrame(by);
  box_ = {box_.x0 + inFrame.x, box_.y0 + inFrame.y, box_.x1 + inFrame.x, box_.y1 + inFrame.y};
  for (GPoint& anchor : anchors_) anchor = Add(anchor, by);
  origin_ = Add(origin_, by);
  text.GetGlyphs()[0].start = text.GetGlyphs()[0].end = origin_;
  ShiftGlyphs(text.GetGlyphs(), 0, text.GetGlyphs().GetLast(), by, moves);
}

std::int32_t GtxTextParagraphLayout::MoveCaret(const GtxEditText& text, std::int32_t from, Direction direction,
                                               Unit unit) const {
  if (direction != Direction::kUp && direction != Direction::kDown)
    return GtxEditTextLayout::MoveCaret(text, from, direction, unit);
  const GtxGlyphs& glyphs = text.GetGlyphs();
  const std::int32_t lineBreak = glyphs.FindKind(kGtxLineBreak, from, direction == Direction::kDown);
  // No break in that direction means that the caret is already on the first or last line, where it
  // stays.
  if (lineBreak == GtxGlyphs::kNone) return from;
  // The glyph next to the break, on its far side, belongs to the line that the caret goes to.
  const GtxGlyphs::Line line = glyphs.GetLineAt(direction == Direction::kDown ? lineBreak + 1 : lineBreak - 1);
  return text.FindNearestGlyph(line.first, line.second, glyphs[from].start);
}

/*
 * Gathers the texts that share a baseline with a given one, parts them into lines at wide gaps,
 * and finds the underlines, frames and small pictures that go with them. GOVGetTextLines has
 * GetRow walk the content outward from the text, sorts the finds along the text's direction and
 * cuts them where a gap is too wide. GOVGetTextMarks also serves this cutting, since an icon in a
 * gap can hold a line together. Limits are told in font sizes, and places are measured along the
 * direction of the text, so turned and scaled texts need no code of their own.
 */
#include "PDFObjectActions/support/text/GOVTextLine.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

struct PieceOfLine {
  PieceOfLine(GOText& piece, std::int32_t place)
      : text(&piece),
        index(place),
        hasGlyphs(piece.GetBaseline(start, end)),
        size(std::fabs(piece.GetRenderedFontSize())) {
    // Accents are written by themselves, too, and have no width.
    const GMatrix toContent = piece.GetTextMatrix().Then(piece.GetMatrix());
    // The writing direction is the image of the x axis, or for vertical text that of the y axis
    // turned round, since such text runs downwards.
    along = piece.IsVertical() ? GPoint{-toContent.c, -toContent.d} : GPoint{toContent.a, toContent.b};
    const double length = std::hypot(along.x, along.y);
    // A matrix that shrinks the direction to nothing would make the next line divide by zero, so
    // such a piece counts as one without glyphs.
    hasGlyphs = hasGlyphs && length > 0;
    if (hasGlyphs) along = {along.x / length, along.y / length};
  }

  // Along the baseline from its start, and aside.
  GPoint Locate(const GPoint& point) const {
    // With start (10, 10) and along (1, 0), the point (15, 12) lies 5 along and 2 aside.
    const double x = point.x - start.x, y = point.y - start.y;
    return {x * along.x + y * along.y, y * along.x - x * along.y};
  }
  bool IsParallel(const PieceOfLine& other, double least) const {
    return along.x * other.along.x + along.y * other.along.y >= least;
  }
  // A shadow lies a little beside its word.
  bool IsLevelWith(const PieceOfLine& other) const {
    // A cosine of 0.99 allows a turn of about 8 degrees. The distance along the baseline isn't
    // tested, so the far cells of a table's row pass. Sizes 10 and 12 allow 2.4 aside.
    constexpr double kStraight = 0.99, kLevel = 0.2;  // of the font size
    return IsParallel(other, kStraight) && std::fabs(Locate(other.start).y) <= kLevel * std::max(size, other.size);
  }
  // As the parts of a formula, but no other line.
  bool IsAmong(const PieceOfLine& other) const {
    // The smaller size counts here: sizes 10 and 6 allow 4.8 aside.
    constexpr double kHighestSign = 0.8;
    return std::fabs(Locate(other.start).y) <= kHighestSign * std::min(size, other.size);
  }
  // As sub- and superscripts do, and letters on a curve, in either direction.
  bool IsNextTo(const PieceOfLine& other) const {
    constexpr double kSlightTurn = 0.7, kHighestStep = 0.5, kWidestGap = 1, kOverlap = 0.5;
    const GPoint from = Locate(other.start), to = Locate(other.end);
    // The space between the two stretches, whichever comes first, and below zero where they
    // overlap. A piece from 0 to 20 has a gap of 3 to one from 23 to 30, and of -5 to one from 15
    // to 30. The latter still passes, as half of the shorter stretch is 7.5.
    const double length = Locate(end).x, gap = std::max(std::min(from.x, to.x) - std::max(length, 0.0),
                                                        std::min(length, 0.0) - std::max(from.x, to.x));
    return IsParallel(other, kSlightTurn) && std::fabs(from.y) <= kHighestStep * std::max(size, other.size) &&
           gap <= kWidestGap * std::min(size, other.size) &&
           gap >= -kOverlap * std::min(std::fabs(length), std::fabs(to.x - from.x));
  }

  GOText* text;
  std::int32_t index;
  GPoint start, end, along;
  // Must stay declared after start and end: its initializer lets GetBaseline fill them, and
  // members are initialized in the order of their declaration.
  bool hasGlyphs;
  double size;
};

// In the order of the content.
std::vector<PieceOfLine> GetRow(GOText& text) {
  // Pieces that fit only loosely wait in beside. They join the row when a later piece proves that
  // the line goes on, and are dropped when the walk ends first or more than this many would wait.
  constexpr std::size_t kMostBeside = 8;
  const GOContent* const content = text.GetParent();
  const std::int32_t index = content ? content->IndexOfObject(text) : -1;
  std::vector<PieceOfLine> row{PieceOfLine(text, index)};
  // A copy, since the row grows below and may move its elements.
  const PieceOfLine first = row.front();
  if (index < 0 || !first.hasGlyphs) return row;
  for (const std::int32_t step : {-1, 1}) {
    PieceOfLine last = first;
    std::vector<PieceOfLine> beside;
    for (std::int32_t i = index + step; i >= 0 && i < content->GetObjectCount(); i += step) {
      if (!content->GetObjectAt(i).IsKind(GOObjectKind::kText)) continue;
      const PieceOfLine next(static_cast<GOText&>(content->GetObjectAt(i)), i);
      if (!next.hasGlyphs) continue;
      // IsLevelWith compares with the first piece, while IsNextTo follows the last one found, as
      // letters on a curve need, and only while nothing waits.
      if (first.IsLevelWith(next) || (beside.empty() && last.IsNextTo(next))) {
        row.insert(row.end(), beside.begin(), beside.end());
        row.push_back(next);
        last = next;
        beside.clear();
      } else if (first.IsAmong(next) && beside.size() < kMostBeside) {
        beside.push_back(next);
      } else {
        break;
      }
    }
    // The walk backwards has put the nearest piece first; turned round, the row ends with the text
    // itself and the walk forwards can append.
    if (step < 0) std::ranges::reverse(row);
  }
  return row;
}

// WeasyPrint marks words by an area as large as the page, which is clipped to them.
GRect GetShownBox(const GOElement& element, const GMatrix& toLine) {
  GRect box = element.GetBoundingBox(kGOContentSpace);
  if (element.GetClipping()) box = GOVBounds::Cut(box, element.GetClipping()->GetBounds(kGOContentSpace));
  return box.Transform(toLine);
}

// Whether a small picture stands between two pieces, as an icon among words does. Those of tables and forms have more
// room beside them.
bool HasIconBetween(const GOVTextLine::Piece& last, const GOVTextLine::Piece& next, const GPoint& along, double size) {
  constexpr double kWidest = 2, kRoom = 0.4;  // of the font size
  const double gap = next.start - last.end;
  if (gap > kWidest * size) return false;
  const GMatrix toLine = GOVTextLine::GetMatrixToLine(along);
  GRect icon;
  for (const GOElement* const mark : GOVGetTextMarks(std::array{last, next}, along)) {
    const GRect box = GetShownBox(*mark, toLine);
    // The matrix to the line has no shift, so the x of a box and the start and end of a piece are
    // measured from the same origin. Only marks wholly inside the gap count.
    if (box.x0 >= last.end && box.x1 <= next.start) GOVBounds::Unite(icon, box);
  }
  // At size 10, a gap of 14 with an icon 11 wide leaves 3, within the 4 allowed; an icon 8 wide
  // leaves 6 and doesn't join the words.
  return gap - icon.GetWidth() <= kRoom * size;
}

struct MarkBox {
  GOElement* element;
  GRect box;  // along the line
};

// LaTeX draws the frame around words as four lines: a level one, the sides and the other level one.
void JoinFrames(std::vector<MarkBox>& marks, double size) {
  constexpr double kTouch = 0.1;  // of the font size
  const auto touch = [&](double a, double b) { return std::fabs(a - b) <= kTouch * size; };
  for (std::size_t i = 0; i + 4 <= marks.size(); ++i) {
    const std::span<MarkBox> lines(&marks[i], 4);
    GRect frame;
    for (const MarkBox& line : lines) GOVBounds::Unite(frame, line.box);
    const auto isLevel = [&](const GRect& box) {
      return touch(box.y0, box.y1) && touch(box.x0, frame.x0) && touch(box.x1, frame.x1);
    };
    const auto isSide = [&](const GRect& box) {
      return touch(box.x0, box.x1) && touch(box.y0, frame.y0) && touch(box.y1, frame.y1);
    };
    // Opposite lines must also lie apart, or a small heap of lines would pass for a frame.
    if (!isLevel(lines[0].box) || !isSide(lines[1].box) || !isSide(lines[2].box) || !isLevel(lines[3].box) ||
        touch(lines[0].box.y0, lines[3].box.y0) || touch(lines[1].box.x0, lines[2].box.x0))
      continue;
    // Each line now stands for the whole frame, so that the four pass or fail the later tests
    // together. By itself a side would be taken for a rule between cells.
    for (MarkBox& line : lines) line.box = frame;
    i += 3;
  }
}

}  // namespace

std::vector<GOVTextLine> GOVGetTextLines(GOText& text, double widestGap) {
  std::vector<GOVTextLine> lines;
  std::vector<PieceOfLine> row = GetRow(text);
  // GetRow puts the text itself into the row in every case, so the search finds it. Its direction
  // then holds for all pieces, even those that are turned a little.
  const GPoint along = std::ranges::find(row, &text, &PieceOfLine::text)->along;
  const auto locate = [&](const GPoint& at) { return at.x * along.x + at.y * along.y; };
  const auto getStart = [&](const PieceOfLine& piece) { return std::min(locate(piece.start), locate(piece.end)); };
  // Stable, so that pieces with the same start, such as a word and its shadow, keep the order of
  // the content.
  std::ranges::stable_sort(row, {}, getStart);
  GOVTextLine::Piece last{};
  double size = 0;
  for (const PieceOfLine& piece : row) {
    const GOVTextLine::Piece next{piece.text, piece.index, getStart(piece),
                                  std::max(locate(piece.start), locate(piece.end))};
    const double em = std::max(size, piece.size);
    const bool isNew =
        lines.empty() || (next.start > last.end + widestGap * em && !HasIconBetween(last, next, along, em));
    if (isNew) lines.push_back({along, {}});
    lines.back().pieces.push_back(next);
    // The blank between two buttons doesn't join their words.
    if (!isNew && (next.end <= last.end || GOVIsBlankText(*piece.text))) continue;
    // Gaps are measured from here, so neither a blank nor a piece inside the last one moves the
    // end. With a word ending at 50, a blank up to 60 and the next word at 65, the gap is 15, not
    // 5.
    last = next;
    size = piece.size;
  }
  return lines;
}

std::vector<GOElement*> GOVGetTextMarks(std::span<const GOVTextLine::Piece> pieces, const GPoint& along) {
  constexpr std::int32_t kNearby = 8;                                              // objects before or after the line
  constexpr double kAside = 0.25, kAround = 0.5, kNarrowest = 0.25, kHighest = 2;  // of the font size, like the next
  constexpr double kLowestMiddle = -0.4, kHighestMiddle = 0.7;  // underlines of the line above are higher
  std::vector<GOElement*> marks;
  GOContent* const content = pieces.empty() ? nullptr : pieces.front().text->GetParent();
  if (!content) return marks;
  const GOText& text = *pieces.front().text;
  const GMatrix toLine = GOVTextLine::GetMatrixToLine(along);
  const GMatrix toText = text.GetTextMatrix().Then(text.GetMatrix()).Then(toLine);
  const double size = std::fabs(text.GetRenderedFontSize());
  // Pieces come in the order of the line, which need not be that of the content, so the range of
  // indexes has to be searched for.
  const auto [first, last] = std::ranges::minmax(pieces, {}, &GOVTextLine::Piece::index);
  const double lineEnd = std::ranges::max_element(pieces, {}, &GOVTextLine::Piece::end)->end;
  const std::int32_t end = std::min(last.index + kNearby + 1, content->GetObjectCount());
  std::vector<MarkBox> nearby;
  for (std::int32_t i = std::max(first.index - kNearby, 0); i < end; ++i) {
    GOContentObject& object = content->GetObjectAt(i);
    if (!object.IsKind(GOObjectKind::kElement) || object.IsKind(GOObjectKind::kText)) continue;
    auto& element = static_cast<GOElement&>(object);
    nearby.push_back({&element, GetShownBox(element, toLine)});
  }
  // Comes before the tests, which would judge the sides of a frame one by one. Texts are already
  // left out, so words drawn between the lines don't part them.
  JoinFrames(nearby, size);
  for (const auto& [element, box] : nearby) {
    const double width = box.x1 - box.x0, height = box.y1 - box.y0;
    // Height of the mark's middle over the baseline, counted towards the top of the letters even
    // in mirrored content. At size 10, from 4 below to 7 above passes.
    const double middle = ((box.y0 + box.y1) / 2 - toText.f) * (toText.d < 0 ? -1 : 1);
    const double reach = (height > kNarrowest * size ? kAround : kAside) * size;  // boxes around letters are wider
    const bool isRule = width < kNarrowest * size && height > kNarrowest * size;  // between two cells
    if (width > 0 && height <= kHighest * size && !isRule && middle >= kLowestMiddle * size &&
        middle <= kHighestMiddle * size && box.x0 >= pieces.front().start - reach && box.x1 <= lineEnd + reach)
      marks.push_back(element);
  }
  return marks;
}

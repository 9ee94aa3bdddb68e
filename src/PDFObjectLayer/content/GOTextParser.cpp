/*
 * Turns the text operators of a content stream into text objects and text clips. HandleToken
 * gathers shown strings in strings_, and FinishText makes one object of them as soon as an
 * operator comes that does not continue them. The pen position after a text is worked out only
 * when something is shown there: lastText_ remembers the text, and FindTextMatrix walks its glyphs
 * on demand. Clips pile up in clips_ and are attached together at the end of the text object.
 */
#include "PDFObjectLayer/content/GOTextParser.h"

#include <utility>

#include "PDFObjectLayer/content/GOContentParser.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOClipText.h"

namespace {

// How far a number of 1 in a TJ array moves, in text space.
GPoint GetAdjustmentUnit(const GOGraphicsState& state) {
  // The minus sign makes a positive number move the pen back. Horizontal scaling has no part in
  // vertical writing.
  const double distance = -GOTextImp::kAdjustmentUnit * state.GetFontSize();
  return state.GetFont()->IsVertical() ? GPoint{0, distance} : GPoint{distance * state.GetHorizontalScaling(), 0};
}

}  // namespace

GOTextParser::GOTextParser(GOContentParser& parser) : parser_(parser) {}

GOTextParser::~GOTextParser() = default;

bool GOTextParser::HandleToken(GOContentTokenKind token) {
  using enum GOContentTokenKind;
  GOOperandStack& operands = parser_.GetOperands();
  const bool showsArray = token == kShowTextArray && operands.GetTopKind() == GOOperandStack::Kind::kArrayEnd;
  // This runs before the operator takes effect, also for tokens that are the parser's business: a
  // text is finished under the font and colors it was shown with, not those about to be set. An
  // array ends the text before it, but a plain string after the array joins it.
  if (showsArray || (token != kShowText && token != kShowTextArray)) FinishText();
  switch (token) {
    case kBeginText:
      strings_.BeginTextObject();
      SetLineMatrix(GMatrix());
      return true;
    case kEndText:
      FinishClip();
      return false;
    case kNextLine:
      NextLine();
      return true;
    case kMoveText:
    case kMoveTextSetLeading: {
      const auto offset = operands.PopNumbers(2);
      GOGraphicsState& state = parser_.GetCurrentState();
      // An offset of (0, -14) sets the leading to 14, so that a later NextLine moves down by 14
      // again.
      if (token == kMoveTextSetLeading && state.GetLeading() != -offset[1]) state.SetLeading(-offset[1]);
      MoveLine(offset[0], offset[1]);
      return true;
    }
    case kTextMatrix: {
      const auto m = operands.PopNumbers(6);
      SetLineMatrix({m[0], m[1], m[2], m[3], m[4], m[5]});
      return true;
    }
    case kNextLineShowSpacedText:
      ShowSpacedString();
      return true;
    case kNextLineShowText:
      NextLine();
      [[fallthrough]];
    case kShowText:
    case kShowTextArray:
      BeginShowing();
      showsArray ? ShowArray() : ShowString(operands.PopString());
      return true;
    default:
      return false;
  }
}

void GOTextParser::SetLineMatrix(const GMatrix& matrix) {
  textMatrix_ = lineMatrix_ = matrix;
  // The new matrix does not depend on where the last text ended, so that text is never measured,
  // and a number left over from an array is void.
  lastText_ = nullptr;
  adjustment_ = 0;
}

// Moves count from the start of the line, not from the pen, and in its units: with a line matrix
// that scales by 2 and stands at (100, 700), a move by (0, -10) leads to (100, 680).
void GOTextParser::MoveLine(double x, double y) { SetLineMatrix(GMatrix::Translation(x, y).Then(lineMatrix_)); }

void GOTextParser::NextLine() { MoveLine(0, -parser_.GetCurrentState().GetLeading()); }

void GOTextParser::ShowSpacedString() {
  // Both kinds are checked first, so that a lack of numbers is found before the string is taken
  // off.
  parser_.CheckOperands(2, 1);
  const std::string_view codes = parser_.GetOperands().PopString();
  const auto spacing = parser_.GetOperands().PopNumbers(2);
  parser_.GetCurrentState().SetWordSpacing(spacing[0]);
  parser_.GetCurrentState().SetCharSpacing(spacing[1]);
  NextLine();
  BeginShowing();
  ShowString(codes);
}

// A number left over from an array has moved the pen by the font size of its own time.
void GOTextParser::BeginShowing() {
  const GOGraphicsState& state = parser_.GetCurrentState();
  if (!state.GetFont()) throw GOSimpleException(GOCode::kNoFontSet);
  if (adjustment_ == 0) return;
  const GPoint unit = GetAdjustmentUnit(state);
  if (unit == adjustmentUnit_) return;
  if (unit.x != 0 && adjustmentUnit_.y == 0) {
    // The distance stays the same: 100 left over at font size 10 becomes 50 at size 20.
    adjustment_ *= adjustmentUnit_.x / unit.x;
  } else if (unit.y != 0 && adjustmentUnit_.x == 0) {
    adjustment_ *= adjustmentUnit_.y / unit.y;
  } else {
    // The writing direction has changed or the new unit is zero, so no number can express the old
    // distance. It goes into the matrix instead, which must first stand at the end of the last
    // text.
    FindTextMatrix();
    const double amount = std::exchange(adjustment_, 0);
    textMatrix_ = GMatrix::Translation(amount * adjustmentUnit_.x, amount * adjustmentUnit_.y).Then(textMatrix_);
  }
  adjustmentUnit_ = unit;
}

void GOTextParser::ShowArray() {
  for (const GOOperandStack::Element& element : parser_.GetOperands().PopArray()) {
    if (element.isString) {
      ShowString(element.string);
    } else {
      // Numbers in a row add up: in [(A) 50 20 (B) 30] the string B gets 70, and 30 waits for the
      // next string shown.
      adjustment_ += element.number;
    }
  }
  if (adjustment_ != 0) adjustmentUnit_ = GetAdjustmentUnit(parser_.GetCurrentState());
}

void GOTextParser::ShowString(std::string_view codes) {
  FindTextMatrix();
  strings_.AddAdjustment(std::exchange(adjustment_, 0));
  strings_.AppendString(codes, textMatrix_);
}

void GOTextParser::FindTextMatrix() {
  if (!lastText_) return;
  // The text is forgotten as it is measured, so its width is not added twice.
  GOTextIterator glyph(*std::exchange(lastText_, nullptr));
  while (glyph.Next()) {
  }
  textMatrix_ = glyph.GetTextMatrix();
}

void GOTextParser::FinishText() {
  // Returns without touching lastText_, since several operators may stand between a text and the
  // next string.
  if (strings_.GetStringCount() == 0) return;
  const GOGraphicsState& state = parser_.GetCurrentState();
  // The copy takes just the memory it needs; what grew here serves the next text.
  auto text = std::make_unique<GOText>(strings_, state);
  strings_.BeginNextText();
  lastText_ = text.get();
  const bool showsDrawings = GOShowsDrawings(*text);
  // Painting that would leave no mark is switched off, except for glyphs that are drawings.
  if (!showsDrawings && parser_.FillsNothing() && text->IsFilled()) text->SetFillMode(kGONoFill);
  if (!showsDrawings && parser_.StrokesNothing() && text->IsStroked()) text->SetStroked(false);
  // Glyphs that are drawings are painted in every mode but the invisible one, and never clip.
  if (showsDrawings) {
    // Text that only clips has neither fill nor stroke and would pass for invisible; a fill mode
    // keeps the drawings painted.
    if (parser_.GetTextClipMode() && !text->IsFilled() && !text->IsStroked()) text->SetFillMode(kGOEvenOdd);
  } else if (parser_.GetTextClipMode()) {
    const auto clip = GMakeShared<GOClipText>(*text);
    clip->SetMatrixRecord(state.GetMatrixState());
    parser_.StampMarkedContent(*clip);
    if (!clips_) clips_ = GMakeShared<GOTextClippingGroup>();
    clips_->Append(clip);
    // The clip's copy is measured instead, since a text that only clips is destroyed on the return
    // below, while clips_ holds the copy until FinishClip.
    lastText_ = clip.Get();
    if (!text->IsFilled() && !text->IsStroked()) return;
  }
  parser_.NoteColorUse(text->IsFilled(), text->IsStroked());
  // A content that keeps nothing may destroy the text before the next string is shown, so it is
  // measured while it surely exists.
  if (parser_.IsProcessOnce()) FindTextMatrix();
  parser_.AddObject(std::move(text));
}

void GOTextParser::FinishClip() {
  lastText_ = nullptr;
  if (!clips_) return;
  const GSharedObject<GOTextClippingGroup> clips = std::exchange(clips_, nullptr);
  // A single clip is attached as it is, without a group around it.
  parser_.AttachClip(clips->GetCount() == 1 ? clips->GetAt(0) : GOClipRef(clips));
}

/*
 * Holds back changes to a page's text objects and runs them later in the order they were added,
 * and joins neighbouring text objects into longer ones. Moves arrive as vectors in the page's user
 * space and are turned into the space of each object's content only when they run.
 */
#include "text-editing/edit/GtxPageEdits.h"

#include <cmath>
#include <utility>

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOText.h"

namespace {

void MoveText(GOTextBase& text, const GPoint& by) {
  const GOContextChain context(&text.AsContentObject());
  GMatrix toContent = GOContextStack::GetUserMatrix();
  // A move is a vector, so the translation has to go; otherwise its inverse would be added to
  // every step.
  toContent.e = toContent.f = 0;
  GPoint step = by;
  step.Transform(toContent.Invert());
  text.SetMatrix(text.GetMatrix().Then(GMatrix::Translation(step.x, step.y)));
}

bool LooksLike(const GOText& a, const GOText& b) {
  return a.GetParent() == b.GetParent() && a.GetTextState() == b.GetTextState() &&
         a.GetColorState() == b.GetColorState() && a.GetLineState() == b.GetLineState() &&
         a.GetTransparencyState() == b.GetTransparencyState() && a.GetClipping() == b.GetClipping() &&
         a.GetMarkedContentState() == b.GetMarkedContentState();
}

// Appends the second to the first, if it stands on its line.
bool Join(GOText& text, const GOText& next) {
  constexpr double kPerUnit = 1000, kTolerance = 0.01;
  GPoint start, end, nextStart, nextEnd;
  if (!LooksLike(text, next) || text.IsVertical() || !text.GetBaseline(start, end) ||
      !next.GetBaseline(nextStart, nextEnd)) {
    return false;
  }
  const GMatrix own = text.GetTextMatrix().Then(text.GetMatrix()), other = next.GetTextMatrix().Then(next.GetMatrix());
  for (double GMatrix::*part : {&GMatrix::a, &GMatrix::b, &GMatrix::c, &GMatrix::d}) {
    // Only the linear parts must agree; the translations may differ, since the gap between the
    // baselines covers them.
    if (std::abs(own.*part - other.*part) > 1e-6) return false;
  }
  // In text space the line runs along x.
  GPoint gap{nextStart.x - end.x, nextStart.y - end.y};
  GMatrix turn = own;
  turn.e = turn.f = 0;
  gap.Transform(turn.Invert());
  const double size = text.GetFontSize() * text.GetHorizontalScaling();
  if (size == 0 || std::abs(gap.y) > kTolerance) return false;
  // The gap becomes thousandths of the font size and is negative when it points forward, as in a
  // TJ array: 0.6 at size 12 gives -50.
  text.AppendStringAfterAdjustment(next.CollectCodes().View(), -gap.x / size * kPerUnit);
  return true;
}

}  // namespace

void GtxPageEdits::MoveTexts(const GtxGlyphMoves& moves) {
  std::vector<std::pair<GOTextBase*, GPoint>> steps;
  // Copies the text pointer and the vector, so the edit no longer needs the glyph when it runs,
  // but the text object must still exist then.
  for (const auto& [glyph, by] : moves) steps.emplace_back(glyph->text, by);
  Add([steps = std::move(steps)] {
    for (const auto& [text, by] : steps) MoveText(*text, by);
  });
}

void GtxPageEdits::Apply() {
  // The queue is emptied before the first edit runs, so an edit that adds another leaves it for
  // the next call.
  for (const std::function<void()>& edit : std::exchange(edits_, {})) edit();
}

void GtxJoinTexts(const std::vector<GOTextBase*>& texts) {
  GOText* line = nullptr;
  for (GOTextBase* member : texts) {
    auto* text = dynamic_cast<GOText*>(member);
    // `line` stays the grown text after a join, so a third text is measured against the new end. A
    // member that is no GOText sets it to null and breaks the chain.
    if (line && text && Join(*line, *text)) {
      text->GetParent()->DeleteObject(*text);
    } else {
      line = text;
    }
  }
}

/*
 * Edits text on a page as a list of glyphs between a start and an end glyph. Typing and deleting
 * change that list and the selection at once, while the matching change of the page content is
 * handed to GtxPageEdits as a callback. A layout object places the glyphs and supplies angle and
 * spacing; it is replaced when its kind or alignment changes or the text is cleared. Reflow passes
 * on the moves that the layout finds. Spacing, dominant size, the nearest glyph and selection
 * quads are measured from the same list.
 */
#include "text-editing/edit/GtxEditText.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/text/GtxBreakLines.h"
#include "text-editing/edit/GtxClipEdits.h"

namespace {

double GetLength(const GPoint& vector) { return std::hypot(vector.x, vector.y); }
GPoint Between(const GPoint& from, const GPoint& to) { return {to.x - from.x, to.y - from.y}; }

// A glyph that stands for several characters, such as a ligature, or for none counts as an
// ordinary character.
GtxGlyphKind ClassifyText(const GString& text) {
  if (text.GetCharCount() != 1) return kGtxCharacter;
  return text.GetChar(0) == ' ' ? kGtxSpace : GtxIsWordBreak(text.GetChar(0)) ? kGtxWordBreak : kGtxCharacter;
}

// The character in the encoding of the text's font; false when that has no glyph for it.
bool Encode(const GString& character, const GOTextBase& source, GBuffer& codes) {
  const GSharedObject<GFEncoding> encoding = source.GetFont()->GetEncoding();
  return character.ConvertTo(codes, encoding.Get()) == GEncoding::kComplete &&
         encoding->CheckGlyph(GCharCode(codes)) != GFEncoding::kGlyphMissing;
}

// Strings are cut from the end until one is left, which then takes the codes; the text must have
// at least one.
void ShowOnly(GOTextBase& text, const GBuffer& codes) {
  while (text.GetStringCount() > 1) text.RemoveStringAt(text.GetStringCount() - 1);
  text.SetString(0, codes.View());
  text.SetAdjustment(0, 0);
}

// Clips are of one kind, painted texts of the other.
bool IsClip(const GOTextBase& text) { return text.GetTypeMask().Contains(GOObjectKind::kClipText); }

}  // namespace

GtxDefaultTextSettings& GtxDefaultTextSettings::Get() {
  // The object is not deleted, so the reference still holds while other statics are destroyed.
  static auto& settings = *new GtxDefaultTextSettings;
  return settings;
}

// Remembers glyphs instead of indices, which shift when glyphs are inserted or removed; the
// destructor looks up the new indices. Both glyphs must keep their address until then. A selection
// index below 0 is taken as the start glyph.
GtxCaretKeeper::GtxCaretKeeper(GtxEditText& text)
    : text_(text),
      start_(&text.GetGlyphs()[std::max(text.GetSelection().start, 0)]),
      end_(&text.GetGlyphs()[std::max(text.GetSelection().end, 0)]) {}

GtxCaretKeeper::~GtxCaretKeeper() { text_.Select(text_.GetGlyphs().IndexOf(start_), text_.GetGlyphs().IndexOf(end_)); }

// Making the text.

GtxGlyph GtxEditText::MakeGlyph(const GtxTextInfo& info) {
  GString text;
  const bool isKnown = info.text->GetUnicodeText(text);
  return {isKnown ? ClassifyText(text) : kGtxCharacter,
          info.text,
          info.start,
          info.end,
          GPoint(),
          info.fontSize,
          info.emSize,
          info.ascent,
          info.descent};
}

GtxEditText::GtxEditText(const std::vector<GtxTextInfo>& texts, std::unique_ptr<GtxEditTextLayout> layout,
                         const GMatrix& pageMatrix, bool isInOrder, bool updateBox)
    : layout_(std::move(layout)) {
  const double usual = GtxDefaultTextSettings::Get().fontSize;
  // Takes the scale of the page matrix out of the size: a usual size of 12 at a scale of 2 has a
  // determinant of 4 and gives 6. The lower bound keeps a singular matrix from causing a division
  // by 0.
  const double size = usual / std::sqrt(std::max(std::abs(pageMatrix.GetDeterminant()), 1e-12));
  glyphs_.Insert(0, GtxGlyph::OfKind(kGtxStart, size));
  for (const GtxTextInfo& info : texts) glyphs_.Insert(glyphs_.GetCount(), MakeGlyph(info));
  glyphs_.Insert(glyphs_.GetCount(), GtxGlyph::OfKind(kGtxEnd));
  layout_->Layout(*this, updateBox, isInOrder, nullptr);
  Select(glyphs_.GetFirstContent(), glyphs_.GetFirstContent());
}

// A gap of up to a third of the smaller em size, or one behind a real space, becomes spacing of
// the glyph before it; a wider one gets a glyph of its own. With an em size of 12 the limit is 4.
// A gap of 10 then becomes an empty space of 3, if that is the mean width of the real spaces, and
// 7 of spacing.
void GtxEditText::InsertEmptySpaceGlyphs() {
  struct Gap {
    std::int32_t index;
    GPoint size;
  };
  // Collected first, since the mean width of a space is known after the loop.
  std::vector<Gap> gaps;
  GPoint spaceSum;
  double spaceCount = 0;
  for (std::int32_t i = glyphs_.FindKind(kGtxTexts, 0, true); i != GtxGlyphs::kNone;
       i = glyphs_.FindKind(kGtxTexts, i, true)) {
    GtxGlyph& glyph = glyphs_[i];
    if (glyph.Is(kGtxSpace)) {
      spaceSum = {spaceSum.x + glyph.GetAdvance().x, spaceSum.y + glyph.GetAdvance().y};
      ++spaceCount;
    }
    // Behind the last glyph of a line there is no gap.
    const std::int32_t next = glyphs_.FindKind(kGtxFlowing | kGtxLineBreak, i, true);
    if (next == GtxGlyphs::kNone || !glyphs_[next].Is(kGtxTexts)) continue;
    const GPoint gap = Between(glyph.end, glyphs_[next].start);
    const bool isNarrow = GetLength(gap) <= std::min(glyph.emSize, glyphs_[next].emSize) / 3;
    glyph.spacing = isNarrow || glyph.Is(kGtxSpace) ? gap : GPoint();
    if (!isNarrow && !glyph.Is(kGtxSpace)) gaps.push_back({i, gap});
  }
  // Without real spaces the new glyph has no width, and the whole gap becomes its spacing.
  const GPoint space = spaceCount > 0 ? GPoint{spaceSum.x / spaceCount, spaceSum.y / spaceCount} : GPoint();
  // From the back, so that an insertion does not shift the indices still to come.
  for (auto gap = gaps.rbegin(); gap != gaps.rend(); ++gap) {
    GtxGlyph glyph = glyphs_[gap->index];
    glyph.kind = kGtxEmptySpace;
    glyph.text = nullptr;
    glyph.start = glyph.end;
    glyph.end = {glyph.start.x + space.x, glyph.start.y + space.y};
    glyph.spacing = Between(space, gap->size);
    glyphs_.Insert(gap->index + 1, glyph);
  }
}

// Editing.

// The text before the place, unless only the one behind is of the kind that is written there.
GOTextBase* GtxEditText::FindStyleSource(std::int32_t index) const {
  const std::int32_t before = glyphs_.FindKind(kGtxTexts, index, false);
  // Starts one glyph earlier, so that the glyph at `index` itself counts as behind.
  const std::int32_t behind = glyphs_.FindKind(kGtxTexts, index - 1, true);
  if (before == GtxGlyphs::kNone) return behind == GtxGlyphs::kNone ? nullptr : glyphs_[behind].text;
  const bool isOtherKind = behind != GtxGlyphs::kNone && IsClip(*glyphs_[before].text) != IsClip(*glyphs_[behind].text);
  return glyphs_[isOtherKind ? behind : before].text;
}

// The glyph list changes here, the content when the callback runs. Encoding and measuring come
// first, so a failure returns false with no edit added.
bool GtxEditText::InsertCharacter(const GString& character, std::int32_t index, GtxPageEdits& edits, GOPage* page) {
  GOTextBase* source = FindStyleSource(index);
  if (!source) return page && InsertFirstCharacter(character, index, edits, *page);
  GBuffer codes;
  if (!Encode(character, *source, codes)) return false;
  GOCloneStrategyShallow strategy;
  if (IsClip(*source)) {
    const GSharedObject<GOClipText> beside(static_cast<GOClipText*>(source));
    const GSharedObject<GOClipText> made = GOCloneShared(*beside, strategy);
    ShowOnly(*made, codes);
    made->SetParent(beside->GetParent());
    if (!InsertGlyph(*made, index)) return false;
    // The callback shares ownership of both texts, which keeps them alive until it runs.
    edits.Add([beside, made] { GtxInsertClipText(*beside, made); });
    return true;
  }
  GOText& beside = static_cast<GOText&>(*source);
  // It waits here until it is placed.
  const auto made = std::make_shared<std::unique_ptr<GOText>>(GOClone(beside, strategy));
  ShowOnly(**made, codes);
  (*made)->SetParent(beside.GetParent());
  if (!InsertGlyph(**made, index)) return false;
  // Moves the text out of its holder into the content; its address, which the glyph refers to,
  // stays the same. `beside` is held by reference and must still exist then. If it has no parent,
  // the new text stays in the holder.
  edits.Add([&beside, made] {
    if (GOContent* content = beside.GetParent()) content->InsertObjectNextTo(beside, std::move(*made), false);
  });
  return true;
}

bool GtxEditText::InsertFirstCharacter(const GString& character, std::int32_t index, GtxPageEdits& edits,
                                       GOPage& page) {
  const auto& make = GtxDefaultTextSettings::Get().makeText;
  // Without a makeText function, or when that returns null, no first character can be written.
  const auto made = std::make_shared<std::unique_ptr<GOText>>(make ? make(character, page) : nullptr);
  if (!*made) return false;
  GOContent& content = *page.GetContent();
  const double angle = layout_->GetAngle() + ((*made)->IsVertical() ? 90 : 0);
  const GMatrix own = (*made)->GetTextMatrix().Then((*made)->GetMatrix());
  // Turns the text by what its own direction lacks: with a layout at 30 degrees and a horizontal
  // text at 10 it is 20.
  const double turn = angle - std::atan2(own.b, own.a) * 180 / std::numbers::pi;
  (*made)->SetMatrix((*made)->GetMatrix().Then(GMatrix::Rotation(turn)));
  (*made)->SetParent(&content);
  if (!InsertGlyph(**made, index)) return false;
  edits.Add([&content, made] { content.AppendObject(std::move(*made)); });
  return true;
}

bool GtxEditText::InsertGlyph(GOTextBase& text, std::int32_t index) {
  GtxTextInfo info;
  {
    // The chain is there while the text is measured, and ends with this block before the list
    // changes.
    const GOContextChain context(&text.AsContentObject());
    if (!GtxMeasureText(text, info)) return false;
  }
  GtxGlyph& glyph = glyphs_.Insert(index, MakeGlyph(info));
  glyph.spacing = layout_->GetSpacingFor(glyph);
  Select(index + 1, index + 1);
  return true;
}

// Both ends are included. Going backwards keeps the indices still to come valid while glyphs are
// removed. Line breaks are not flowing and stay in the list.
void GtxEditText::DeleteGlyphs(std::int32_t first, std::int32_t last, GtxPageEdits& edits) {
  std::vector<GOContentObject*> texts;
  std::vector<GSharedObject<GOClipText>> clips;
  for (std::int32_t i = last; i >= first; --i) {
    GOTextBase* text = glyphs_[i].Is(kGtxTexts) ? glyphs_[i].text : nullptr;
    if (text && IsClip(*text)) {
      clips.emplace_back(static_cast<GOClipText*>(text));
    } else if (text) {
      texts.push_back(&text->AsContentObject());
    }
    if (glyphs_[i].Is(kGtxFlowing)) glyphs_.Remove(i);
  }
  edits.Add([texts, clips] {
    for (GOContentObject* text : texts) {
      // An object may have lost its parent by the time this runs.
      if (text->GetParent()) text->GetParent()->DeleteObject(*text);
    }
    GtxRemoveClipTexts(clips);
  });
  const std::int32_t caret = glyphs_.StepContent(first - 1, true);
  Select(caret, caret);
}

void GtxEditText::Reflow(GtxPageEdits& edits) {
  GtxGlyphMoves moves;
  layout_->Reflow(*this, moves);
  edits.MoveTexts(moves);
}

void GtxEditText::ClearText(GtxPageEdits& edits) {
  std::vector<GOTextBase*> texts;
  for (std::int32_t i = 0; i < glyphs_.GetCount(); ++i) {
    if (glyphs_[i].Is(kGtxTexts)) texts.push_back(glyphs_[i].text);
  }
  edits.Add([texts] { GtxJoinTexts(texts); });
  glyphs_.RemoveKinds(kGtxFlowing | kGtxLineBreak);
  layout_ = GtxEditTextLayout::Create(layout_->GetKind(), layout_->GetAlignment(), layout_->GetAngle());
  layout_->Layout(*this, false, false, nullptr);
  Select(glyphs_.GetFirstContent(), glyphs_.GetFirstContent());
}

void GtxEditText::ChangeLayoutType(GtxLayoutKind kind, GtxAlignment alignment) {
  if (layout_->GetKind() == kind && layout_->GetAlignment() == alignment) return;
  // Its destructor selects the same glyphs again at the end, when the new layout is done.
  const GtxCaretKeeper keeper(*this);
  glyphs_.RemoveKinds(kGtxEmptySpace | kGtxLineBreak);
  // Has to be read before layout_ is replaced, as the new layout is given the box of the old one.
  const GQuad bounds = layout_->GetBounds(0);
  layout_ = GtxEditTextLayout::Create(kind, alignment, layout_->GetAngle());
  layout_->Layout(*this, true, false, &bounds);
}

// Measuring.

double GtxEditText::MeasureAlong(const GPoint& vector) const {
  // The sign comes from the direction along the layout: at an angle of 90 degrees, (0, -2) turns
  // into (-2, 0) and gives -2.
  GPoint inFrame = vector;
  inFrame.Transform(GMatrix::Rotation(-layout_->GetAngle()));
  return inFrame.x < 0 ? -GetLength(vector) : GetLength(vector);
}

double GtxEditText::GetCharSpacingValue() const { return MeasureAlong(layout_->GetCharSpacing()); }
// The layout's word spacing includes its character spacing, so the excess is measured: 5 against 2
// gives 3.
double GtxEditText::GetWordSpacingValue() const {
  return MeasureAlong(Between(layout_->GetCharSpacing(), layout_->GetWordSpacing()));
}

// Adds up the advances and spacings of flowing glyphs as vectors, by font size, and the longest
// sum wins: 80 units at size 12 beat 30 at size 18.
double GtxEditText::GetDominantFontSize() const {
  struct Stretch {
    GPoint sum;
    std::int32_t firstGlyph;
  };
  std::map<double, Stretch> stretches;
  for (std::int32_t i = 0; i < glyphs_.GetCount(); ++i) {
    const GtxGlyph& glyph = glyphs_[i];
    if (!glyph.Is(kGtxFlowing)) continue;
    GPoint& sum = stretches.try_emplace(glyph.fontSize, Stretch{{}, i}).first->second.sum;
    sum = {sum.x + glyph.GetAdvance().x + glyph.spacing.x, sum.y + glyph.GetAdvance().y + glyph.spacing.y};
  }
  // The start glyph has the default size that the constructor worked out.
  if (stretches.empty()) return glyphs_[0].fontSize;
  // Of equal ones the one that comes first.
  const auto isShorter = [](const auto& a, const auto& b) {
    const double lengthA = GetLength(a.second.sum), lengthB = GetLength(b.second.sum);
    return lengthA != lengthB ? lengthA < lengthB : a.second.firstGlyph > b.second.firstGlyph;
  };
  return std::max_element(stretches.begin(), stretches.end(), isShorter)->first;
}

std::int32_t GtxEditText::FindNearestGlyph(std::int32_t first, std::int32_t last, const GPoint& point) const {
  // Begins with the first content glyph from `first` on. Distances are taken to the start of a
  // glyph, and a tie keeps the earlier one.
  std::int32_t nearest = glyphs_.StepContent(first - 1, true);
  for (std::int32_t i = first; i <= last; ++i) {
    const auto getDistance = [&](std::int32_t at) { return GetLength(Between(glyphs_[at].start, point)); };
    if (glyphs_[i].Is(kGtxFlowing) && getDistance(i) < getDistance(nearest)) nearest = i;
  }
  return nearest;
}

std::vector<GQuad> GtxEditText::GetRangeQuads(std::int32_t first, std::int32_t last) const {
  double ascent = 0, descent = 0;
  // Looks at the whole text and not just the range, so that the quads have one height wherever the
  // selection lies: an ascent of 9 and a descent of -3 give 12.
  for (std::int32_t i = 0; i < glyphs_.GetCount(); ++i) {
    ascent = std::max(ascent, glyphs_[i].ascent);
    descent = std::min(descent, glyphs_[i].descent);
  }
  const GMatrix turn = GMatrix::Rotation(layout_->GetAngle());
  GPoint up{0, ascent}, down{0, descent};
  up.Transform(turn), down.Transform(turn);
  std::vector<GQuad> quads;
  for (const GtxGlyphs::Line& line : glyphs_.SplitIntoLines(first, last)) {
    const GPoint &start = glyphs_[line.first].start, &end = glyphs_[line.second].end;
    quads.push_back({true,
                     {{start.x + down.x, start.y + down.y},
                      {end.x + down.x, end.y + down.y},
                      {end.x + up.x, end.y + up.y},
                      {start.x + up.x, start.y + up.y}}});
  }
  return quads;
}

/*
 * Cuts a text into several that stand where its glyphs stood, and replaces it by them. Split calls
 * BeginText once, so that a derived class can reset its state, and then asks StartsPiece about one
 * glyph after the other. ChangeText puts the pieces into the parent of the text, and
 * ChangeClipText puts them into a clipping group that takes the place of the clip. Either way they
 * get the graphics state, marks, selection and flags of the whole, and the split map, if set, gets
 * them under its creation number.
 */
#include "PDFObjectActions/fixes/text/GOVChangeSplitText.h"

#include <cmath>

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"

namespace {

// With neither a Widths array nor a font, nothing tells the advance of a glyph. Composite fonts do
// not count, as PDF gives them a default width.
bool HasNoWidths(const GOFontResource& font) {
  return font.IsKind(GOObjectKind::kSimpleFontResource) && !font.GetDictionary().Get("Widths"_name).Is(kGAArray) &&
         !font.HasFont();
}

void TakeMarksOfSplitText(GOContentObject& piece, const GOContentObject& whole) {
  piece.SetMarkedContentState(whole.GetMarkedContentState());
  piece.SetMarkIndex(whole.GetMarkIndex());
  piece.CopySelection(whole);
  piece.SetFlags(whole.GetFlags());
}

}  // namespace

GOVChangeSplitText::GOVChangeSplitText(const GOVIdentity& card, const GText& failure)
    : GOVDefaultChange(card), failure_(failure) {
  SetKinds(kDefaultKinds | GOVKinds::kFormContent | GOVKinds::kClipText);
}

std::vector<GOTextImp> GOVChangeSplitText::Split(const GOTextBase& text) {
  if (!text.GetFont()) return {};
  if (GOVHasLostCMap(*text.GetFont())) {
    Failure(failure_).Value("Reason", kGOVCMapNotFound.ToString());
    return {};
  }
  BeginText(text);
  std::vector<GOTextImp> pieces;
  GOTextIterator glyph(text);
  while (glyph.Next()) {
    // StartsPiece comes first in this condition on purpose: it may keep state from glyph to glyph,
    // as the split in words does, so it has to see the first glyph too.
    if (StartsPiece(glyph) || pieces.empty()) {
      // A new piece stands by the matrix of its first glyph; the glyphs added to it later need
      // only their displacement from the one before.
      pieces.emplace_back().AppendString(glyph.GetCharCode().View(), glyph.GetTextMatrix());
    } else {
      pieces.back().AppendStringMerging(glyph.GetCharCode().View(), glyph.GetDisplacement());
    }
  }
  if (pieces.size() >= 2 && HasNoWidths(*text.GetFont())) {  // all pieces would stand in one place
    Failure(failure_).Value("Reason", GOTextBase::GetFontErrorText(GOTextBase::kMissingMetrics));
    return {};
  }
  if (pieces.size() < 2 || glyph.HasDecodingError()) pieces.clear();  // bytes that are no code would be lost
  return pieces;
}

GOVEdit::Result GOVChangeSplitText::ChangeText(GOText& text) {
  std::vector<GOTextImp> pieces = Split(text);
  if (pieces.empty() || !text.GetParent()) return kUnchanged;
  GOGraphicsState state;
  text.ExportGraphicsState(state);
  GOContent::Objects objects;
  GTable<GOTextBase*> parts;
  for (GOTextImp& strings : pieces) {
    auto piece = std::make_unique<GOText>(std::move(strings), state);
    TakeMarksOfSplitText(*piece, text);
    parts.Append(piece.get());
    objects.push_back(std::move(piece));
  }
  // The parts are bare pointers to objects that the parent owns from here on. When it refuses
  // them, they must not get into the map, hence the return.
  if (!text.GetParent()->ReplaceObject(text, std::move(objects))) return kUnchanged;
  for (GOTextBase* part : parts) {
    // Each piece is made the current element, so that it is logged for itself and not as the text
    // that it replaced.
    const auto guard = GOContextGuard::GOContextGuardElement(part->AsContentObject());
    LogInstance();
  }
  if (map_) map_->Put(text.GetCreationNumber(), std::move(parts));
  return kChanged;
}

GOVEdit::Result GOVChangeSplitText::ChangeClipText(GOClipText& text) {
  std::vector<GOTextImp> pieces = Split(text);
  if (pieces.empty()) return kUnchanged;
  GOGraphicsState state;
  text.ExportGraphicsState(state);
  const auto group = GMakeShared<GOTextClippingGroup>();
  group->SetParent(text.GetParent());
  group->CopySelection(text);
  group->SetFlags(text.GetFlags());
  GTable<GOTextBase*> parts;
  for (GOTextImp& strings : pieces) {
    // This text only brings strings and state together for the constructor of the clip and is
    // dropped at the end of the round.
    const GOText shape(std::move(strings), state);
    const auto piece = GMakeShared<GOClipText>(static_cast<const GOTextBase&>(shape));
    piece->SetMatrixRecord(text.GetMatrixState());
    TakeMarksOfSplitText(*piece, text);
    parts.Append(piece.Get());
    group->Append(piece);
  }
  GetProcessingStrategy().ReplaceResource(GOClipRef(&text), group, false);
  if (map_) map_->Put(text.GetCreationNumber(), std::move(parts));
  return Changed();
}

double GOVChangeSplitInWords::GetSpaceWidth(const GOFontResource& font) {
  constexpr std::int32_t kByAnyMap = 2;
  if (font.IsVertical()) return 0;
  const GBuffer name("space");
  GCharCode code;
  font.GetEncoding()->MapGlyphNameToCode(name, code);
  double width = code.IsEmpty() ? 0 : font.GetDisplacement(code).x;
  // Type 3 widths are in the units of the font matrix: a width of 30 with a scale of 0.01 becomes
  // 300 thousandths.
  if (font.GetFontKind() == GOFontResource::kType3) width *= font.GetFontMatrix().a / GOTextImp::kAdjustmentUnit;
  // Where the encoding has no code for a space, or one without width, the glyph of that name in
  // the font program is measured instead.
  if (!GDoubleEqual(width, 0)) return width;
  GFFont program;
  std::int32_t glyph;
  return font.GetFont(program) && program.GetGlyphIDByName(name, kByAnyMap, glyph) ? program.GetGlyph(glyph).GetWidth()
                                                                                   : 0;
}

void GOVChangeSplitInWords::BeginText(const GOTextBase& text) {
  constexpr double kShareOfSpace = 0.8;
  // A space of 278 gives 222. When the width is unknown this is 0, which turns the test for gaps
  // off, so that only spaces end a word.
  widestGap_ = std::trunc(kShareOfSpace * GetSpaceWidth(*text.GetFont()));
  isInWord_ = false;
}

bool GOVChangeSplitInWords::StartsPiece(const GOTextIterator& glyph) {
  GString character;
  const bool isSpace = glyph.GetCharCode().View() == " " || (glyph.GetText(character) && character == GString(" "));
  // Gaps are negative displacements: with a limit of 222, -250 ends a word and -200 does not.
  const bool followsGap = widestGap_ > 0 && -glyph.GetDisplacement() > widestGap_;
  // The exchange yields whether the glyph before was part of a word and stores the same for this
  // one. So only the first space after a word starts a piece, and further spaces and the next word
  // join it: "ab  cd" becomes "ab" and "  cd".
  return std::exchange(isInWord_, !isSpace) && (isSpace || followsGap);
}

const GOVRegistration<GOVChangeSplitInCharacters> kRegisterChangeSplitInCharacters;
const GOVRegistration<GOVChangeSplitInWords> kRegisterChangeSplitInWords;

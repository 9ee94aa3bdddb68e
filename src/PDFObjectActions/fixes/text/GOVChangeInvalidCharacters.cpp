/*
 * Takes the codes that show an empty .notdef glyph out of a text's strings and puts their advance
 * into the adjustments, so that the glyphs behind them stay in place. ChangeTextBase first asks
 * FindFault whether there is such a code, then FindInvalidCharacters gathers byte ranges and
 * advances, and RemoveCharacter cuts them out from the last to the first. A text made of nothing
 * else is deleted, if it is a painted one with a parent.
 */
#include "PDFObjectActions/fixes/text/GOVChangeInvalidCharacters.h"

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "PDFObjectActions/checks/text/GOVCheckInvalidCharacters.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"

namespace {

bool ShowsEmptyNotdef(const GOFontResource& font, const GCharCode& code) {
  return GOVCheckInvalidCharacters::ShowsNotdef(font, code) &&
         font.GetEncoding()->GetGlyph(code).GetOutline().IsEmpty();
}

}  // namespace

GOVChangeInvalidCharacters::GOVChangeInvalidCharacters()
    : GOVClass({.id = 4766,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent,
                .kinds = kGOVAllTexts}) {}

GTable<GOVChangeInvalidCharacters::Character> GOVChangeInvalidCharacters::FindInvalidCharacters(
    const GOTextBase& text) {
  GTable<Character> characters;
  for (GOTextIterator glyph(text); glyph.Next();) {
    const GCharCode& code = glyph.GetCharCode();
    if (!ShowsEmptyNotdef(*text.GetFont(), code)) continue;
    // The advance is a share of the font size here, and the spacing is not, so that gets divided
    // by the size: 1 at size 10 adds 0.1. Word spacing counts for the single byte 32 alone, as PDF
    // has it. The sign turns at the end because PDF subtracts adjustments.
    double advance = text.IsVertical() ? glyph.GetVerticalAdvance() : glyph.GetGlyphWidth();
    if (text.GetFontSize() != 0)
      advance += (text.GetCharSpacing() + (code.View() == " " ? text.GetWordSpacing() : 0)) / text.GetFontSize();
    characters.Append({glyph.GetStringIndex(), glyph.GetByteOffset(), glyph.GetByteOffset() + code.GetLength(),
                       -advance / GOTextImp::kAdjustmentUnit});
  }
  return characters;
}

void GOVChangeInvalidCharacters::RemoveCharacter(const Character& character, GOTextBase& text) {
  const std::int32_t index = character.string;
  text.InsertAdjustmentAt(index, character.end, character.adjustment);  // the character now ends its string
  // With bytes 2 to 3 bad in "ab cd", the strings are now "ab " and "cd", and the first is cut to
  // "ab". A character at offset 0 would leave an empty string, so that goes and the adjustments on
  // both sides of it become one.
  if (character.start > 0) return text.SetString(index, std::string(text.GetString(index).substr(0, character.start)));
  const double before = text.GetAdjustment(index);
  text.RemoveStringAt(index);
  text.SetAdjustment(index, before + text.GetAdjustment(index));
}

GOVEdit::Result GOVChangeInvalidCharacters::ChangeTextBase(GOTextBase& text) {
  const GOFontResource* font = text.GetFont().Get();
  if (!font || !invalid_->FindFault(text, [font](const GCharCode& code) { return ShowsEmptyNotdef(*font, code); }))
    return kUnchanged;
  const GTable<Character> characters = FindInvalidCharacters(text);

  GOContentObject& object = text.AsContentObject();
  const bool goes = characters.GetCount() == text.GetGlyphCount();
  // A clipping text without any glyph would not clip at all.
  if (goes && (!object.IsKind(GOObjectKind::kText) || !object.GetParent())) return kUnchanged;
  SetRemovedContentMode(goes);
  if (goes) {
    LogInstance();  // while it has its box
    object.GetParent()->DeleteObject(object);
    return kChanged;
  }
  // Backwards, because each removal splits or drops a string and so shifts the indexes and offsets
  // of what comes after it.
  for (std::int32_t i = characters.GetCount(); i-- > 0;) RemoveCharacter(characters[i], text);
  // No glyph follows the last string, so there is nothing for this adjustment to move.
  text.SetAdjustment(text.GetStringCount(), 0);
  return Changed();
}

const GOVRegistration<GOVChangeInvalidCharacters> kRegisterChangeInvalidCharacters;

#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOTextIterator;

// Takes the characters that show an empty .notdef glyph out of texts, and puts adjustments in their place.
class GOVChangeInvalidCharacters final : public GOVClass<GOVChangeInvalidCharacters, GOVDefaultChange> {
 public:
  GOVChangeInvalidCharacters();
  Result ChangeTextBase(GOTextBase& text) override;

 private:
  struct Character {
    std::int32_t string, start, end;
    double adjustment;
  };

  static GTable<Character> FindInvalidCharacters(const GOTextBase& text);
  static void RemoveCharacter(const Character& character, GOTextBase& text);

  static inline const GText kName{473850, "Fix invalid characters (.notdef usage)"};
  static inline const GText kFinding{4310965, "Replaced invalid space character with kerning"};

  GOVWork<GOVCodeMemo<bool>> invalid_;
};

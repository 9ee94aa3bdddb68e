#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "text-editing/edit/GtxPageEdits.h"
#include "text-editing/edit/GtxTextInfo.h"
#include "text-editing/layouts/GtxEditTextLayout.h"

class GOPage;
class GOText;

// What new text looks like where there is none to take after.
struct GtxDefaultTextSettings {
  static GtxDefaultTextSettings& Get();

  double fontSize = 12, leading = 13.2;
  // A text object for the character, or null; without a factory there is none.
  std::function<std::unique_ptr<GOText>(const GString& character, GOPage& page)> makeText;
};

// One run of a page's text that can be edited: a glyph for each text object, which must hold one character each (split
// them first), a caret, a selection, and the layout that places the glyphs. Editing changes the glyphs at once and the
// page when the edits are applied; the page must not change otherwise meanwhile.
class GtxEditText : public GNonCopyable {
 public:
  // With `isInOrder` the texts are in reading order, else the layout sorts them. The matrix is that of the page as
  // displayed.
  GtxEditText(const std::vector<GtxTextInfo>& texts, std::unique_ptr<GtxEditTextLayout> layout,
              const GMatrix& pageMatrix, bool isInOrder, bool updateBox = false);

  GtxGlyphs& GetGlyphs() { return glyphs_; }
  const GtxGlyphs& GetGlyphs() const { return glyphs_; }
  GtxEditTextLayout& GetLayout() const { return *layout_; }

  // Indices of glyphs.
  struct Selection {
    std::int32_t start, end;
  };
  std::int32_t GetCaret() const { return caret_; }
  const Selection& GetSelection() const { return selection_; }
  void Select(std::int32_t start, std::int32_t end) { selection_ = {start, end}, caret_ = end; }

  // The new glyph gets the index, and the caret moves behind it. It looks like the text there, and clips where that
  // does. An empty text takes the usual look, at the end of the page that is given. False, and nothing changes, when
  // the font there can't show the character, and where there is neither text nor a page and a factory.
  bool InsertCharacter(const GString& character, std::int32_t index, GtxPageEdits& edits, GOPage* page = nullptr);
  void DeleteGlyphs(std::int32_t first, std::int32_t last, GtxPageEdits& edits);
  // After all other changes: puts everything in its place.
  void Reflow(GtxPageEdits& edits);
  // Leaves the texts on the page, joined to lines, and forgets them.
  void ClearText(GtxPageEdits& edits);
  void ChangeLayoutType(GtxLayoutKind kind, GtxAlignment alignment);

  // Along the baseline; negative when it points back. That of words comes on top of that of characters.
  double GetCharSpacingValue() const;
  double GetWordSpacingValue() const;
  // The size that covers the longest stretch of text.
  double GetDominantFontSize() const;
  std::int32_t FindNearestGlyph(std::int32_t first, std::int32_t last, const GPoint& point) const;
  // One for each line of the range, as high as the highest glyph of the text.
  std::vector<GQuad> GetRangeQuads(std::int32_t first, std::int32_t last) const;

  // For layouts: makes glyphs of the wide gaps in lines, and spacing of the others.
  void InsertEmptySpaceGlyphs();

 private:
  static GtxGlyph MakeGlyph(const GtxTextInfo& info);
  GOTextBase* FindStyleSource(std::int32_t index) const;
  bool InsertFirstCharacter(const GString& character, std::int32_t index, GtxPageEdits& edits, GOPage& page);
  bool InsertGlyph(GOTextBase& text, std::int32_t index);
  double MeasureAlong(const GPoint& vector) const;

  GtxGlyphs glyphs_;
  std::unique_ptr<GtxEditTextLayout> layout_;
  std::int32_t caret_ = GtxGlyphs::kNone;
  Selection selection_{GtxGlyphs::kNone, GtxGlyphs::kNone};
};

// Keeps caret and selection at their glyphs while line breaks come and go.
class GtxCaretKeeper {
 public:
  explicit GtxCaretKeeper(GtxEditText& text);
  GtxCaretKeeper(const GtxCaretKeeper&) = delete;
  GtxCaretKeeper& operator=(const GtxCaretKeeper&) = delete;
  ~GtxCaretKeeper();

 private:
  GtxEditText& text_;
  const GtxGlyph *start_, *end_;
};

#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "FontLayer/cmaps/GFCMap.h"
#include "FontLayer/fonts/GFGlyphRef.h"

class GOFontResource;
class GOSimpleFontResource;
class GOTextBase;
class GOType0FontResource;
class GString;

// Walks the glyphs of a text, which stays alive and unchanged meanwhile:
//   for (GOTextIterator glyph(text); glyph.Next();) Use(glyph.GetCharCode());
// A point of a glyph comes to its place in the content through GetFontMatrix, then GetGlyphMatrix, then the text's own
// GetMatrix. A walk that asks for no box, outline or status needs only the font's widths. A text without a font has no
// glyphs. What the font throws passes on.
class GOTextIterator {
 public:
  explicit GOTextIterator(const GOTextBase& text);
  // What a walk would meet, without asking the font for more than how to cut strings into codes.
  static std::int32_t CountGlyphs(const GOTextBase& text);
  // As if the text had another text matrix.
  GOTextIterator(const GOTextBase& text, const GMatrix& textMatrix);
  GOTextIterator(const GOTextIterator&) = delete;
  GOTextIterator& operator=(const GOTextIterator&) = delete;
  ~GOTextIterator();

  // To the first glyph, then to the next; false when none is left. The rest describes the glyph it stands on.
  bool Next();

  const GCharCode& GetCharCode() const { return code_; }
  // The glyph in the font program; of a composite font the CID. -1 when the encoding does not tell.
  std::int32_t GetGlyphIndex() const;
  // A GFEncoding::GlyphState: present, unknown (there is no font program) or missing.
  std::int32_t GetGlyphStatus() const;
  // False, and an empty text, when the code has no known meaning.
  bool GetText(GString& text) const;
  // Whether a string up to here could not be cut into whole codes; its rest is passed over. Ask after the walk too.
  bool HasDecodingError() const { return decodingError_; }

  // The string of the text that holds the code (-1 before the first), and where the code starts in it.
  std::int32_t GetStringIndex() const { return stringIndex_; }
  std::int32_t GetByteOffset() const { return byteOffset_; }
  // The adjustment before the glyph, as a number of TJ: 0 for all but the first glyph of a string.
  double GetDisplacement() const { return displacement_; }
  // The horizontal advance at a font size of 1, without any spacing.
  double GetGlyphWidth() const { return width_; }
  // In vertical writing, at a font size of 1: the advance (downwards is negative) and the point of the glyph that
  // stands on the line. Else 0.
  double GetVerticalAdvance() const;
  GPoint GetOrigin() const;

  // In glyph space. None where the glyph has no outline and the font doesn't state its size.
  const std::optional<GRect>& GetGlyphBox() const;
  // For a glyph without a box: its advance along the line, one high at a font size of 1. GetGlyphMatrix places it.
  GRect GetPieceOfLine() const { return {0, 0, width_, 1}; }
  // In glyph space, and valid until Next. Empty for a space; that of glyph 0 for a code which the program lacks, as
  // viewers draw it. Null for what else a font without a program shows, and for Type 3 fonts.
  const GPathData* GetGlyphOutline() const;

  // From glyph space to text space.
  const GMatrix& GetFontMatrix() const { return fontMatrix_; }
  // Font size, horizontal scaling, rise, the origin in vertical writing, and the text matrix.
  GMatrix GetGlyphMatrix() const;
  // At the start of the glyph. After Next has said false: where the text ends.
  const GMatrix& GetTextMatrix() const { return textMatrix_; }

 private:
  bool EnterNextString();
  void ReadGlyph();
  void LeaveGlyph();
  void Move(double distance);

  const GOTextBase& text_;
  GOFontResource* font_;
  GOSimpleFontResource* simple_ = nullptr;
  GOType0FontResource* composite_ = nullptr;
  GFCMapCID cmap_;
  bool vertical_ = false;
  double fontSize_, charSpacing_, wordSpacing_, horizontalScaling_, rise_;
  GMatrix fontMatrix_;
  GMatrix textMatrix_;

  std::int32_t stringIndex_ = -1;
  std::string_view string_;
  GTable<GCharCode> codes_;  // of a composite font's string
  std::int32_t codeIndex_ = 0;
  std::int32_t codeCount_ = 0;
  bool decodingError_ = false;

  bool onGlyph_ = false;
  GCharCode code_;
  std::int32_t cid_ = 0;
  std::int32_t byteOffset_ = -1;
  double displacement_ = 0;
  double width_ = 0;
  mutable std::optional<GRect> box_;
  mutable bool hasBox_ = false;    // whether the font was asked
  mutable GCharCode outlineCode_;  // whose glyph outlineGlyph_ is
  mutable GFGlyphRef outlineGlyph_;
};

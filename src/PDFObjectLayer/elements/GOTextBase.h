#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/elements/GOTextImp.h"
#include "PDFObjectLayer/state/GOStateRef.h"
#include "PDFObjectLayer/state/GOTextState.h"

class GOCloneStrategy;
class GOFontResource;
class GOGraphicsState;
class GOLineState;
class GOVisitor;
class GString;

// The shape of a text, painted (GOText) or clipping (GOClipText): strings of character codes in one font and one text
// state, shown one after the other from one text matrix. It is a view of its content object, which has the matrix, the
// selection and the rest. Font, size and spacing come from GOTextAccess; single glyphs from GOTextIterator. Every
// setter changes this text alone and marks its content as modified. What measures glyphs loads the font's program.
class GOTextBase : public GOTextAccess<GOTextBase> {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObjectTypeSet::Of(GOObjectKind::kTextBase);

  // Why a text could not take another font.
  enum FontError : std::int32_t {
    kNoFontError = 0,
    kMissingMetrics = 1,  // the font lacks a glyph, or has no program
    kCodesToUnicode = 2,
    kUnicodeToCodes = 3,
    kWidthChanged = 4,
  };

  GOTextBase& operator=(const GOTextBase&) = delete;

  virtual GOContentObject& AsContentObject() = 0;
  const GOContentObject& AsContentObject() const { return const_cast<GOTextBase*>(this)->AsContentObject(); }
  // Those of the content object. The matrix is the one at the time of painting.
  virtual const GOObjectTypeSet& GetTypeMask() const = 0;
  virtual void Accept(GOVisitor& visitor) = 0;
  virtual const GMatrix& GetMatrix() const = 0;
  virtual void SetMatrix(const GMatrix& matrix) = 0;

  // Strings: the bytes that Tj or one member of a TJ array shows. A view is valid until the next change, and empty for
  // an index out of range.
  std::int32_t GetStringCount() const { return strings_.GetStringCount(); }
  std::string_view GetString(std::int32_t index) const { return strings_.GetString(index); }
  // Empty strings are added until the index exists.
  void SetString(std::int32_t index, std::string_view codes) { ChangeStrings().SetString(index, codes); }
  void AppendString(std::string_view codes) { ChangeStrings().AppendString(codes, GetTextMatrix()); }
  void AppendStringAfterAdjustment(std::string_view codes, double adjustment);
  // With the adjustment before it; what follows moves up.
  void RemoveStringAt(std::int32_t index) { ChangeStrings().RemoveStringAt(index); }
  // All strings in one.
  GBuffer CollectCodes() const { return GBuffer(strings_.GetCodes()); }
  // False for a text that shows nothing. It stays in its content, but visitors don't meet it.
  bool HasCodes() const { return !strings_.GetCodes().empty(); }
  // False, and the text is left as it is, when a code has no known meaning.
  bool GetUnicodeText(GString& text) const;
  // Of the codes that the strings can be cut into, whatever else is wrong with the font.
  std::int32_t GetGlyphCount() const;

  // Adjustments are the numbers of TJ: thousandths of the font size, and a positive one moves back. Number i stands
  // before string i; one more, which moves nothing, follows the last string. Out of range they are 0, and stay so.
  double GetAdjustment(std::int32_t index) const { return strings_.GetAdjustment(index); }
  void SetAdjustment(std::int32_t index, double adjustment) { ChangeStrings().SetAdjustment(index, adjustment); }
  // Adds to the last one, which the next appended string comes after.
  void AddAdjustment(double adjustment) { ChangeStrings().AddAdjustment(adjustment); }
  // Adds one before a byte of a string, which is split when that lies inside it.
  void InsertAdjustmentAt(std::int32_t index, std::int32_t byteOffset, double adjustment);

  // See GOTextImp.
  std::uint64_t GetTextObject() const { return strings_.GetTextObject(); }
  std::int32_t GetPlaceInTextObject() const { return strings_.GetPlaceInTextObject(); }
  // At the start of the first string.
  const GMatrix& GetTextMatrix() const { return strings_.GetTextMatrix(); }
  void SetTextMatrix(const GMatrix& matrix) { ChangeStrings().SetTextMatrix(matrix); }

  // The text state as a whole. SetTextState takes it from a graphics state; ApplyToGraphicsState puts it there, with
  // the matrix. A GOText takes and gives all its state by these.
  const GOStateRef<GOTextState>& GetTextState() const { return textState_; }
  GOTextState& ChangeTextState();
  virtual void SetTextState(const GOGraphicsState& state);
  virtual void ApplyToGraphicsState(GOGraphicsState& state) const;
  // Spacing as a fraction of the font size.
  double GetCharSpacingPerFontSize() const { return GetCharSpacing() / GetFontSize(); }
  void SetCharSpacingPerFontSize(double fraction) { SetCharSpacing(fraction * GetFontSize()); }
  double GetWordSpacingPerFontSize() const { return GetWordSpacing() / GetFontSize(); }
  void SetWordSpacingPerFontSize(double fraction) { SetWordSpacing(fraction * GetFontSize()); }
  bool IsVertical() const;

  // Sizes in the space of the content, through the text matrix and the matrix. The font size keeps its sign.
  double GetRenderedFontSize() const;
  // Scales the text matrix about the start of the text; a text of size 0 stays as it is.
  void SetRenderedFontSize(double size);
  double GetRenderedCapHeight() const;

  // Around the boxes of all glyphs, along the text's own axes, in the space of the content. When nothing is painted all
  // corners lie at the start of the text. None where a glyph has no outline and the font doesn't state its size.
  std::optional<GQuad> GetExtentQuad() const;
  // The extent; where that is unknown the line of the text, one font size high: enough to point at it.
  GQuad GetRoughQuad() const;
  // Of the extent, and unbounded without one; a GOText adds its stroke.
  virtual GRect GetBounds(GOBoundsMode mode) const;
  // From the origin of the first glyph to the end of the last one's advance, in the space of the content. False for a
  // text without glyphs.
  bool GetBaseline(GPoint& start, GPoint& end) const;
  // Whether a glyph meets a quad in the space of the content: as a GOText paints it, and of a clip its outline.
  virtual bool IntersectsQuad(const GQuad& quad) const { return IntersectsQuadEx(quad, false); }
  // The outlines, drawn one unit wide, and with `interior` their inside too. Glyphs without one count by their box, and
  // those of unknown size by their piece of the line.
  bool IntersectsQuadEx(const GQuad& quad, bool interior) const;
  // The same for glyphs that are filled and stroked as told; `stroke` may be null.
  bool GlyphsMeetQuad(const GQuad& quad, bool filled, const GOLineState* stroke) const;

  // Shows the same characters in another font. On false nothing has changed. A width that changes by more than five
  // units gives kWidthChanged, and true unless `revertOnWidthChange`.
  bool ReplaceFontFull(const GSharedObject<GOFontResource>& font, bool ignoreMissingMetrics, bool revertOnWidthChange,
                       FontError& error);
  bool ReplaceFontChecked(const GSharedObject<GOFontResource>& font, bool ignoreMissingMetrics, FontError& error) {
    return ReplaceFontFull(font, ignoreMissingMetrics, false, error);
  }
  bool ReplaceFont(const GSharedObject<GOFontResource>& font, FontError& error) {
    return ReplaceFontFull(font, false, false, error);
  }
  // For users; empty for no error.
  static GString GetFontErrorText(FontError error);
  // For a font with an Identity CMap that names a character collection: whether this text reads otherwise when its
  // codes are read without the ToUnicode CMap, so that the name of the collection is wrong.
  bool CheckIdentityCodes() const;

  // The step of Accept that shows the font to a visitor that wants fonts or their glyphs, and takes its replacement.
  void ProcessFontResource(GOVisitor& visitor);

 protected:
  GOTextBase(GOTextImp strings, const GOStateRef<GOTextState>& state);
  GOTextBase(std::string_view codes, const GSharedObject<GOFontResource>& font);
  GOTextBase(const GOTextBase& source);
  GOTextBase(const GOTextBase& source, GOCloneStrategy& strategy);
  ~GOTextBase();

  // What the font lacks becomes its default code.
  static GBuffer Encode(const GString& text, const GSharedObject<GOFontResource>& font);

 private:
  static constexpr std::int32_t kNotCounted = -1;

  GOTextImp& ChangeStrings();
  void OnModified();
  std::optional<GRect> MeasureGlyphs() const;
  GQuad PlaceExtent(const GRect& extent) const;

  GOTextImp strings_;
  GOStateRef<GOTextState> textState_;
  mutable std::optional<GRect> extent_;  // before the text matrix
  mutable std::int32_t glyphCount_ = kNotCounted;
  mutable bool hasExtent_ = false;
};

#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GEncoding.h"
#include "FontLayer/cmaps/GFCMap.h"
#include "FontLayer/fonts/GFFont.h"

// How the strings of a font are read: into character codes, and these into glyphs, glyph names and Unicode text. A
// GString can carry it like any other encoding. Font and ToUnicode CMap are optional; the CMap counts before what the
// encoding itself knows. "Units" are 16-bit Unicode units in host order.
class GFEncoding : public GEncoding {
 public:
  enum GlyphState : std::int32_t { kGlyphPresent = 0, kGlyphUnknown = 1, kGlyphMissing = 2 };

  std::int32_t ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const override;
  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override;
  bool GetGlyphName(const GCharCode& code, GBuffer& name) const override;
  void GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const override;
  // "GFEncoding", and the name of the class.
  bool HasName(const GBuffer& name) const override;

  virtual GSharedObject<GFEncoding> Clone() const = 0;
  // Back to the state of a new object, without font and ToUnicode CMap.
  virtual void Reset();
  virtual void SetFont(const GFFont& font);
  virtual void ClearFont();

  // Says that the program, now and after SetFont, is not the one that the codes were written for. What it has under
  // another name or number is then found by its character, and a character that it lacks has no glyph.
  virtual void SetForeignProgram(bool foreign) { isForeign_ = foreign; }
  bool HasForeignProgram() const { return isForeign_; }

  // False when the bytes do not end with a whole code.
  virtual bool SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const = 0;
  // True when the bytes are exactly one code.
  virtual bool GetSingleCode(const GBuffer& bytes, GCharCode& code) const;
  virtual void AppendCode(const GCharCode& code, GBuffer& bytes) const;
  // Glyph 0 for a code without a glyph; false without a font.
  virtual bool FindGlyph(const GCharCode& code, GFGlyphRef& glyph) const;
  // The same, but 700050 instead of false.
  virtual GFGlyphRef GetGlyph(const GCharCode& code) const;
  virtual bool GetGlyphID(const GCharCode& code, std::int32_t& gid) const = 0;
  virtual bool GetCodeForGlyphID(std::int32_t gid, GCharCode& code) const = 0;
  // Missing: the font has no glyph for the code, or cannot load it. Unknown: there is no font.
  std::int32_t CheckGlyph(const GCharCode& code) const;
  virtual void GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const = 0;
  // 0 horizontal, 1 vertical.
  virtual std::int32_t GetWritingMode() const;
  // What the encoding itself knows, without the ToUnicode CMap.
  virtual bool MapCodeToUnicode(const GCharCode& code, GBuffer& units) const = 0;
  virtual bool MapUnicodeToCode(std::uint16_t unit, GBuffer& bytes) const = 0;
  // The same for two units that are one character, such as a rare ideograph.
  virtual bool MapPairToCode(const GCharCode&, GBuffer&) const { return false; }
  virtual bool MapCodeToGlyphName(const GCharCode& code, GBuffer& name) const = 0;
  virtual void MapGlyphNameToCode(const GBuffer& name, GCharCode& code) const = 0;
  virtual std::int32_t ConvertFromSameClass(const GBuffer& source, const GFEncoding& sourceEncoding,
                                            GBuffer& out) const = 0;
  // The code to write for a character that the encoding lacks.
  virtual bool GetDefaultCode(GCharCode& code) const = 0;
  virtual std::uint16_t GetReplacementCharacter() const;
  // Replaces codes by those of the glyphs' forms for vertical text.
  virtual void AdjustCodesForWritingMode(GBuffer& bytes) const;

  bool HasFont() const { return !font_.IsEmpty(); }
  // 700021 when there is none.
  const GFFont& GetFont() const;
  bool QueryFont(GFFont& font) const;
  bool HasToUnicodeCMap() const { return !toUnicode_.IsEmpty(); }
  bool QueryToUnicodeCMap(GFCMapUnicode& cmap) const;
  void SetToUnicodeCMap(const GFCMapUnicode& cmap) { toUnicode_ = cmap; }
  void ClearToUnicodeCMap() { toUnicode_ = GFCMapUnicode(); }

  // One code to its text; false, and "?", when it has none.
  bool CodeToUnicode(const GCharCode& code, GBuffer& units) const;
  // One unit to the bytes of its code; false, and the default code, when it has none.
  bool UnicodeToCode(std::uint16_t unit, GBuffer& bytes) const;
  // Replaces the bytes by the default code.
  bool AppendDefaultCode(GBuffer& bytes) const;
  void AppendCodes(const GTable<GCharCode>& codes, GBuffer& bytes) const;
  // ConvertFrom without the short ways for encodings of one class.
  std::int32_t ConvertFromOther(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const;
  // 2 white space, 0 another character, 1 when that cannot be told.
  std::int32_t IsWhitespaceCode(const GCharCode& code) const;
  // Whether nothing shows, whatever font stands in. Some ToUnicode CMaps hide letters by calling them spaces.
  bool IsBlankInAnyFont(const GCharCode& code) const;

 protected:
  GFEncoding() = default;
  GFEncoding(const GFEncoding&) = default;

  // The first glyph name of the character that the font has, or just the first; empty when there is none.
  void FindGlyphName(std::uint16_t unit, GBuffer& name) const;
  // What the ToUnicode CMap says; false without one. The code's bytes are exactly one code of this encoding.
  bool FindMappedText(const GCharCode& code, GBuffer& units) const;
  bool FindMappedCode(std::uint16_t unit, GBuffer& bytes) const;

 private:
  bool AppendText(GBuffer& units, GBuffer& out) const;
  std::int32_t ConvertByGlyphs(const GBuffer& source, const GFEncoding& other, GBuffer& out) const;

  GFFont font_;
  GFCMapUnicode toUnicode_;
  bool isForeign_ = false;
};

#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "FontLayer/encodings/GFEncoding.h"

// The base encoding of a font that is read by its own.
inline constexpr std::string_view kBuiltInEncodingName = "BuiltInEncoding";

class GSimpleEncoding;

// Encoding of fonts with one-byte codes: a base encoding by its PDF name, and differences from it. Besides the PDF
// names there are "StandardEncoding", "SymbolEncoding", "ZapfDingbatsEncoding", "NoEncoding" and "BuiltInEncoding", the
// font's own. Until Reset, SetFont, ClearFont or SetBaseEncodingName ran there is no base encoding.
class GFEncodingSimple : public GFEncoding {
 public:
  using Differences = GDict<std::uint8_t, GBuffer>;

  GFEncodingSimple();
  GFEncodingSimple(const GFEncodingSimple& other);

  const GBuffer& GetName() const override;  // "GFEncodingSimple"
  GSharedObject<GFEncoding> Clone() const override;
  void Reset() override;
  void SetFont(const GFFont& font) override;
  void ClearFont() override;
  void SetForeignProgram(bool foreign) override;
  bool SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const override;
  bool GetGlyphID(const GCharCode& code, std::int32_t& gid) const override;
  bool GetCodeForGlyphID(std::int32_t gid, GCharCode& code) const override;
  void GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const override;
  bool MapCodeToUnicode(const GCharCode& code, GBuffer& units) const override;
  bool MapUnicodeToCode(std::uint16_t unit, GBuffer& bytes) const override;
  bool MapCodeToGlyphName(const GCharCode& code, GBuffer& name) const override;
  void MapGlyphNameToCode(const GBuffer& name, GCharCode& code) const override;
  std::int32_t ConvertFromSameClass(const GBuffer& source, const GFEncoding& sourceEncoding,
                                    GBuffer& out) const override;
  bool GetDefaultCode(GCharCode& code) const override;

  bool FindGlyphForByte(std::uint8_t byte, GFGlyphRef& glyph) const;
  GFGlyphRef GetGlyphForByte(std::uint8_t byte) const;  // 700050 when there is none
  bool FindGlyphForGlyphName(const GBuffer& name, GFGlyphRef& glyph) const;
  GFGlyphRef GetGlyphForGlyphName(const GBuffer& name) const;  // 700050 when there is none
  bool GetByteForGlyphName(const GBuffer& name, std::uint8_t& byte) const;
  bool GetGlyphNameForByte(std::uint8_t byte, GBuffer& name) const;
  // Whether the glyph name of the code tells its text, too. Where a TrueType program encodes itself, the name only
  // follows from a table that subsets fill as they like: a letter without a name that everybody knows seems to be
  // another one.
  bool NamesText(const GCharCode& code, const GBuffer& name) const;

  // The name of the code's glyph, when `copy` is this PostScript font once more, as a subset and the whole are, and has
  // that glyph. It shows the same there, whatever text the code stands for: in TeX's fonts "phi" is not the letter that
  // has this name elsewhere. False for the spaces and hyphens that share the glyph of the usual ones.
  bool GetGlyphNameInCopy(const GCharCode& code, const GFFont& copy, GBuffer& name) const;

  const GBuffer& GetBaseEncodingName() const { return baseName_; }
  void SetBaseEncodingName(const GBuffer& name);
  const Differences& GetDifferences() const { return differences_; }
  bool HasDifferences() const { return !differences_.IsEmpty(); }
  void SetDifference(std::uint8_t code, const GBuffer& name);
  void RemoveDifference(std::uint8_t code);
  bool GetDifferenceGlyphName(std::uint8_t code, GBuffer& name) const;

  // Another encoding that finds the glyphs, while this one still tells names and texts. It gets this one's font.
  const GSharedObject<GFEncodingSimple>& GetDelegate() const { return delegate_; }
  void SetDelegate(const GSharedObject<GFEncodingSimple>& encoding);
  // Says that the font is ZapfDingbats or stands for it, so that "a1" to "a206" are signs and no mere numbers.
  void SetNamesDingbats(bool namesDingbats) { namesDingbats_ = namesDingbats; }
  bool NamesDingbats() const { return namesDingbats_ || baseName_ == "ZapfDingbatsEncoding"; }
  // See GFFont; 2 at first.
  std::int32_t GetGlyphLookupMode() const { return lookupMode_; }
  void SetGlyphLookupMode(std::int32_t mode);

 private:
  void InvalidateCaches();
  bool FindGlyphOfName(const GCharCode& code, const GBuffer& name, std::int32_t& gid) const;
  void SelectBaseEncoding();

  GBuffer baseName_;
  GSharedObject<const GEncoding> base_;
  Differences differences_;
  std::vector<std::int32_t> builtIn_;  // glyphs by code
  GSharedObject<GFEncodingSimple> delegate_;
  std::int32_t lookupMode_ = 2;
  bool namesDingbats_ = false;
  mutable GDict<std::int32_t, std::uint8_t> codesByGlyph_;
  mutable bool hasCodesByGlyph_ = false;
  mutable std::array<GFGlyphRef, 256> glyphs_;
};

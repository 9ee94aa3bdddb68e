/*
 * Combines a writing mode, fixed at construction, with an optional CMap that goes before the
 * font's own lookup when glyphs are sought. Neither changes how text turns into codes. Finding
 * glyphs or going back from them also needs a font and fails until one is set.
 */
#pragma once

#include "FontLayer/encodings/GFEncoding.h"

// Encoding of Unicode text that is to be shown with a font: the codes are 16-bit units, in strings in host order.
class GFEncodingUnicode final : public GFEncoding {
 public:
  // With 1, glyphs of TrueType fonts are replaced by their vertical forms; other values are
  // reported by GetWritingMode but leave the glyphs alone.
  explicit GFEncodingUnicode(std::int32_t writingMode) : writingMode_(writingMode) {}

  // When set, its CIDs count as glyph indexes.
  void SetCMap(const GFCMapCID& cmap) { cmap_ = cmap; }

  std::int32_t ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const override;
  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override;
  const GBuffer& GetName() const override;  // "GFEncodingUnicode"
  void PrepareString(GBuffer& bytes) const override;
  std::int32_t CStringLength(const char* text) const override;
  GSharedObject<GFEncoding> Clone() const override;
  bool SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const override;
  void AppendCode(const GCharCode& code, GBuffer& bytes) const override;
  bool GetGlyphID(const GCharCode& code, std::int32_t& gid) const override;
  bool GetCodeForGlyphID(std::int32_t gid, GCharCode& code) const override;
  void GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const override;
  std::int32_t GetWritingMode() const override { return writingMode_; }
  bool MapCodeToUnicode(const GCharCode& code, GBuffer& units) const override;
  bool MapUnicodeToCode(std::uint16_t unit, GBuffer& bytes) const override;
  bool MapCodeToGlyphName(const GCharCode& code, GBuffer& name) const override;
  void MapGlyphNameToCode(const GBuffer& name, GCharCode& code) const override;
  std::int32_t ConvertFromSameClass(const GBuffer& source, const GFEncoding& sourceEncoding,
                                    GBuffer& out) const override;
  bool GetDefaultCode(GCharCode& code) const override;

 private:
  // While it is empty, glyphs come from the font's Unicode lookup alone.
  GFCMapCID cmap_;
  std::int32_t writingMode_;
};

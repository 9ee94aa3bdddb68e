#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/text/GEncoding.h"

template <class T>
class GTable;

// The pivot of all conversions: 16-bit units in host order, without mark or terminator. It also owns the character data
// that encodings and fonts ask: code tables of the fixed single-byte sets, the glyph list and substitute characters.
class GUnicodeEncoding final : public GEncoding {
 public:
  static const GUnicodeEncoding* GetInstance();

  std::int32_t ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const override;
  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override;
  std::int32_t ToMacRoman(const GBuffer& source, GBuffer& out) const override;
  std::int32_t ToASCII(const GBuffer& source, GBuffer& out) const override;
  std::int32_t ToWinAnsi(const GBuffer& source, GBuffer& out) const override;
  std::int32_t ToCustom(const GBuffer& source, const GCustomEncoding& target, GBuffer& out) const override;
  std::int32_t ToPDFDoc(const GBuffer& source, GBuffer& out) const override;
  bool GetGlyphName(const GCharCode& code, GBuffer& name) const override;
  void GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const override;
  const GBuffer& GetName() const override;
  void PrepareString(GBuffer& bytes) const override;
  std::int32_t CStringLength(const char* text) const override;

  // Every glyph name of the character, the preferred one first.
  void GetGlyphNames(const GCharCode& code, GTable<GBuffer>& names) const;
  // A character to try where a font lacks the one given.
  bool GetSubstituteCode(const GCharCode& code, GCharCode& substitute) const;
  // Composes the units (normalisation form C) in place.
  void Normalize(GBuffer& units) const;
};

// 256 Unicode values by code, 0 where the set has no character.
const std::uint16_t* GGetMacRomanCodeTable();
const std::uint16_t* GGetWinAnsiCodeTable();
const std::uint16_t* GGetPDFDocCodeTable();

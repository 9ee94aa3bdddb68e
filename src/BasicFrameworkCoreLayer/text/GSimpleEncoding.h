#pragma once

#include <array>
#include <bitset>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/text/GEncoding.h"

// Single-byte encoding: for each of 256 codes a glyph name and a Unicode value, either of which may be absent. Each
// name and each value keeps the first code that it was given.
class GSimpleEncoding : public GCustomEncoding {
 public:
  explicit GSimpleEncoding(const GBuffer& name) : name_(name) {}

  // Stores the name when it is not empty or `force` is set, and the Unicode value when that is not empty.
  void SetCode(std::uint8_t code, const GBuffer& glyphName, const GCharCode& unicode, bool force);
  void SetGlyphName(std::uint8_t code, const GBuffer& glyphName) { SetCode(code, glyphName, GCharCode(), false); }
  void SetGlyphNameAndUnicode(std::uint8_t code, const GBuffer& glyphName, std::uint16_t unicode) {
    SetCode(code, glyphName, GCharCode(unicode), false);
  }
  void SetUnicode(std::uint8_t code, std::uint16_t unicode) { SetCode(code, GBuffer(), GCharCode(unicode), false); }
  bool HasCode(std::uint8_t code) const;

  std::int32_t ToUnicode(const GBuffer& source, GBuffer& out) const override;
  std::int32_t FromUnicode(const GBuffer& units, GBuffer& out) const override;
  bool GetGlyphName(const GCharCode& code, GBuffer& name) const override;
  void GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const override;
  const GBuffer& GetName() const override { return name_; }

 protected:
  // Fills the codes from the constant tables; without units the glyph names tell the Unicode values.
  void SetCodes(const std::uint16_t (&glyphs)[256], const std::uint16_t* units);
  // The code to write for a character that reading never gives.
  void SetCodeToWrite(std::uint16_t unicode, std::uint8_t code);

 private:
  GBuffer name_;
  std::array<GBuffer, 256> glyphNames_;
  std::bitset<256> hasGlyphName_;
  std::array<std::uint16_t, 256> units_{};    // 0: no Unicode value, or one of the others
  GDict<std::uint8_t, GBuffer> otherValues_;  // several units, or U+0000
  GDict<GBuffer, std::uint8_t> codeByGlyphName_;
  GDict<std::uint16_t, std::uint8_t> codeByUnit_;
  std::array<std::uint8_t, 256> codeByLowUnit_{};  // the same for the common characters, where not 0
};

class GStandardEncoding final : public GSimpleEncoding {
 public:
  GStandardEncoding();
  static const GStandardEncoding* GetInstance();
};

// Reads 0xA0 and 0xAD as space and hyphen, as fonts show them, but also writes U+00A0 and U+00AD there.
class GWinAnsiEncoding final : public GSimpleEncoding {
 public:
  GWinAnsiEncoding();
  static const GWinAnsiEncoding* GetInstance();
};

class GMacRomanEncoding final : public GSimpleEncoding {
 public:
  GMacRomanEncoding();
  static const GMacRomanEncoding* GetInstance();
};

class GMacExpertEncoding final : public GSimpleEncoding {
 public:
  GMacExpertEncoding();
  static const GMacExpertEncoding* GetInstance();
};

class GPDFDocEncoding final : public GSimpleEncoding {
 public:
  GPDFDocEncoding();
  static const GPDFDocEncoding* GetInstance();
};

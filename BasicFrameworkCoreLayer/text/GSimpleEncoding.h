#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GEncoding.h"

// Single-byte encoding: for each of 256 codes a glyph name and a Unicode value, either of which may be absent. Each
// name and each value keeps the first code that it was given.
class GSimpleEncoding : public GCustomEncoding {
 public:
  explicit GSimpleEncoding(const GBuffer& name);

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
  GBuffer name_;
  GTable<GBuffer> glyphNames_;
  GTable<std::uint8_t> hasGlyphName_;
  GDict<GBuffer, std::uint8_t> codeByGlyphName_;
  GTable<GBuffer> unicodes_;  // 16-bit units in host order
  GDict<GCharCode, std::uint8_t> codeByUnicode_;
};

class GStandardEncoding final : public GSimpleEncoding {
 public:
  GStandardEncoding();
  static const GStandardEncoding* GetInstance();
};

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

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"

#include "BasicFrameworkCoreLayer/text/CharacterTables.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

void GSimpleEncoding::SetCode(std::uint8_t code, const GBuffer& glyphName, const GCharCode& unicode, bool force) {
  if (force || !glyphName.IsEmpty()) {
    glyphNames_[code] = glyphName;
    hasGlyphName_[code] = true;
    if (!codeByGlyphName_.Contains(glyphName)) codeByGlyphName_.Put(glyphName, code);
  }
  if (unicode.IsEmpty()) return;
  otherValues_.Remove(code);
  units_[code] = unicode.GetLength() <= 2 ? static_cast<std::uint16_t>(unicode.ToNumber()) : 0;
  if (units_[code] == 0) {
    GBuffer units;
    unicode.ToUTF16Buffer(units);
    otherValues_.Put(code, units);
  }
  if (unicode.GetLength() <= 2 && !codeByUnit_.Contains(units_[code])) SetCodeToWrite(units_[code], code);
}

void GSimpleEncoding::SetCodeToWrite(std::uint16_t unicode, std::uint8_t code) {
  codeByUnit_.Put(unicode, code);
  if (unicode < codeByLowUnit_.size()) codeByLowUnit_[unicode] = code;
}

void GSimpleEncoding::SetCodes(const std::uint16_t (&glyphs)[256], const std::uint16_t* units) {
  for (int code = 0; code < 256; ++code) {
    const std::uint16_t glyph = glyphs[code];
    const std::uint16_t unit = units ? units[code] : glyph ? CharacterTables::kGlyphUnits[glyph] : 0;
    SetCode(static_cast<std::uint8_t>(code),
            glyph ? GBuffer::FromLiteral(CharacterTables::GlyphName(glyph)) : GBuffer(),
            unit ? GCharCode(unit) : GCharCode(), false);
  }
}

bool GSimpleEncoding::HasCode(std::uint8_t code) const {
  return hasGlyphName_[code] || units_[code] != 0 || otherValues_.Contains(code);
}

std::int32_t GSimpleEncoding::ToUnicode(const GBuffer& source, GBuffer& out) const {
  std::uint16_t* units = out.SetUnitCount(source.GetLength());
  bool all = true;
  for (const std::uint8_t byte : source) all &= (*units++ = units_[byte]) != 0;
  if (all) return kComplete;

  std::int32_t result = kComplete;
  out.SetLength(0);
  for (const std::uint8_t byte : source) {
    if (units_[byte]) {
      out.AppendUInt16(units_[byte]);
    } else if (const GBuffer* value = otherValues_.Find(byte)) {
      out.AppendBuffer(*value);
    } else {
      out.AppendUInt16(GetReplacementByte());
      result = kReplaced;
    }
  }
  return result;
}

std::int32_t GSimpleEncoding::FromUnicode(const GBuffer& units, GBuffer& out) const {
  const std::int32_t count = units.GetUnitCount();
  out.SetLength(count);
  std::uint8_t* bytes = out.GetWritable();
  std::int32_t result = kComplete;
  for (std::int32_t i = 0; i < count; ++i) {
    const std::uint16_t unit = units.GetUnit(i);
    if (unit < codeByLowUnit_.size() && codeByLowUnit_[unit]) {
      bytes[i] = codeByLowUnit_[unit];
    } else if (const std::uint8_t* code = codeByUnit_.Find(unit)) {
      bytes[i] = *code;
    } else {
      bytes[i] = GetReplacementByte();
      result = kReplaced;
    }
  }
  return result;
}

bool GSimpleEncoding::GetGlyphName(const GCharCode& code, GBuffer& name) const {
  const bool found = code.GetLength() == 1 && hasGlyphName_[*code.Data()];
  name = found ? glyphNames_[*code.Data()] : GBuffer();
  return found;
}

void GSimpleEncoding::GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const {
  const std::uint8_t* found = codeByGlyphName_.Find(name);
  code = found ? GCharCode(*found) : GCharCode();
}

GStandardEncoding::GStandardEncoding() : GSimpleEncoding(GBuffer::FromLiteral("StandardEncoding")) {
  SetCodes(CharacterTables::kStandardGlyphs, nullptr);
}

GWinAnsiEncoding::GWinAnsiEncoding() : GSimpleEncoding(GBuffer::FromLiteral("WinAnsiEncoding")) {
  SetGlyphNameAndUnicode(0x95, GBuffer::FromLiteral("bullet"), 0x2022);  // before the unused codes, which show it too
  SetCodes(CharacterTables::kWinAnsiGlyphs, CharacterTables::kWinAnsiUnits);
  SetCodeToWrite(0x00A0, 0xA0);
  SetCodeToWrite(0x00AD, 0xAD);
}

GMacRomanEncoding::GMacRomanEncoding() : GSimpleEncoding(GBuffer::FromLiteral("MacRomanEncoding")) {
  SetCodes(CharacterTables::kMacRomanGlyphs, CharacterTables::kMacRomanUnits);
  SetCodeToWrite(0x00A0, 0xCA);
}

GMacExpertEncoding::GMacExpertEncoding() : GSimpleEncoding(GBuffer::FromLiteral("MacExpertEncoding")) {
  SetCodes(CharacterTables::kMacExpertGlyphs, nullptr);
}

GPDFDocEncoding::GPDFDocEncoding() : GSimpleEncoding(GBuffer::FromLiteral("PDFDocEncoding")) {
  SetCodes(CharacterTables::kPDFDocGlyphs, CharacterTables::kPDFDocUnits);
}

const GStandardEncoding* GStandardEncoding::GetInstance() { return GGetPermanent<GStandardEncoding>(); }
const GWinAnsiEncoding* GWinAnsiEncoding::GetInstance() { return GGetPermanent<GWinAnsiEncoding>(); }
const GMacRomanEncoding* GMacRomanEncoding::GetInstance() { return GGetPermanent<GMacRomanEncoding>(); }
const GMacExpertEncoding* GMacExpertEncoding::GetInstance() { return GGetPermanent<GMacExpertEncoding>(); }
const GPDFDocEncoding* GPDFDocEncoding::GetInstance() { return GGetPermanent<GPDFDocEncoding>(); }

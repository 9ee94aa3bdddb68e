#include "BasicFrameworkCoreLayer/text/GEncoding.h"

#include <cstring>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

GSharedObject<const GEncoding>& DefaultEncoding() {
  static auto& encoding = *new GSharedObject<const GEncoding>(GASCIIEncoding::GetInstance());
  return encoding;
}

constexpr bool IsASCII(std::uint16_t unit) { return unit >= 0x07 && unit <= 0x7F; }

}  // namespace

const GEncoding* GEncoding::GetDefault() { return DefaultEncoding().Get(); }

void GEncoding::SetDefault(const GEncoding* encoding) {
  DefaultEncoding() = GSharedObject<const GEncoding>(encoding ? encoding : GASCIIEncoding::GetInstance());
}

std::int32_t GEncoding::ToMacRoman(const GBuffer& source, GBuffer& out) const {
  GBuffer units;
  const std::int32_t read = ToUnicode(source, units);
  return read == kInvalid ? read : read | GUnicodeEncoding::GetInstance()->ToMacRoman(units, out);
}

std::int32_t GEncoding::ToASCII(const GBuffer& source, GBuffer& out) const {
  GBuffer units;
  const std::int32_t read = ToUnicode(source, units);
  return read == kInvalid ? read : read | GUnicodeEncoding::GetInstance()->ToASCII(units, out);
}

std::int32_t GEncoding::ToWinAnsi(const GBuffer& source, GBuffer& out) const {
  GBuffer units;
  const std::int32_t read = ToUnicode(source, units);
  return read == kInvalid ? read : read | GUnicodeEncoding::GetInstance()->ToWinAnsi(units, out);
}

std::int32_t GEncoding::ToCustom(const GBuffer& source, const GCustomEncoding& target, GBuffer& out) const {
  GBuffer units;
  const std::int32_t read = ToUnicode(source, units);
  return read == kInvalid ? read : read | target.FromUnicode(units, out);
}

std::int32_t GEncoding::ToPDFDoc(const GBuffer& source, GBuffer& out) const {
  GBuffer units;
  const std::int32_t read = ToUnicode(source, units);
  return read == kInvalid ? read : read | GUnicodeEncoding::GetInstance()->ToPDFDoc(units, out);
}

std::int32_t GEncoding::CStringLength(const char* text) const { return static_cast<std::int32_t>(std::strlen(text)); }

std::int32_t GCustomEncoding::ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const {
  GBuffer units;
  std::int32_t result = sourceEncoding.ToUnicode(source, units);
  if (result == kInvalid) {
    out.SetLength(0);
  } else {
    const std::int32_t written = FromUnicode(units, out);
    if (result == kComplete) result = written;
  }
  if (result == kComplete) return result;

  // Characters that Unicode cannot carry may still share a glyph name, but then all of the text must convert that way.
  const bool wide = &sourceEncoding == GUnicodeEncoding::GetInstance();
  const std::int32_t count = wide ? source.GetUnitCount() : source.GetLength();
  GBuffer byName, name;
  for (std::int32_t i = 0; i < count; ++i) {
    GCharCode code = wide ? GCharCode(source.GetUnit(i)) : GCharCode(source[i]);
    if (!sourceEncoding.GetGlyphName(code, name)) return result;
    GetCodeForGlyphName(name, code);
    if (code.IsEmpty()) return result;
    byName.AppendView(code.View());
  }
  out = std::move(byName);
  return kComplete;
}

const GASCIIEncoding* GASCIIEncoding::GetInstance() { return GGetPermanent<GASCIIEncoding>(); }

std::int32_t GASCIIEncoding::ConvertFrom(const GBuffer& source, const GEncoding& sourceEncoding, GBuffer& out) const {
  return sourceEncoding.ToASCII(source, out);
}

std::int32_t GASCIIEncoding::ToUnicode(const GBuffer& source, GBuffer& out) const {
  std::uint16_t* units = out.SetUnitCount(source.GetLength());
  bool all = true;
  for (const std::uint8_t byte : source) {
    const bool known = IsASCII(byte);
    *units++ = known ? byte : GetReplacementByte();
    all &= known;
  }
  return all ? kComplete : kReplaced;
}

bool GASCIIEncoding::GetGlyphName(const GCharCode& code, GBuffer& name) const {
  if (code.GetLength() == 1 && IsASCII(*code.Data())) {
    return GUnicodeEncoding::GetInstance()->GetGlyphName(GCharCode(std::uint16_t{*code.Data()}), name);
  }
  name = GBuffer();
  return false;
}

void GASCIIEncoding::GetCodeForGlyphName(const GBuffer& name, GCharCode& code) const {
  GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, code);
  const std::uint32_t unit = code.ToNumber();
  code = IsASCII(static_cast<std::uint16_t>(unit)) ? GCharCode(static_cast<std::uint8_t>(unit)) : GCharCode();
}

const GBuffer& GASCIIEncoding::GetName() const {
  static const GBuffer& name = *new GBuffer(GBuffer::FromLiteral("ASCIIEncoding"));
  return name;
}

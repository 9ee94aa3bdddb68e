#include "FontLayer/fonts/GFFontNames.h"

std::string GFNormalizeFontNameUTF8(std::string_view name) {
  std::string out;
  for (const char c : name) {
    if (c == ' ' || c == '-' || c == '_' || c == ',') continue;
    out += c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
  }
  return out;
}

GString GFNormalizeFontName(const GString& name) { return GString::FromUTF8(GFNormalizeFontNameUTF8(name.ToUTF8())); }

GBuffer GFNormalizeFontNameBytes(const GBuffer& name) {
  return GFNormalizeFontName(GString(name, GEncoding::GetDefault())).ToBuffer(GEncoding::GetDefault());
}

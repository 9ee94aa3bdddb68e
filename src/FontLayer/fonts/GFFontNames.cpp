#include "FontLayer/fonts/GFFontNames.h"

#include <algorithm>
#include <iterator>

std::string GFNormalizeFontNameUTF8(std::string_view name) {
  std::string out;
  for (const char c : name) {
    if (c == ' ' || c == '-' || c == '_' || c == ',') continue;
    out += c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
  }
  return out;
}

bool GFIsNameOfDingbats(std::string_view name) {
  constexpr std::string_view kNames[] = {"dingbats", "d050000l", "norvanezapf"};
  const std::string normalized = GFNormalizeFontNameUTF8(name);
  return std::any_of(std::begin(kNames), std::end(kNames),
                     [&](std::string_view known) { return normalized.find(known) != normalized.npos; });
}

bool GFIsDingbatName(std::string_view glyphName) {
  return glyphName.size() >= 2 && glyphName.size() <= 4 && glyphName[0] == 'a' &&
         glyphName.find_first_not_of("0123456789", 1) == glyphName.npos;
}

GString GFNormalizeFontName(const GString& name) { return GString::FromUTF8(GFNormalizeFontNameUTF8(name.ToUTF8())); }

GBuffer GFNormalizeFontNameBytes(const GBuffer& name) {
  return GFNormalizeFontName(GString(name, GEncoding::GetDefault())).ToBuffer(GEncoding::GetDefault());
}

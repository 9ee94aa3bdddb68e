/*
 * Brings names of fonts into one form for comparison and tells from them what kind of font it is.
 * The tests for symbol fonts search the normalized name for known parts, so a subset tag before
 * the name or a style behind it doesn't matter. The GString and byte forms go through the UTF-8
 * one.
 */
#include "FontLayer/fonts/GFFontNames.h"

#include <algorithm>
#include <initializer_list>

std::string GFNormalizeFontNameUTF8(std::string_view name) {
  std::string out;
  for (const char c : name) {
    if (c == ' ' || c == '-' || c == '_' || c == ',') continue;
    out += c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
  }
  return out;
}

namespace {

// Just the name is normalized here, so the parts must be given in lower case and without
// separators.
bool HasOneOf(std::string_view name, std::initializer_list<std::string_view> parts) {
  const std::string normalized = GFNormalizeFontNameUTF8(name);
  return std::ranges::any_of(parts, [&](std::string_view part) { return normalized.find(part) != normalized.npos; });
}

}  // namespace

std::string_view GFWithoutSubsetTag(std::string_view name) {
  constexpr std::size_t kLetters = 6;
  const auto isCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
  // Tags may be stacked: "ABCDEF+GHIJKL+Times" becomes "Times". "ABCDEF+" stays, as nothing would
  // be left.
  while (name.size() > kLetters + 1 && name[kLetters] == '+' &&
         std::ranges::all_of(name.substr(0, kLetters), isCapital)) {
    name.remove_prefix(kLetters + 1);
  }
  return name;
}

bool GFIsNameOfDingbats(std::string_view name) { return HasOneOf(name, {"dingbats", "d050000l", "norvanezapf"}); }

bool GFIsNameOfSymbols(std::string_view name) {
  return GFIsNameOfDingbats(name) || HasOneOf(name, {"symbol", "norvanesym", "wingdings", "webdings"});
}

bool GFIsDingbatName(std::string_view glyphName) {
  return glyphName.size() >= 2 && glyphName.size() <= 4 && glyphName[0] == 'a' &&
         glyphName.find_first_not_of("0123456789", 1) == glyphName.npos;
}

GString GFNormalizeFontName(const GString& name) { return GString::FromUTF8(GFNormalizeFontNameUTF8(name.ToUTF8())); }

GBuffer GFNormalizeFontNameBytes(const GBuffer& name) {
  return GFNormalizeFontName(GString(name, GEncoding::GetDefault())).ToBuffer(GEncoding::GetDefault());
}

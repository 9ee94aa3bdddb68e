/*
 * Chooses, reads and changes the text for a language in a list of translations. ChooseLangAltItem
 * ranks the candidates: the exact language, then the generic one, then the default, then the first
 * item. Reading and writing both go through it, so a change lands on the item that a reader would
 * have seen, or adds a new one where that item speaks for other languages too.
 */
#include "VeltracePDFCoreLayer/format/LangAlt.h"

#include <algorithm>
#include <string_view>

namespace {

// Returns list.size() when there is no match, which the callers test for.
std::size_t FindLangAltItem(const VT2::LangAlt& list, std::string_view language) {
  const auto hasLanguage = [&](const auto& item) { return item.first == language; };
  return std::find_if(list.begin(), list.end(), hasLanguage) - list.begin();
}

std::size_t FindGenericLangAltItem(const VT2::LangAlt& list, std::string_view generic, std::size_t from) {
  // Without a hyphen, find gives npos and the whole language is compared: "en" matches "en" and
  // "en-US", but not "eng".
  const auto hasLanguage = [&](const auto& item) { return item.first.substr(0, item.first.find('-')) == generic; };
  return std::find_if(list.begin() + from, list.end(), hasLanguage) - list.begin();
}

}  // namespace

VT2::LangAltMatch VT2::ChooseLangAltItem(const LangAlt& list, const std::string& generic, const std::string& specific,
                                         std::size_t& position) {
  position = FindLangAltItem(list, specific);
  if (position < list.size()) return LangAltMatch::kSpecific;
  position = FindGenericLangAltItem(list, generic, 0);
  if (position < list.size()) {
    // With several matches, `position` stays at the first of them.
    const bool hasAnother = FindGenericLangAltItem(list, generic, position + 1) < list.size();
    return hasAnother ? LangAltMatch::kSeveralGeneric : LangAltMatch::kSingleGeneric;
  }
  position = FindLangAltItem(list, kDefaultLanguage);
  if (position < list.size()) return LangAltMatch::kDefault;
  position = 0;
  return list.empty() ? LangAltMatch::kNone : LangAltMatch::kFirst;
}

bool VT2::GetLangAltText(const LangAlt& list, const std::string& generic, const std::string& specific,
                         std::string& text) {
  std::size_t position;
  const bool isFound = ChooseLangAltItem(list, generic, specific, position) != LangAltMatch::kNone;
  text = isFound ? list[position].second : std::string();
  return isFound;
}

std::string VT2::GetDefaultLangAltText(const LangAlt& list) {
  std::string text;
  // The empty generic language matches no ordinary item, so a list without a default item yields
  // its first text.
  GetLangAltText(list, {}, kDefaultLanguage, text);
  return text;
}

void VT2::SetLangAltText(LangAlt& list, const std::string& generic, const std::string& specific,
                         const std::string& text) {
  std::size_t position;
  switch (ChooseLangAltItem(list, generic, specific, position)) {
    case LangAltMatch::kSpecific:
    case LangAltMatch::kSingleGeneric: {
      const std::size_t standard = FindLangAltItem(list, kDefaultLanguage);
      // Must run before the item itself is overwritten, since it compares the old texts. A default
      // item with a text of its own is left alone.
      if (standard < list.size() && specific != kDefaultLanguage && list[standard].second == list[position].second) {
        list[standard].second = text;
      }
      list[position].second = text;
      // Here `standard` equal to the size means that there is no default item. A lone "en-US" thus
      // becomes "x-default" and "en-US", both with the new text.
      if (list.size() == 1 && standard == 1) list.insert(list.begin(), {kDefaultLanguage, text});
      break;
    }
    case LangAltMatch::kDefault:
      // A lone default item takes the new text as well; beside other languages it keeps its own.
      if (list.size() == 1) list.front().second = text;
      list.emplace_back(specific, text);
      break;
    case LangAltMatch::kSeveralGeneric:
    case LangAltMatch::kFirst:
      list.emplace_back(specific, text);
      break;
    case LangAltMatch::kNone:
      list.emplace_back(kDefaultLanguage, text);
      if (specific != kDefaultLanguage) list.emplace_back(specific, text);
  }
}

VT2::LangAlt VT2::LangAltFromText(const std::string& text) { return {{kDefaultLanguage, text}}; }

bool VT2::IsLangAltEmpty(const LangAlt& list) {
  return std::all_of(list.begin(), list.end(), [](const auto& item) { return item.second.empty(); });
}

std::string VT2::NormalizeLanguage(std::string language) {
  for (char& letter : language) {
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  }
  const std::size_t hyphen = language.find('-');
  if (hyphen == language.npos || hyphen + 3 > language.size()) return language;
  // Only a part of exactly two characters after the first hyphen is put in capitals, so "zh-Hant"
  // becomes "zh-hant" and "x-default" stays as it is.
  if (hyphen + 3 < language.size() && language[hyphen + 3] != '-') return language;
  for (const std::size_t i : {hyphen + 1, hyphen + 2}) {
    if (language[i] >= 'a' && language[i] <= 'z') language[i] -= 'a' - 'A';
  }
  return language;
}

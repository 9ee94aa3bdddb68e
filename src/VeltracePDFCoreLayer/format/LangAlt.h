#pragma once

#include <string>
#include <utility>
#include <vector>

namespace VT2 {

inline constexpr char kDefaultLanguage[] = "x-default";

// One text in several languages, as pairs of language and text. Languages are compared byte by byte; where a generic
// language is asked for, such as "en", it stands for the part of a language before its first hyphen.
using LangAlt = std::vector<std::pair<std::string, std::string>>;

enum class LangAltMatch { kSpecific, kSingleGeneric, kSeveralGeneric, kDefault, kFirst, kNone };

// The item to show; `position` is the end for none.
LangAltMatch ChooseLangAltItem(const LangAlt& list, const std::string& generic, const std::string& specific,
                               std::size_t& position);
// False and an empty text only for an empty list.
bool GetLangAltText(const LangAlt& list, const std::string& generic, const std::string& specific, std::string& text);
std::string GetDefaultLangAltText(const LangAlt& list);
// Keeps the default item in step where it said the same.
void SetLangAltText(LangAlt& list, const std::string& generic, const std::string& specific, const std::string& text);
// Only this text, in the default language.
LangAlt LangAltFromText(const std::string& text);
// Whether there is no text in any language.
bool IsLangAltEmpty(const LangAlt& list);
// "EN-us" becomes "en-US".
std::string NormalizeLanguage(std::string language);

}  // namespace VT2

#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GPathName;
template <class T>
class GTable;

// What a language calls itself, as messages of its own table.
constexpr std::uint32_t kLanguageNameRoman = 921032;
constexpr std::uint32_t kLanguageNameJapanese = 921033;

// Languages beside the built-in English come from string files in one folder, named by a product prefix (given in
// capitals), a version number of so many digits and a language code, as in "VL4000FRFR.lng". From this call on the
// message tables find them there.
void SetStringFilesLocation(const GPathName& folder, const GString& prefix, std::int32_t minNumber,
                            std::int32_t maxNumber, std::int32_t digitCount);
void TerminateStringFiles();
// An empty language matches the files of all.
bool MatchStringFileName(const GPathName& path, const GString& prefix, std::int32_t minNumber, std::int32_t maxNumber,
                         std::int32_t digitCount, const GString& language);
// Number of files that the language has. The message tables call it when somebody first asks for the language.
std::int32_t LoadStringFilesForLanguage(const GString& language);

// The code that each language file declares, in the order of the file names.
void ScanLanguageFiles(GTable<GString>& codes);
// Codes of the built-in languages, English first, and of all language files.
const GTable<GString>& GetAvailableLanguages();
// "en-US" for "enUS", "zh-Hans" for "zhCN".
GString GetLanguageTag(const GString& language);

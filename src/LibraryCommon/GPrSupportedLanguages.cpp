/*
 * Collects the codes and names of languages in the encodings that the host gets, and checks
 * whether a language is available.
 */
#include "LibraryCommon/GPrSupportedLanguages.h"

#include "BasicFrameworkCoreLayer/text/GLanguageFileCache.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"

// Starts from an empty object, so a second call replaces the languages of the first.
void GPrSupportedLanguages::SetLanguages(const GTable<GString>& languages) {
  *this = GPrSupportedLanguages();
  for (const GString& language : languages) AddLanguage(language);
}

void GPrSupportedLanguages::AddLanguage(const GString& language) {
  const GLanguageFileCache& files = GLanguageFileCache::GetInstance();
  // Each call adds one entry to all three lists, even an empty one, since they share their index.
  language.ConvertTo(codes_.emplace_back(), GEncoding::GetDefault());
  files.GetNameRoman(language).ConvertTo(names_.emplace_back(), GPlatformEncoding::GetSystemEncoding());
  unicodeNames_.push_back(files.GetNameJapanese(language).ToUnicodeBuffer());
}

void GPrCheckLanguage(const GString& language) {
  if (GetAvailableLanguages().Find(language) < 0) throw GDCException(NLM_E_NO_LANGUAGE_FILE);
}

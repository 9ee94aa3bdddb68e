#include "LibraryCommon/GPrSupportedLanguages.h"

#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "LibraryCommon/GLCException.h"

namespace {

const GString& GetName(const GString& language, std::uint32_t number) {
  const GString& name = LookupMessageForLanguage(language, number);
  return name.IsEmpty() ? LookupMessageForLanguage(GString("enUS"), number) : name;
}

}  // namespace

void GPrSupportedLanguages::SetLanguages(const GTable<GString>& languages) {
  *this = GPrSupportedLanguages();
  for (const GString& language : languages) AddLanguage(language);
}

void GPrSupportedLanguages::AddLanguage(const GString& language) {
  language.ConvertTo(codes_.emplace_back(), GEncoding::GetDefault());
  GetName(language, kLanguageNameRoman).ConvertTo(names_.emplace_back(), GPlatformEncoding::GetSystemEncoding());
  unicodeNames_.push_back(GetName(language, kLanguageNameJapanese).ToUnicodeBuffer());
}

void GPrCheckLanguage(const GString& language) {
  if (GetAvailableLanguages().Find(language) < 0) throw GDCException(2213);
}

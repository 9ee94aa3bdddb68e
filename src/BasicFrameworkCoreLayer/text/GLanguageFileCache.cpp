#include "BasicFrameworkCoreLayer/text/GLanguageFileCache.h"

#include <utility>

#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GStringFile.h"

namespace {

std::unique_ptr<GLanguageFileCache>& Instance() {
  static auto& instance = *new std::unique_ptr<GLanguageFileCache>;
  return instance;
}

}  // namespace

GLanguageFileCache& GLanguageFileCache::GetInstance() {
  if (!Instance()) Instance() = std::make_unique<GLanguageFileCache>();
  return *Instance();
}

void GLanguageFileCache::SetInstance(std::unique_ptr<GLanguageFileCache> cache) { Instance() = std::move(cache); }

const GLanguageFileInfo& GLanguageFileCache::FindOrAdd(const GPathName& path) {
  for (const GLanguageFileInfo& file : files_) {
    if (file.path == path) return file;
  }
  GStringFileReader reader;
  reader.Parse(path);
  GLanguageFileInfo file{path, reader.GetLanguage(), {}, {}};
  // Asking for the empty code would read the files of all languages.
  if (!file.languageCode.IsEmpty()) {
    file.nameRoman = LookupMessageForLanguage(file.languageCode, kLanguageNameRoman);
    file.nameJapanese = LookupMessageForLanguage(file.languageCode, kLanguageNameJapanese);
  }
  return files_.Append(std::move(file));
}

const GLanguageFileInfo* GLanguageFileCache::FindByLanguage(const GString& code) const {
  for (const GLanguageFileInfo& file : files_) {
    if (file.languageCode == code) return &file;
  }
  return nullptr;
}

GString GLanguageFileCache::GetNameRoman(const GString& code) const {
  const GLanguageFileInfo* file = FindByLanguage(code);
  return file && !file->nameRoman.IsEmpty() ? file->nameRoman : LookupMessageForLanguage(code, kLanguageNameRoman);
}

GString GLanguageFileCache::GetNameJapanese(const GString& code) const {
  const GLanguageFileInfo* file = FindByLanguage(code);
  return file && !file->nameJapanese.IsEmpty() ? file->nameJapanese
                                               : LookupMessageForLanguage(code, kLanguageNameJapanese);
}

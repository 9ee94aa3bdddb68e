#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

struct GLanguageFileInfo {
  GPathName path;
  GString languageCode;  // of the file's last table; empty when it has none
  GString nameRoman, nameJapanese;
};

// What is known of the language files that were read, so that each is read once. A file that changes or disappears
// keeps its first record.
class GLanguageFileCache {
 public:
  // The cache of the process. It is made when there is none, so null for SetInstance forgets all files.
  static GLanguageFileCache& GetInstance();
  static void SetInstance(std::unique_ptr<GLanguageFileCache> cache);

  // A new file's texts go into the message tables; one that cannot be read throws and gets no record. Records stay
  // valid until the next is added.
  const GLanguageFileInfo& FindOrAdd(const GPathName& path);
  const GLanguageFileInfo* FindByLanguage(const GString& code) const;
  // What a language calls itself, by its first file, or else by its other files or its built-in texts; empty when it
  // does not say.
  GString GetNameRoman(const GString& code) const;
  GString GetNameJapanese(const GString& code) const;

 private:
  GTable<GLanguageFileInfo> files_;
};

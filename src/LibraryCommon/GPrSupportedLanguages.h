#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

// Languages as the host is told of them: entries with the same index belong together. A language that does not say
// what it is called has empty names.
class GPrSupportedLanguages {
 public:
  void SetLanguages(const GTable<GString>& languages);
  void AddLanguage(const GString& language);

  const std::vector<GBuffer>& GetCodes() const { return codes_; }                // in the default encoding
  const std::vector<GBuffer>& GetNames() const { return names_; }                // in the system's
  const std::vector<GBuffer>& GetUnicodeNames() const { return unicodeNames_; }  // in 16-bit units

 private:
  std::vector<GBuffer> codes_, names_, unicodeNames_;
};

// 2213 for a language that is neither built in nor in a language file.
void GPrCheckLanguage(const GString& language);

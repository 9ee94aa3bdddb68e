#pragma once

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

// Makes a language the current one while it lives.
class GLanguageScope {
 public:
  explicit GLanguageScope(const GString& language) { ExchangeCurrentLanguage(previous_, language); }
  GLanguageScope(const GLanguageScope&) = delete;
  GLanguageScope& operator=(const GLanguageScope&) = delete;
  ~GLanguageScope() { SetCurrentLanguage(previous_); }

 private:
  GString previous_;
};

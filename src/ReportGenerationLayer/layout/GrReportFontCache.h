#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "ReportGenerationLayer/layout/GrAlternateFontSupport.h"

class GODocument;

// Turns the font names of a layout into fonts of one report document, which must outlive it. When no font can show the
// current language, the whole library speaks English until the cache is gone.
class GrReportFontCache : public GNonCopyable {
 public:
  using Font = GSharedObject<GOFontResource>;
  explicit GrReportFontCache(GODocument& document);
  ~GrReportFontCache();

  // The fonts of the texts on that page go before all others of their names.
  void AddTemplatePageFonts(std::unique_ptr<GODocument> templates, std::int32_t pageIndex);
  // A template font, a standard font, an alternate font or an installed one, which is embedded. The fallbacks are the
  // fonts for the current language, and then Helvetica. Empty when there is none.
  Font GetFont(const GString& name, bool allowFallback);
  GrAlternateFontIterator& GetAltFonts() { return altFonts_; }

 private:
  Font MakeFont(const GString& name);
  Font GetFallbackFont();

  GODocument& document_;
  std::optional<GLanguageScope> english_;
  std::vector<std::unique_ptr<GODocument>> templateDocuments_;
  std::map<GString, Font> templateFonts_;
  std::map<GString, Font> fonts_;  // empty ones for the names that were not found
  GrAlternateFontIterator altFonts_;
};

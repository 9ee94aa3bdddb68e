/*
 * Finds fonts by name and remembers the results, also that there was none. GetFont looks in its
 * map and lets MakeFont try the sources in turn for a new name; GetFallbackFont goes back through
 * GetFont with other names. Template pages have to be added before their names are asked for,
 * since a font once found stays in the map.
 */
#include "ReportGenerationLayer/layout/GrReportFontCache.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/collectors/GOVGatherFontsFromTexts.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"

GrReportFontCache::GrReportFontCache(GODocument& document)
    : document_(document), altFonts_(document.GetGADocRefConst()) {
  GrLookForMissingAlternateFonts();
}

GrReportFontCache::~GrReportFontCache() = default;

void GrReportFontCache::AddTemplatePageFonts(std::unique_ptr<GODocument> templates, std::int32_t pageIndex) {
  const GProgressScope progress(0);
  GOVGatherFontsFromTexts::Fonts fonts;
  {
    const auto current = GOContextGuard::GOContextGuardDocument(*templates);
    GOVGatherFontsFromTexts gatherer(fonts);
    GOVNested::RunOnAll(gatherer, *templates->GetPage(pageIndex));
  }
  // The gathered fonts come from this document, so it is kept as long as they are:
  // templateDocuments_ is declared before templateFonts_ and thus destroyed after it.
  templateDocuments_.push_back(std::move(templates));
  for (const Font& font : fonts) templateFonts_[font->GetFontName(true)] = font;
  // Names that had no font are tried again, as the new page may have brought one.
  std::erase_if(fonts_, [](const auto& entry) { return !entry.second; });
}

GrReportFontCache::Font GrReportFontCache::GetFont(const GString& name, bool allowFallback) {
  auto known = fonts_.find(name);
  if (known == fonts_.end()) known = fonts_.emplace(name, MakeFont(name)).first;
  return known->second || !allowFallback ? known->second : GetFallbackFont();
}

GrReportFontCache::Font GrReportFontCache::MakeFont(const GString& name) {
  const GADoc& doc = document_.GetGADocRefConst();
  if (const auto found = templateFonts_.find(name); found != templateFonts_.end()) {
    // The font belongs to the template's document, so the report gets a clone of it.
    return GOCloneStrategyMergeRes(doc).CloneResourceOf(found->second);
  }
  if (name.IsEmpty()) return nullptr;
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  if (Font font = factory.CreateStandardFontResource(name, GWinAnsiEncoding::GetInstance(), doc)) return font;
  if (Font font = altFonts_.FindAlternateFont(name)) return font;
  return factory.CreateFontResourceByName(name, doc, GOFontRequest());
}

GrReportFontCache::Font GrReportFontCache::GetFallbackFont() {
  GString language, name;
  GetCurrentLanguage(language);
  // With true here, a missing fallback font would lead back into this method without end.
  if (Font font = GetFont(GrReportFontNameForLanguage(language), false)) return font;
  if (GetAlternateFontName(language, name)) {
    if (Font font = GetFont(name, false)) return font;
  }
  if (!english_) english_.emplace(GString("enUS"));
  return GetFont(GString("Helvetica"), false);
}

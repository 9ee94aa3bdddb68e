#pragma once

#include <array>
#include <memory>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportGenerationLayer/layout/GrReportLayout.h"

class GOCloneStrategy;
class GODocument;
class GrReportFontCache;

// The first element on a page of a document, copied by the strategy; what it is clipped by is part of it. Null when
// there is no such page, or nothing on it.
std::unique_ptr<GOElement> GrExtractPageElement(GODocument& document, std::int32_t pageIndex,
                                                GOCloneStrategy& strategy);

// What a layout takes from PDF files: its icons, the page under all pages of the report, and fonts. A file or page that
// is missing leaves out its icons, or gives a blank A4 page.
class GrReportArtwork {
 public:
  // Relative paths start at the layout's folder.
  GrReportArtwork(GODocument& report, const GrReportLayout& layout, const GPathName& folder, GrReportFontCache& fonts);

  // Null where the layout has none; copies of it go onto pages.
  const GOElement* GetIcon(GrReportLayout::Icon icon) const { return icons_[icon].get(); }
  // In the report, but in no page tree.
  GOPage& GetTemplatePage() const { return *templatePage_; }

 private:
  GODocument* OpenFile(const GPathName& path);
  void MakeTemplatePage(GODocument* source, std::int32_t pageIndex);

  GODocument& report_;
  GPathName folder_;
  std::vector<std::pair<GPathName, std::unique_ptr<GODocument>>> files_;  // while it is being made
  std::array<std::unique_ptr<GOElement>, GrReportLayout::kIconCount> icons_;
  GSharedObject<GOPage> templatePage_;
};

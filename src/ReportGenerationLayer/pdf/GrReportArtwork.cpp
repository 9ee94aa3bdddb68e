/*
 * Copies icons, a template page and fonts out of the PDF files that a layout names, all while the
 * GrReportArtwork is constructed. OpenFile keeps each opened document in files_, so that icons and
 * template page can come from one file without loading it twice. The constructor drops these
 * documents at the end, so what stays behind has to be a copy that belongs to the report.
 */
#include "ReportGenerationLayer/pdf/GrReportArtwork.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "ReportGenerationLayer/layout/GrReportFontCache.h"
#include "pdf-core/graph/GAClone.h"

namespace {

// 210 x 297 mm in points, at 72 points per inch.
constexpr GRect kA4{0, 0, 595.28, 841.89};

// Takes null, so the result of OpenFile can be passed on unchecked. Layouts count pages from 1 and
// callers subtract 1, so a page number of 0 arrives as -1 and is refused.
bool HasPage(GODocument* document, std::int32_t index) {
  return document && index >= 0 && index < document->GetPageCount();
}

}  // namespace

std::unique_ptr<GOElement> GrExtractPageElement(GODocument& document, std::int32_t pageIndex,
                                                GOCloneStrategy& strategy) {
  if (!HasPage(&document, pageIndex)) return nullptr;
  const auto current = GOContextGuard::GOContextGuardDocument(document);
  const GSharedObject<GOPage> page = document.GetPage(pageIndex);
  const GOContent& content = *page->GetContent();
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const auto* element = dynamic_cast<const GOElement*>(&content.GetObjectAt(i));
    if (!element) continue;
    std::unique_ptr<GOContentObject> copy = element->Clone(strategy);
    // Inside a form the clipping moves along when the matrix of the copy is changed to place it on
    // a page.
    if (element->GetClipping()) {
      GOContent::Objects objects;
      objects.push_back(std::move(copy));
      return GOForm::GOFormFromObjects(strategy.GetTargetDocument(), std::move(objects));
    }
    return std::unique_ptr<GOElement>(dynamic_cast<GOElement*>(copy.release()));
  }
  return nullptr;
}

GrReportArtwork::GrReportArtwork(GODocument& report, const GrReportLayout& layout, const GPathName& folder,
                                 GrReportFontCache& fonts)
    : report_(report), folder_(folder) {
  if (GODocument* icons = OpenFile(layout.iconTemplatesPath)) {
    GOCloneStrategyMergeRes strategy(report.GetGADocRefConst());
    for (std::size_t i = 0; i < icons_.size(); ++i) {
      icons_[i] = GrExtractPageElement(*icons, layout.iconPage[i] - 1, strategy);
    }
  }
  MakeTemplatePage(OpenFile(layout.pageTemplatePath), layout.pageTemplatePage - 1);
  // Opened here only to learn whether the file and its page exist. OpenFile has also refused a
  // relative path without a folder, so the two can be joined below.
  if (HasPage(OpenFile(layout.fontTemplatesPath), layout.fontTemplatesPage - 1)) {
    // The fonts keep their document, so they get one of their own.
    const GPathName& path = layout.fontTemplatesPath;
    fonts.AddTemplatePageFonts(std::make_unique<GODocument>(path.IsRelative() ? GPathName(folder, path) : path),
                               layout.fontTemplatesPage - 1);
  }
  // Has to come last, since the pointers from OpenFile end here.
  files_.clear();
}

GODocument* GrReportArtwork::OpenFile(const GPathName& path) {
  if (path.IsEmpty() || (path.IsRelative() && folder_.IsEmpty())) return nullptr;
  const GPathName full = path.IsRelative() ? GPathName(folder_, path) : path;
  const auto known = std::find_if(files_.begin(), files_.end(), [&](const auto& file) { return file.first == full; });
  if (known != files_.end()) return known->second.get();
  if (!GFileSystem::FileExistsNoThrow(full)) return nullptr;
  // The pointer is to the document and not to the entry of the vector, so it stays valid when
  // files_ grows.
  return files_.emplace_back(full, std::make_unique<GODocument>(full)).second.get();
}

void GrReportArtwork::MakeTemplatePage(GODocument* source, std::int32_t pageIndex) {
  if (!HasPage(source, pageIndex)) {
    templatePage_ = GMakeShared<GOPage>(report_, kA4);
    return;
  }
  const GSharedObject<GOPage> page = source->GetPage(pageIndex);
  templatePage_ = GMakeShared<GOPage>(report_, page->GetBox(GOPage::kMediaBox));
  const GADict& target = templatePage_->GetGAObject();
  GADeepCloneStrategy strategy;
  const auto copyEntry = [&](const GInternedName& key, GAObject value) {
    // A deep copy would follow this entry into the page tree of the source and bring its other
    // pages along.
    if (key == "Parent"_name) return;
    value.ReplaceWithCopy(strategy, report_.GetGADocRefConst());
    target.Put(key, value);
  };
  // Inherited entries go first, so that an entry of the page itself replaces the inherited one
  // with the same key.
  GOPageTree::ForEachInheritedEntry(page->GetGAObject(), copyEntry);
  GADictIterator entries(page->GetGAObject());
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) copyEntry(key, value);
  // The entries were put straight into the dictionary, so whatever the page object had cached
  // before is outdated.
  templatePage_->ReleaseCaches();
}

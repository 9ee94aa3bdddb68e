#pragma once

#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "ReportGenerationLayer/pdf/GrReportLinks.h"
#include "ReportGenerationLayer/pdf/GrReportPageFlow.h"

// The chapters of the PDF report. Each writes itself from where the flow stands, when its title is there.

using GrReportItems = std::vector<const GrReportItem*>;

// What the run noted about itself and the file. The first item that tells something counts.
struct GrRunFacts {
  explicit GrRunFacts(const GrReportItems& items);

  bool HasAny() const { return file || pages || compression || hasEngine; }

  const GrReportItem *file = nullptr, *pages = nullptr, *compression = nullptr;  // null where nobody told
  GrEngineInfo engine;
  GBuffer date;  // as it was stored
  bool hasEngine = false;
};

// What chapters share.
struct GrChapterContext {
  GrReportPageFlow& flow;
  GrReportLinks& links;
  const GrReportLayout& layout;
  const GrReportLayout::Chapter& chapter;
};

// The findings, in sections by their weight, below the verdict.
struct GrVerdict {
  GString file;     // the name of the checked document
  GString summary;  // "2 errors, 1 warning"
  const GrReportCounts& counts;
};
void GrWriteFindings(const GrChapterContext& context, const GrReportItems& items, const GrVerdict& verdict);

struct GrDocumentChapterFacts {
  const GrRunFacts& run;
  GmProfile* profile;                          // may be null
  std::optional<GvpPreflightState> certified;  // for a document with a history
};
void GrWriteDocumentChapter(const GrChapterContext& context, const GrDocumentChapterFacts& facts);
void GrWriteWorkflowChapter(const GrChapterContext& context, const GrWorkflowReportInfo& status);
void GrWritePageBoxes(const GrChapterContext& context, const GrReportItems& items);
void GrWriteOutputIntents(const GrChapterContext& context, const GrReportItem& item);
void GrWriteOPIItem(const GrChapterContext& context, const GrReportItem& item);
void GrWriteInkItem(const GrChapterContext& context, const GrReportItem& item);

// Tables whose header is repeated on each page.
void GrWriteFontHeader(const GrChapterContext& context);
void GrWriteFontItem(const GrChapterContext& context, const GrReportItem& item);
void GrWriteImageHeader(const GrChapterContext& context);
void GrWriteImageItem(const GrChapterContext& context, const GrReportItem& item);
void GrWriteItemValueHeader(const GrChapterContext& context);

constexpr std::int32_t kGrFirstTextColumn = 1;  // after that of the links
// Their rows: one of texts, from a column on; and one of a label and its value, with "-" for an empty one.
void GrWriteRow(const GrChapterContext& context, std::int32_t firstColumn, const std::vector<GString>& texts,
                GrReportPageFlow::Style style = GrReportPageFlow::kBody);
void GrWriteProperty(const GrChapterContext& context, const GText& label, const GString& value);
// "-", "yes", "no" and the words of several tables.
namespace GrChapterTexts {
inline const GText kYes{45040, "yes"}, kNo{45041, "no"}, kNothing{45042, "-"};
inline const GText kDocumentWithoutInks{46158, "Document doesn't use any inks"};
inline const GText kItem{45046, "Item"}, kValue{45047, "Value"}, kPage{45048, "Page"}, kType{45082, "Type"};
}  // namespace GrChapterTexts

#pragma once

#include <memory>
#include <optional>

#include "ReportGenerationLayer/generator/GrCreateReportInfo.h"
#include "ReportGenerationLayer/generator/GrReportGenerator.h"
#include "ReportGenerationLayer/generator/GrReportGeneratorColor.h"
#include "ReportGenerationLayer/layout/GrReportLayout.h"

struct GrChapterContext;
struct GrRunFacts;
enum class GvpPreflightState : std::int32_t;
class GADoc;
class GODocument;
class GrReportLinks;
class GrReportPageFlow;

// Writes the PDF report into a new, empty document: chapters in a fixed order, as the layout wants them, with links to
// the checked document. The document also holds the findings themselves, from which the report can be opened again.
class GrPDFReportGenerator final : public GrReportGenerator, private GrReportGeneratorColor {
 public:
  GrPDFReportGenerator(const GrCreateReportInfo& info, const GADoc& report);
  ~GrPDFReportGenerator() override;

  void Generate() override;

 private:
  using Items = std::vector<const GrReportItem*>;
  void WriteReport() override;
  void WriteChapter(GrReportChapter which);
  void WriteChapterContent(GrReportChapter which, const Items& items);
  // Begins the chapter, with its header unless it has nothing to list.
  void StartChapter(GrReportChapter which, bool withTableHeader = true);
  void WriteFooters();
  GString GetFileName() const;
  // None for a document without a history.
  std::optional<GvpPreflightState> GetCertifiedState() const;
  Items GetChapterItems(GrReportChapter which) const;

  void WriteColorSpaceName(const GString& name) override;
  void WriteColorSpaceLink(const GrReportItem& item, std::int32_t instance) override;
  void WriteColorSpacePages(const GString& pages) override;
  void WriteColorNote(const GString& note) override;
  void WriteLabelValue(const GString& label, const GString& value) override;
  void WriteLabelValueWithSwatch(const GString& label, const GString& value, GOColorSpaceResource& spot) override;
  void EndColorSpace(const GrReportItem& item) override;

  GrCreateReportInfo info_;
  std::unique_ptr<GODocument> report_;
  GrReportLayout layout_;
  std::unique_ptr<GrRunFacts> facts_;
  std::unique_ptr<GrReportPageFlow> flow_;
  std::unique_ptr<GrReportLinks> links_;
  const GrChapterContext* context_ = nullptr;  // of the chapter that is being written
};

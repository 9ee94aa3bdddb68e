#pragma once

#include "ReportGenerationLayer/document/GrReportTool.h"

class GADoc;
class GrReportGenerator;

// Lets a generator write its report into a new document, and saves that.
class GrPDFReportTool final : public GrReportTool {
 public:
  // For the report data, the document or its path, the template and the two paths. With a document the report's
  // location is never empty when the output path is not; without one it is empty.
  using GeneratorMaker = std::unique_ptr<GrReportGenerator> (*)(const GrCreateReportInfo& info, const GADoc& report);
  explicit GrPDFReportTool(GeneratorMaker makeGenerator) : makeGenerator_(makeGenerator) {}

  // Does nothing without a template.
  std::unique_ptr<GODocument> CreateReport(const GrCreateReportInfo& info, std::int32_t& status) override;

 private:
  void Generate(GrCreateReportInfo info, const GADoc& report) const;

  GeneratorMaker makeGenerator_;
};

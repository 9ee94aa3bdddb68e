#pragma once

#include <cstdint>

#include "ReportGenerationLayer/generator/GrCreateReportInfo.h"

// A report that is to be written. Without a template it is that of the current configuration, or the library's own.
struct GPrCreateReportDocumentV2 : GrCreateReportInfo {
  enum Mode : std::int32_t { kPDFReport, kXMLReport };
  Mode mode = kPDFReport;
  // Whether the document's file is the one that was opened or saved last. An annotated report is made from it.
  bool isFileUnchanged = true;
  // For XML; a negative limit is none.
  std::int32_t xmlVersion = 1;
  std::int32_t itemLimit = -1, locationLimit = -1;
};

// An empty path stands for the library's own.
void GPrSetDefaultReportTemplate(const GPathName& path);

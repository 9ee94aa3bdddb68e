#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "ReportGenerationLayer/version1/InterpreterChapter.h"

class GODocument;

struct InterpreterReportInfo {
  GPathName documentPath;  // of the document that was checked
  GPathName reportFolder;  // links lead there from here
  GString preReleaseLabel, applicationText, extraFooterLine;
};

// Lays the chapters out as pages of a new document, each with its bookmark, and fills the document's Info.
void WriteInterpreterReportPages(GODocument& report, const std::vector<InterpreterChapter>& chapters,
                                 const InterpreterReportInfo& info);

// Whether the current language is one that the standard fonts can't show.
bool IsCJKLanguage();

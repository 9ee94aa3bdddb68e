#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GADoc;
class GODocument;
class GOVTable;
class GPrConfig;
class GPrProcessInfo;
class GmProfile;
class GrReportDatabaseSet;
class GrWorkflowReportInfo;
class GText;

// What a run has to do with the history of its document: a document that was preflighted before need not be again, and
// what the run finds becomes part of the history. The configuration's GPrVeltraceWFParams steer it.
class GPrVeltraceRun {
 public:
  // The profile is that of the run, with values in place of its variables, or null.
  GPrVeltraceRun(GPrConfig& configuration, GPrProcessInfo& info, GmProfile* profile, bool isWholeDocument);

  // Before the run. The answer is the report that the document carries, when that one stands, and the run is to be left
  // out; else null. 3403 when that report can't be read. When the history goes, the table of the run says so.
  std::shared_ptr<GrReportDatabaseSet> Prepare(GOVTable& table);
  // After it. The findings are flushed.
  void Finish(const std::shared_ptr<GrReportDatabaseSet>& findings);

 private:
  bool IsUnderWorkflow() const;
  void CreateReportInfo();
  void Decide(const GOVTable& table);
  void AddMessage(bool isCoveredOnly, const GText* reason);
  void UpdateWorkflow();
  static void ReportRemoval(GOVTable& table);

  GPrConfig& configuration_;
  GPrProcessInfo& info_;
  GODocument& document_;
  GmProfile* const profile_;
  const bool isWholeDocument_;
  const bool wasUnderWorkflow_;
  bool mayChangeProfile_;
  bool isProfileChange_ = false;
  bool outlivesSave_ = false;  // what the run finds
  bool skips_ = false;         // the document's own report stands
  bool certifies_ = false;     // the findings go into the document
};

// What a run said of the workflow, with the document as it stands now, since sign-offs change that.
std::shared_ptr<GrWorkflowReportInfo> GPrRenewWorkflowInfo(const GrWorkflowReportInfo& ofRun, const GADoc& doc);

// The report of its last preflight that a document with a history carries: a file in the old form, or databases.
struct GPrEmbeddedReport {
  GPathName oldFile;
  std::shared_ptr<GrReportDatabaseSet> databases;
};
// 3403 when there is none, or what it rests on was changed since.
GPrEmbeddedReport GPrExtractPreflightReport(const GADoc& doc);

#pragma once

#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GODocument;
class GmAcquiredProfile;
class GrReportDatabaseSet;
class GrWorkflowReportInfo;

// One run over a document: what it is given, and what it leaves. The document is borrowed. What is taken out stays in
// the record too: the run and whoever reads its results share it.
class GPrProcessInfo {
 public:
  virtual ~GPrProcessInfo() = default;

  GODocument* GetDocument() const { return document_; }
  // From 0; an empty set means all.
  GRangeSet& GetPages() { return pages_; }
  // Of the profile that the document's certification names.
  bool GetAllowProfileChange() const { return allowProfileChange_; }
  // For variables that read from it.
  const GPathName& GetExternalXMLPath() const { return externalXMLPath_; }
  void SetExternalXMLPath(const GPathName& path) { externalXMLPath_ = path; }

  void SetAcquiredProfile(std::shared_ptr<GmAcquiredProfile> profile) { profile_ = std::move(profile); }
  std::shared_ptr<GmAcquiredProfile> GetAcquiredProfile() const { return profile_; }
  void SetReportDatabases(std::shared_ptr<GrReportDatabaseSet> databases) { reportDatabases_ = std::move(databases); }
  std::shared_ptr<GrReportDatabaseSet> TakeReportDatabases() const { return reportDatabases_; }
  // Null outside the certification workflow.
  GrWorkflowReportInfo* GetWorkflowInfo() const { return workflowInfo_.get(); }
  void SetWorkflowInfo(std::shared_ptr<GrWorkflowReportInfo> info) { workflowInfo_ = std::move(info); }
  std::shared_ptr<GrWorkflowReportInfo> TakeWorkflowInfo() const { return workflowInfo_; }

 protected:  // for the class that reads the host's block
  GODocument* document_ = nullptr;
  bool allowProfileChange_ = false;

 private:
  GRangeSet pages_;
  std::shared_ptr<GrReportDatabaseSet> reportDatabases_;
  std::shared_ptr<GmAcquiredProfile> profile_;
  std::shared_ptr<GrWorkflowReportInfo> workflowInfo_;
  GPathName externalXMLPath_;
};

// Links of a report to its document, written anew. The report is borrowed.
class GPrReportResetLinks {
 public:
  virtual ~GPrReportResetLinks() = default;

  GODocument* GetDocument() const { return document_; }
  const GPathName& GetOutputPath() const { return outputPath_; }
  // The links start from its folder.
  const GPathName& GetBasePath() const { return basePath_; }

 protected:  // for the class that reads the host's block
  GODocument* document_ = nullptr;
  GPathName outputPath_, basePath_;
};

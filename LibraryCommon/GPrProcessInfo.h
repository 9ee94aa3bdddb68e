#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GLCDocument;
class GODocument;
class GmAcquiredProfile;
class GrReportDatabaseSet;
class GrWorkflowReportInfo;

// One run over a document: what it is given, and what it leaves. The run and whoever reads its results share the
// objects.
struct GPrProcessInfo {
  GODocument* document = nullptr;  // borrowed
  GRangeSet pages;                 // from 0; an empty set means all
  std::shared_ptr<GrReportDatabaseSet> reportDatabases;
  std::shared_ptr<GmAcquiredProfile> profile;
  std::shared_ptr<GrWorkflowReportInfo> workflowInfo;  // null outside the certification workflow
  GPathName externalXML;                               // for variables that read from it
  bool allowProfileChange = false;                     // of the profile that the document's certification names
};

// Links of a report to its document, written anew.
struct GPrReportResetLinks {
  GPathName output;
  GLCDocument* report = nullptr;  // borrowed
  GPathName base;                 // the links start from its folder
};

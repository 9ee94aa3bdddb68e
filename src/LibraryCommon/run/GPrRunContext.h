#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrConfig.h"

class GODocument;
class GOVTable;
class GPathName;
class GPrProcessInfo;
class GrReportDatabaseSet;

// A failure that tells which variables have no value, and why.
class GPrVariableException final : public GDCException {
 public:
  GPrVariableException(std::int32_t errorCode, const GDict<GString, GLngMessage>& problems);
};

// One run of a configuration over a document; the configuration is in use while it lives. Whatever ends the run early
// stands as a failure in the report, which the process record holds from the start.
class GPrRunContext : GNonCopyable {
 public:
  GPrRunContext(GPrConfig& configuration, GPrProcessInfo& info);

  friend void GPrRunProcess(GPrRunContext& context) { context.Run(); }

 private:
  void Run();
  void RunSteps();
  void CheckDocument() const;
  void CheckFileIsAsRead();
  void CheckConfiguration();
  void SetUpPageRange();
  bool IsWholeDocument() const;
  GOVTable BuildVisitorTable(GmProfile* withValues);
  void RunAndReport(const GOVTable& table);
  void LogFailure(std::int32_t errorCode);
  void LogFailure(std::int32_t message, const GString& reason);
  void LogLastFailure(std::int32_t message, const GString& reason = {});
  [[noreturn]] void Fail(std::int32_t errorCode,
                         const GDict<GString, GLngMessage>& variables = GDict<GString, GLngMessage>());

  GPrConfig& configuration_;
  const GPrConfig::UseScope use_;
  GPrProcessInfo& info_;
  GODocument* const document_;
  GRangeSet pages_;  // from 0; without a range, all
  std::shared_ptr<GrReportDatabaseSet> databases_;
  bool hasFailure_ = false;
};

// The current configuration; 2215 when there is none, 3601 while it is in use.
GPrConfig& GPrCheckCurrentConfiguration();

// Writes the findings into a new file in the temporary folder, for a document to carry.
GPathName GPrSaveReportDatabaseToTempFile(GrReportDatabaseSet& databases);

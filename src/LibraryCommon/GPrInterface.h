#pragma once

#include <cstdint>
#include <memory>

class GPathName;
class GPrProcessInfo;
class GPrReportResetLinks;
class GrReportDatabaseSet;
struct GPrCreateReportDocumentV1;
struct GPrCreateReportDocumentV2;
enum class GrCategory : std::uint32_t;
enum class GrWarningLevel : std::uint32_t;

// The started library. It puts the library's colour settings and languages in force while it lives.
class GPrInterface {
 public:
  // 2013, 2014 or 2015 when the XYZ profile is missing, is no profile or is one for other colours.
  GPrInterface();
  GPrInterface(const GPrInterface&) = delete;
  GPrInterface& operator=(const GPrInterface&) = delete;
  ~GPrInterface();

  // Forgets what only makes later work faster.
  void Reset();

  // The fonts that are installed on the machine. Removing them takes the folders along that the host added to them.
  void AddDefaultSystemFontFolders();
  void RemoveDefaultSystemFontFolders();

  // Runs the current configuration over a document; see run/GPrRunContext.h.
  void Process(GPrProcessInfo& info);

  // Reports; see GPrReportDocumentV1.h and GPrReportDocumentV2.h.
  void CreateReportDocumentV1(const GPrCreateReportDocumentV1& request);
  void CreateReportDocumentV2(const GPrCreateReportDocumentV2& request);
  // One finding, whose text is that of the result code.
  std::shared_ptr<GrReportDatabaseSet> CreateSingleLineReport(const GPathName& documentPath, std::int32_t errorCode,
                                                              GrCategory category, GrWarningLevel level);
  void ResetReportLinks(const GPrReportResetLinks& links);
};

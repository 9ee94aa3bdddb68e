#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "LibraryCommon/GPrReportQuery.h"

class GOInterpreteDBtoLibMessages;

// What GPrInterface::CreateReportDocumentV1 needs to give an old report its pages.
struct GPrCreateReportDocumentV1 {
  GPathName databasePath;          // the file with the findings
  GODocument* document = nullptr;  // that they are about; the report names the profile that it carries
  GPathName outputPath;
};

// An old report has only errors, warnings and fixes, and does not tell their objects (3411).
class GPrReportV1Query final : public GPrReportQuery {
 public:
  explicit GPrReportV1Query(const GPathName& report);
  ~GPrReportV1Query() override;

  std::int32_t GetCount(GrItemKind kind) const override;
  GPrErrorWarningFixInfoSummary GetItem(GrItemKind kind, std::int32_t index) override;
  GPrErrorWarningFixInfo GetObject(std::int32_t index) override;
  std::vector<GPrErrorWarningFixInfo> GetAllObjects() override;

 private:
  const std::unique_ptr<GODocument> report_;
  const std::unique_ptr<GOInterpreteDBtoLibMessages> reader_;
};

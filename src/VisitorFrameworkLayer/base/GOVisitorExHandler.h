#pragma once

#include <memory>

#include "PDFObjectLayer/core/GOExceptionPolicies.h"
#include "ReportDatabaseLayer/GrDefaultLogging.h"

class GOVisitorBase;

// Turns what a visitor throws into a finding of the category Failure on the current object, so that the walk can go on.
// All failures of one visitor share one record; without a database they go to the GOErrorReporter. An abort passes on,
// and so does a shortage of memory, once it is filed.
class GOVisitorExHandler final : public GODefaultExHandler, public GrDefaultLogging {
 public:
  explicit GOVisitorExHandler(GOVisitorBase& visitor);
  GOVisitorExHandler(const GOVisitorExHandler&) = delete;
  ~GOVisitorExHandler() override;

  // Failures are from now on those of this visitor, for which the handler's own one only does a part of the work.
  void SetVisitor(std::shared_ptr<GOVisitorBase> visitor);
  // Off: everything passes on, to the visitor that runs this one.
  void SetReportFlag(bool report) { report_ = report; }

  void HandleCurrentException() override;
  void Report(const GException& exception) override;

  std::int32_t GetActionID() const override;
  GrCategory GetCategory() const override { return GrCategory::kFailure; }

 private:
  void CreateMessages() override;
  void File(const GException& exception);

  GOVisitorBase* visitor_;
  std::shared_ptr<GOVisitorBase> principal_;
  bool report_ = true;
};

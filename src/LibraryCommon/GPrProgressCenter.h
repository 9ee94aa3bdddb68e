#pragma once

#include "BasicFrameworkCoreLayer/core/GProgress.h"

// What the library is doing, as the host hears it.
enum GPrStage : std::int32_t {
  kStageProcess = -1,
  kStageAfterPages = -2,
  kStagePages = -3,
  kStageIdle = -4,
  kStageSave = -5,
  kStageReportData = -6,
  kStageReportDocument = -7,
  kStageXMLReport = -8,
  kStageStatistics = -9,
  kStageFlatten = -11,
};

// Hands progress on to the host.
class GPrProgressor : public GProgressor {
 public:
  // `page` counts from 1; both numbers are 0 when no page is under way. True asks for the work to be cancelled.
  virtual bool ReportProgress(double fraction, std::int32_t page, std::int32_t pageCount, std::int32_t stage) = 0;
};

// Reports to the host whenever a range closes. When the host wants to cancel, the next range that opens throws a
// GAbortException; from then on the host is left alone until the call ends, so that cleaning up is never cancelled.
class GPrProgressCenter final : public GDefaultProgressCenter {
 public:
  static void Create();
  static void Destroy();
  // Null while the library is not started.
  static GPrProgressCenter* Instance();
  // The end of a call, in whatever state the library is.
  static void ResetCurrent();

  // Lasts until the host's call ends.
  void SetStage(GPrStage stage) { stage_ = stage; }
  // The work under way. A call that the host makes meanwhile, from one of its functions, begins with none.
  struct Work {
    GTable<Range> ranges;
    std::int32_t stage = kStageIdle;
    bool abort = false, isAborting = false;
  };
  Work ExchangeWork(Work work);
  void SetHostCallback(std::unique_ptr<GPrProgressor> callback);

  void PopRange() override;
  void CheckAbort() override;
  // Back to no stage, and no wish to cancel.
  void ResetProgressor() override;

 private:
  bool Report();

  std::int32_t stage_ = kStageIdle;
  GPrProgressor* callback_ = nullptr;  // the base owns it
  bool isAborting_ = false;
};

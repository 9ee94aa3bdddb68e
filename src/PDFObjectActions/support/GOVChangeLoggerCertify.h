#pragma once

#include <memory>
#include <optional>

#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"

class GvwSuspendedEditLog;

// Enters the changes of a run into the edit log of the current document, when that has a history. What one visitor does
// without another between becomes one record, which lists the pages and places. The start of the library installs it.
class GOVChangeLoggerCertify final : public GOVChangeLogger {
 public:
  GOVChangeLoggerCertify();
  ~GOVChangeLoggerCertify() override;
  void BeginLogging() override;
  void EndLogging() override;
  bool IsRecording() const override;

 private:
  void RecordChange(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) override;
  void RecordChangedArea(const GOVDescriptions& descriptions, std::uint32_t certifyFlags, const GRect& before,
                         const GRect& after) override;
  void RecordSignOff(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) override;

  // Whether the change began a new record.
  bool Merge(const GOVDescriptions& descriptions, std::uint32_t certifyFlags);
  void AddPage();
  void Flush();

  std::unique_ptr<GvwSuspendedEditLog> batch_;  // of the run
  std::optional<GvwEditLogRecord> pending_;
};

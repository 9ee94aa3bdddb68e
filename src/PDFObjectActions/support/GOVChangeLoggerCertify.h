#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/certification/GvwEditLogRecord.h"

class GvwSuspendedEditLog;

// Enters the changes of a run into the edit log of the current document, when that has a history. When the run ends,
// all changes of one description become one record, which lists the pages and places; they come in the order in which
// they began. The start of the library installs it.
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

  GvwEditLogRecord& Merge(const GOVDescriptions& descriptions, std::uint32_t certifyFlags);
  GvwEditLogRecord& Begin(const GOVDescriptions& descriptions);
  // That of the current page.
  GvwEditLogRegion& AddPage(GvwEditLogRecord& record);
  void Flush();

  std::unique_ptr<GvwSuspendedEditLog> batch_;  // of the run
  std::vector<GvwEditLogRecord> pending_;
  std::unordered_map<std::string, std::size_t> places_;  // there, by the descriptions
  std::size_t latest_ = 0;
};

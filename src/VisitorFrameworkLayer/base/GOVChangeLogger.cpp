/*
 * Holds the two installed loggers of the process and hands them what visitors report. An area goes
 * to the box logger directly, and to the change logger through GetCurrent, which puts a silent one
 * in its place when needed.
 */
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"

namespace {

bool isChangeLoggingOn = true;
std::unique_ptr<GOVChangeLogger> installedChangeLogger;
std::unique_ptr<GOVBBoxLogger> installedBBoxLogger;

}  // namespace

GOVChangeLogger::~GOVChangeLogger() = default;

GOVChangeLogger& GOVChangeLogger::GetCurrent() {
  static GOVChangeLoggerNull none;
  // Switching off leaves the installed logger in place, so it is back as soon as logging is on
  // again.
  return isChangeLoggingOn && installedChangeLogger ? *installedChangeLogger : none;
}

void GOVChangeLogger::SetCurrent(std::unique_ptr<GOVChangeLogger> logger) { installedChangeLogger = std::move(logger); }
// Returning the former state lets scopes nest: an inner one restores false, the outer one true.
bool GOVChangeLogger::SetEnabled(bool enabled) { return std::exchange(isChangeLoggingOn, enabled); }

void GOVChangeLogger::LogChange(const GOVisitorBase& visitor) {
  if (IsRecording()) RecordChange(visitor.GetDescriptionsByLanguage(), visitor.GetCertifyFlags());
}

void GOVChangeLogger::LogChangedArea(const GOVisitorBase& visitor, const GRect& before, const GRect& after) {
  if (IsRecording()) RecordChangedArea(visitor.GetDescriptionsByLanguage(), visitor.GetCertifyFlags(), before, after);
}

void GOVChangeLogger::LogSignOff(const GOVisitorBase& visitor) {
  if (IsRecording()) RecordSignOff(visitor.GetDescriptionsByLanguage(), visitor.GetCertifyFlags());
}

GOVBBoxLogger::~GOVBBoxLogger() = default;
GOVBBoxLogger* GOVBBoxLogger::GetCurrent() { return installedBBoxLogger.get(); }
void GOVBBoxLogger::SetCurrent(std::unique_ptr<GOVBBoxLogger> logger) { installedBBoxLogger = std::move(logger); }

bool GOVAreAreasLogged() {
  // The switch counts for the first operand only; the box logger is asked regardless of it.
  return GOVChangeLogger::GetCurrent().IsRecording() || (installedBBoxLogger && installedBBoxLogger->IsRecording());
}

void GOVLogArea(const GOVisitorBase& visitor, const GRect& before, const GRect& after) {
  if (installedBBoxLogger) installedBBoxLogger->LogBBox(before, after);
  GOVChangeLogger::GetCurrent().LogChangedArea(visitor, before, after);
}

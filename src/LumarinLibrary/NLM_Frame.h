#pragma once

#include <cstdint>
#include <memory>

#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GPrInterface.h"
#include "LibraryCommon/GPrProgressCenter.h"
#include "LumarinLibrary/GVLNotificationCentre.h"

// Every function of the exported interface runs in NLM_Call: nothing thrown inside reaches the host, and every failure
// becomes a result code.

// Null while the library is not started.
std::unique_ptr<GPrInterface>& GVLGetInterface();

// Throws unless the library can work: 8888 after such a failure, 2002 while it is not started.
void GVLExportPrologue();
class GVLDefaultExHandler {
 public:
  // Only inside a catch block: the result of the call that failed.
  static std::int32_t HandleCurrent();
};
// Ends the call; returns the result.
std::int32_t GVLLeaveCall(std::int32_t result);

template <class Work>
std::int32_t NLM_Call(Work work) {
  std::int32_t result;
  try {
    GDCErrorContext::Instance().Clear();
    GVLExportPrologue();
    work();
    result = GDCErrorContext::Instance().Top();
  } catch (...) {
    result = GVLDefaultExHandler::HandleCurrent();
  }
  return GVLLeaveCall(result);
}

// Around each call of a host's function. The host may call the library from there: what those calls leave behind is no
// result of the call under way, and no part of its progress; and the library must not stop before that one has ended.
class GVLHostCall {
 public:
  GVLHostCall();
  GVLHostCall(const GVLHostCall&) = delete;
  GVLHostCall& operator=(const GVLHostCall&) = delete;
  ~GVLHostCall();
  static bool IsRunning();

 private:
  GDCErrorContext context_;
  GPrProgressCenter::Work work_;
  GVLNotificationCentre::ProgressMarks marks_;
};

// For the functions that tell about the library and its errors: they work before the start, and leave alone what the
// call before them left. The work returns the result.
std::int32_t GVLFailQuietly();

template <class Work>
std::int32_t NLM_CallQuietly(Work work) {
  try {
    return work();
  } catch (...) {
    return GVLFailQuietly();
  }
}

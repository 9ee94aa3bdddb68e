/*
 * Gives exported calls a common beginning and end. GVLHostCall keeps what the host does inside a
 * callback apart from the call under way: it takes the progress marks, the work and the error
 * context away. Its destructor puts them back in the reverse order.
 */
#include "LumarinLibrary/NLM_Frame.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GLCExceptionHandler.h"
#include "LumarinLibrary/include/NLM.h"

namespace {

// A count, not a flag, as host calls can nest.
std::int32_t hostCalls = 0;

}  // namespace

GVLHostCall::GVLHostCall() {
  if (GVLNotificationCentre* centre = GVLNotificationCentre::Instance()) marks_ = centre->TakeProgressMarks();
  if (GPrProgressCenter* center = GPrProgressCenter::Instance()) work_ = center->ExchangeWork({});
  context_ = std::exchange(GDCErrorContext::Instance(), GDCErrorContext());
  ++hostCalls;
}
GVLHostCall::~GVLHostCall() {
  --hostCalls;
  GDCErrorContext::Instance() = std::move(context_);
  if (GPrProgressCenter* center = GPrProgressCenter::Instance()) center->ExchangeWork(std::move(work_));
  if (GVLNotificationCentre* centre = GVLNotificationCentre::Instance()) centre->GiveBackProgressMarks(marks_);
}
bool GVLHostCall::IsRunning() { return hostCalls > 0; }

std::unique_ptr<GPrInterface>& GVLGetInterface() {
  // Never deleted, so the end of the program does not destroy the interface.
  static auto& interface = *new std::unique_ptr<GPrInterface>;
  return interface;
}

void GVLExportPrologue() {
  GLCCheckErrorFlag();
  if (!GVLGetInterface()) throw GLCException(NLM_E_NOT_INITIALIZED);
  GLCCheckFlavorData();
  GFastAllocator::SetUserThread();  // the host may have started the library on another one
}

std::int32_t GVLDefaultExHandler::HandleCurrent() {
  const std::int32_t code = GLCHandleCurrentException();
  try {
    // This runs in the handler of NLM_Call, so an exception from here would reach the host;
    // running out of memory merely costs the entry in the context.
    GDCErrorContext::Instance().PushError(code);
  } catch (const std::bad_alloc&) {
  }
  return code;
}

std::int32_t GVLLeaveCall(std::int32_t result) {
  // The flag makes GVLExportPrologue refuse later calls.
  if (result == NLM_E_LIBRARY) GLCSetErrorFlag();
  GPrProgressCenter::ResetCurrent();
  if (GVLNotificationCentre* centre = GVLNotificationCentre::Instance()) centre->EndOperation();
  return result;
}

// Only inside a catch block: without a current exception the bare throw ends the program.
std::int32_t GVLFailQuietly() {
  try {
    throw;
  } catch (const GLCException& exception) {
    return exception.GetErrorCode();
  } catch (const GException&) {
    return NLM_E_BASIC;
  } catch (...) {
    return NLM_E_LIBRARY;
  }
}

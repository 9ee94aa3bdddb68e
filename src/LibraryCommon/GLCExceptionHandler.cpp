#include "LibraryCommon/GLCExceptionHandler.h"

#include "BasicFrameworkCoreLayer/core/GTraceSettings.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "FontLayer/GFException.h"
#include "PDFObjectLayer/core/GOException.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "colour/GCException.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// The most special class first; families of higher layers before those that they derive from.
std::int32_t GetCode() {
  try {
    throw;
  } catch (const GLCException& exception) {
    return exception.GetErrorCode();
  } catch (const GAbortException&) {
    return 2402;
  } catch (const VT2::Exception& exception) {
    return exception.GetCode();
  } catch (const GFException&) {
    return 8011;
  } catch (const GCSimpleException& exception) {
    return exception.GetCode() == GCSimpleException::kEngineUnavailable ? 3610 : 8013;
  } catch (const GCException&) {
    return 8013;
  } catch (const GOSimpleException&) {
    return 8010;
  } catch (const GOException&) {
    return 8009;
  } catch (const GAExLowLevel& exception) {
    return exception.GetCode() == GACode::kPassword ? 8015 : 8007;
  } catch (const GAExWrongObjectType&) {
    return 8008;
  } catch (const GAException&) {
    return 8006;
  } catch (const GMemoryException&) {
    return 8004;
  } catch (const GSimpleException&) {
    return 8005;
  } catch (const GException&) {
    return 8003;
  } catch (const std::bad_alloc&) {
    return 8004;
  } catch (...) {
    return 8888;
  }
}

GLCAssertHandler::Callback hostCallback = nullptr;
void* hostData = nullptr;

}  // namespace

std::int32_t GLCHandleCurrentException() {
  constexpr std::int32_t kNotInitialized = 2002;
  const std::int32_t code = GetCode();
  try {
    throw;
  } catch (const GException& exception) {
    try {
      // Before the start there are no texts.
      if (code != kNotInitialized) GDCErrorContext::Instance().RecordException(exception);
    } catch (...) {  // the code counts
    }
  } catch (...) {
  }
  return code;
}

void GLCAssertHandler::Set(Callback callback, void* userData) {
  hostCallback = callback;
  hostData = userData;
  Install();
}

void GLCAssertHandler::Install() {
  GTraceSettings* settings = GTraceSettings::GetInstance();
  if (!settings) return;
  settings->assertHandler = hostCallback ? std::make_unique<GLCAssertHandler>() : nullptr;
}

void GLCAssertHandler::Assert(const GString& condition, const GString& file, std::int32_t line) {
  if (hostCallback) hostCallback(hostData, condition, file, line);
}

#include "LibraryCommon/GLCExceptionHandler.h"

#include "BasicFrameworkCoreLayer/core/GTraceSettings.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "FontLayer/GFException.h"
#include "LumarinLibrary/include/NLM.h"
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
    return NLM_E_ABORTED;
  } catch (const VT2::Exception& exception) {
    return exception.GetCode();
  } catch (const GFException&) {
    return NLM_E_FONT;
  } catch (const GCSimpleException& exception) {
    return exception.GetCode() == GCSimpleException::kEngineUnavailable ? NLM_E_COLOR_ENGINE : NLM_E_COLOR;
  } catch (const GCException&) {
    return NLM_E_COLOR;
  } catch (const GOSimpleException&) {
    return NLM_E_OBJECT_TOOL;
  } catch (const GOException&) {
    return NLM_E_OBJECT_MODEL;
  } catch (const GAExLowLevel& exception) {
    return exception.GetCode() == GACode::kPassword ? NLM_E_UNKNOWN_PASSWORD : NLM_E_PDF_LOW_LEVEL;
  } catch (const GAExWrongObjectType&) {
    return NLM_E_PDF_OBJECT_TYPE;
  } catch (const GAException&) {
    return NLM_E_PDF;
  } catch (const GMemoryException&) {
    return NLM_E_MEMORY;
  } catch (const GSimpleException&) {
    return NLM_E_BASIC_TOOLS;
  } catch (const GException&) {
    return NLM_E_BASIC;
  } catch (const std::bad_alloc&) {
    return NLM_E_MEMORY;
  } catch (...) {
    return NLM_E_LIBRARY;
  }
}

GLCAssertHandler::Callback hostCallback = nullptr;
void* hostData = nullptr;

}  // namespace

std::int32_t GLCHandleCurrentException() {
  const std::int32_t code = GetCode();
  try {
    throw;
  } catch (const GException& exception) {
    try {
      // Before the start there are no texts.
      if (code != NLM_E_NOT_INITIALIZED) GDCErrorContext::Instance().RecordException(exception);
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

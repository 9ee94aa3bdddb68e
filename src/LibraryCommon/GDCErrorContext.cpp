#include "LibraryCommon/GDCErrorContext.h"

#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"

namespace {

bool hasFailed = false;

}  // namespace

GDCErrorContext& GDCErrorContext::Instance() {
  static GDCErrorContext& context = *new GDCErrorContext;
  return context;
}

void GDCErrorContext::Clear() {
  errors_.clear();
  warnings_.clear();
  description_.Clear();
  english_.Clear();
}

std::int32_t GDCErrorContext::Top() const {
  if (!errors_.empty()) return errors_.back();
  return warnings_.empty() ? 0 : warnings_.back();
}

void GDCErrorContext::RecordException(const GException& exception) {
  const GLngMessage message = exception.GetFullMessage();
  description_ = message.ToString();
  const GLanguageScope scope(GString("enUS"));
  english_ = message.ToString();
}

void GLCSetErrorFlag() { hasFailed = true; }
void GLCClearErrorFlag() { hasFailed = false; }
void GLCCheckErrorFlag() {
  if (hasFailed) throw GLCException(NLM_E_LIBRARY);
}
void GLCCheckFlavorData() {
  if (!GflFlavorData::Get()) throw GLCException(NLM_E_LIBRARY_START);
}

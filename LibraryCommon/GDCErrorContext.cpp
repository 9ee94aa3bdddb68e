#include "LibraryCommon/GDCErrorContext.h"

#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "LibraryCommon/GLCException.h"

namespace {

bool hasFailed = false;

class EnglishScope {
 public:
  EnglishScope() { ExchangeCurrentLanguage(previous_, GString("enUS")); }
  EnglishScope(const EnglishScope&) = delete;
  EnglishScope& operator=(const EnglishScope&) = delete;
  ~EnglishScope() { SetCurrentLanguage(previous_); }

 private:
  GString previous_;
};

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
  const EnglishScope scope;
  english_ = message.ToString();
}

void GLCSetErrorFlag() { hasFailed = true; }
void GLCClearErrorFlag() { hasFailed = false; }
void GLCCheckErrorFlag() {
  if (hasFailed) throw GLCException(8888);
}
void GLCCheckFlavorData() {
  if (!GflFlavorData::Get()) throw GLCException(8002);
}

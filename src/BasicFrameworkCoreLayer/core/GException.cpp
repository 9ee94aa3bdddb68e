#include "BasicFrameworkCoreLayer/core/GException.h"

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

namespace {

thread_local GExceptionContext* innermost = nullptr;

}  // namespace

GExceptionContext::GExceptionContext() : outer_(innermost) { innermost = this; }

GExceptionContext::~GExceptionContext() { innermost = outer_; }

const GExceptionContext* GExceptionContext::GetInnermost() { return innermost; }

GLngMessage GExceptionLocation::GetMessage() const {
  if (text_) return GLngMessage(*text_);
  if (!second_) return GLngMessage(first_->GetNativeText());
  GLngMessage message(number_);
  message.AddArgString(first_->GetNativeText()).AddArgString(second_->GetNativeText());
  return message;
}

GException::GException(std::int32_t code) : code_(code) {
  if (code == GMemoryException::kCode) return;
  const GExceptionContext* context = GExceptionContext::GetInnermost();
  if (!context) return;
  try {
    context_ = std::make_shared<const GLngMessage>(context->GetMessage());
  } catch (const std::bad_alloc&) {  // the failure itself matters more than where it happened
  }
}

GException::~GException() = default;

GLngMessage GException::GetMessage() const { return GLngMessage(GetCode()); }

GLngMessage GException::GetFullMessage() const {
  if (!context_ || context_->IsEmpty()) return GetMessage();
  GLngMessage full = *context_;
  full.Append(GLngMessage(GString(": ")));
  full.Append(GetMessage());
  return full;
}

GCustomException::GCustomException(std::int32_t code, const GString& text)
    : GException(code), text_(std::make_shared<const GString>(text)) {}

GLngMessage GCustomException::GetMessage() const { return text_ ? GLngMessage(*text_) : GException::GetMessage(); }

GLngException::GLngException(std::int32_t code, const GString& argument) : GException(code) {
  auto message = std::make_shared<GLngMessage>(code);
  message->AddArgString(argument);
  message_ = std::move(message);
}

GLngException::GLngException(const GLngMessage& message)
    : GException(message.GetNumber()), message_(std::make_shared<const GLngMessage>(message)) {}

GLngMessage GLngException::GetMessage() const { return *message_; }

GExceptionHandler::~GExceptionHandler() = default;

void GExceptionHandler::HandleCurrent() {
  try {
    throw;
  } catch (const GMemoryException& exception) {
    HandleMemoryException(exception);
  } catch (const std::bad_alloc&) {
    HandleMemoryException(GMemoryException());
  } catch (const GSimpleException& exception) {
    HandleSimpleException(exception);
  } catch (const GAbortException&) {
    throw;
  } catch (const GException& exception) {
    HandleException(exception);
  }
}

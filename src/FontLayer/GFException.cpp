/*
 * Fills font exceptions with their messages and sorts the exception in flight by rethrowing it, so
 * that only font failures reach HandleFontException.
 */
#include "FontLayer/GFException.h"

GFException::GFException(std::int32_t code, const GLngMessage& message)
    : GException(code), message_(std::make_shared<const GLngMessage>(message)) {}

GFFreeTypeException::GFFreeTypeException(int error) : GFException(700001, GLngMessage(700001).AddArgInteger(error)) {}

void GFExceptionHandler::HandleCurrent() {
  try {
    throw;
  } catch (const GFException& exception) {
    HandleFontException(exception);
  }
}

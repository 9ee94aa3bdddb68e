/*
 * Rethrows the current exception to find its type, trying the derived class first.
 */
#include "colour/GCException.h"

void GCExceptionHandler::HandleCurrent() {
  try {
    throw;
  } catch (const GCSimpleException& exception) {
    HandleColorSimpleException(exception);
  } catch (const GCException& exception) {
    HandleColorException(exception);
  }
}

/*
 * Rethrows the exception now being handled to find its class, then calls the handler method for
 * it.
 */
#include "pdf-core/objects/GAExceptions.h"

GAExceptionHandler::~GAExceptionHandler() = default;

// Call it only inside a catch block, since a bare throw with nothing to rethrow ends the program.
void GAExceptionHandler::HandleCurrentException() {
  try {
    throw;
  } catch (const GAExLowLevel& e) {
    HandleLowLevel(e);
  } catch (const GAExWrongObjectType& e) {
    HandleWrongObjectType(e);
  } catch (const GASimpleException& e) {
    HandleSimple(e);
  } catch (const GAException& e) {
    HandleGAException(e);
  }
}

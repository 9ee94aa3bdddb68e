/*
 * Passes the exception in flight to the handler for its layer, most derived type first, or turns
 * it into one general failure; both need an active catch block.
 */
#include "PDFObjectLayer/core/GOExceptionPolicies.h"

#include "BasicFrameworkCoreLayer/core/GString.h"

void GODefaultExHandler::HandleCurrentException() {
  try {
    throw;
  } catch (const GOException&) {
    GOExceptionHandler::HandleCurrentException();
  } catch (const GAException&) {
    GAExceptionHandler::HandleCurrentException();
  } catch (...) {
    GExceptionHandler::HandleCurrent();
  }
}

void GODefaultExHandler::Report(const GException& exception) {
  if (GOErrorReporter* reporter = GOErrorReporter::Get()) reporter->Report(exception.GetText());
}

void GODefaultExHandler::ReportAndRethrow(const GException& exception) {
  Report(exception);
  // Rethrows the exception being handled, not the parameter.
  throw;
}

void GOGeneratorExHandler::HandleCurrentException() {
  try {
    throw;
  } catch (const GMemoryException&) {
    // Memory and abort failures keep their type; other GExceptions become 1121015.
    throw;
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    throw GOSimpleException(GOCode::kContentNotGenerated);
  }
}

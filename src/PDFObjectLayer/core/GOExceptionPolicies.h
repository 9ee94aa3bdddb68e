#pragma once

#include "PDFObjectLayer/core/GOException.h"

// What becomes of a failure inside a visit, unless the visitor knows better: it is reported and the walk goes on. A
// shortage of memory is reported and passed on; a user's abort and foreign exceptions just pass on. Every kind goes
// through Report, so that is all a derived handler needs to override.
class GODefaultExHandler : public GOExceptionHandler, public GAExceptionHandler, public GExceptionHandler {
 public:
  // Only inside a catch block.
  void HandleCurrentException() override;
  void HandleCurrent() override { HandleCurrentException(); }

  // Hands the text to the GOErrorReporter.
  virtual void Report(const GException& exception);
  [[noreturn]] void ReportAndRethrow(const GException& exception);

  void HandleGOException(const GOException& exception) override { Report(exception); }
  void HandleGOSimpleException(const GOSimpleException& exception) override { Report(exception); }
  void HandleGAException(const GAException& exception) override { Report(exception); }
  void HandleWrongObjectType(const GAExWrongObjectType& exception) override { Report(exception); }
  void HandleLowLevel(const GAExLowLevel& exception) override { Report(exception); }
  void HandleSimple(const GASimpleException& exception) override { Report(exception); }
  void HandleException(const GException& exception) override { Report(exception); }
  void HandleSimpleException(const GSimpleException& exception) override { Report(exception); }
  void HandleMemoryException(const GMemoryException& exception) override { ReportAndRethrow(exception); }
};

// The content generator's: half a content is of no use, so every failure ends it, as "Could not generate content". A
// shortage of memory and a user's abort stay what they are.
class GOGeneratorExHandler final : public GODefaultExHandler {
 public:
  void HandleCurrentException() override;
};

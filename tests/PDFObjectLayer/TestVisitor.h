#pragma once

#include "PDFObjectLayer/core/GOVCollector.h"

// A visitor that does nothing; what its operations throw is counted and dropped.
class TestVisitor : public GOVCollector, private GExceptionHandler {
 public:
  using GOVCollector::GOVCollector;
  int failures = 0;

  GExceptionHandler& GetExceptionHandler() override { return *this; }

 private:
  void HandleException(const GException&) override { ++failures; }
  void HandleMemoryException(const GMemoryException&) override { ++failures; }
  void HandleSimpleException(const GSimpleException&) override { ++failures; }
};

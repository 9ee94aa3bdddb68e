#pragma once

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOVCollector.h"

// A collector that knows whether it has seen everything, for those who conclude something from what is missing.
class GOVWatchfulCollector : public GOVCollector, protected GExceptionHandler {
 public:
  // Failures also go to the given handler, mostly that of the visitor that runs this one.
  explicit GOVWatchfulCollector(const GOObjectTypeSet& kinds, GExceptionHandler* handler = nullptr)
      : GOVCollector(kinds), handler_(handler) {}

  // A visit ended in an exception, or a content was not read to its end.
  bool HasFailed() const { return failed_; }

  GExceptionHandler& GetExceptionHandler() final { return *this; }
  void EndContent(GOContent& content) override { failed_ = failed_ || !content.IsComplete(); }

 private:
  void HandleCurrent() final {
    failed_ = true;
    (handler_ ? *handler_ : GOVCollector::GetExceptionHandler()).HandleCurrent();
  }
  void HandleException(const GException&) final { failed_ = true; }
  void HandleSimpleException(const GSimpleException&) final { failed_ = true; }
  void HandleMemoryException(const GMemoryException& exception) final { throw exception; }

  GExceptionHandler* handler_;
  bool failed_ = false;
};

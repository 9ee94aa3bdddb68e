#pragma once

#include <exception>
#include <memory>

#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"
#include "PDFObjectLayer/core/GOException.h"

// A content could not be read to its end. It has the code and the text of what went wrong.
class GOContentFailure final : public GOException {
 public:
  explicit GOContentFailure(const GException& cause)
      : GOException(cause.GetCode()),
        message_(std::make_shared<const GLngMessage>(cause.GetMessage())),
        fullMessage_(std::make_shared<const GLngMessage>(cause.GetFullMessage())) {
    const auto* const system = dynamic_cast<const PUNIXSystemException*>(&cause);
    if (system && system->IsPassing()) passingCause_ = std::make_exception_ptr(*system);
  }
  GLngMessage GetMessage() const override { return *message_; }
  GLngMessage GetFullMessage() const override { return *fullMessage_; }
  // Null unless the file was out of reach for a moment, which says nothing of the content.
  const std::exception_ptr& GetPassingCause() const { return passingCause_; }

 private:
  std::shared_ptr<const GLngMessage> message_, fullMessage_;
  std::exception_ptr passingCause_;
};

// Puts a new content in its place and has it read. A failure becomes the content's own. A cancellation and a shortage
// of memory say nothing about it: they pass on, and the place is empty again.
template <class Content, class Read>
Content* GOReadContent(std::unique_ptr<Content>& place, std::unique_ptr<Content> content, Read read) {
  place = std::move(content);
  place->SetComplete(false);
  try {
    try {
      read(*place);
      place->SetComplete(true);
    } catch (const GAbortException&) {
      throw;
    } catch (const GMemoryException&) {
      throw;
    } catch (const GException& failure) {
      place->SetFailure(failure);
    }
  } catch (...) {
    place.reset();
    throw;
  }
  return place.get();
}

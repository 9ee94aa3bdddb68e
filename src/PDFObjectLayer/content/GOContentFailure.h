#pragma once

#include <memory>

#include "PDFObjectLayer/core/GOException.h"

// A content could not be read to its end. It has the code and the text of what went wrong.
class GOContentFailure final : public GOException {
 public:
  explicit GOContentFailure(const GException& cause)
      : GOException(cause.GetCode()),
        message_(std::make_shared<const GLngMessage>(cause.GetMessage())),
        fullMessage_(std::make_shared<const GLngMessage>(cause.GetFullMessage())) {}
  GLngMessage GetMessage() const override { return *message_; }
  GLngMessage GetFullMessage() const override { return *fullMessage_; }

 private:
  std::shared_ptr<const GLngMessage> message_, fullMessage_;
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

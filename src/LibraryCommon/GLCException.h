#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GException.h"

// A failure that the host hears of by a result code of its own. The texts of result codes are the messages from
// kFirstMessage on.
class GLCException : public GException {
 public:
  static constexpr std::int32_t kFirstMessage = 10000000;

  explicit GLCException(std::int32_t errorCode) : errorCode_(errorCode) {}
  // Tells what went wrong inside where the code alone would say too little.
  GLCException(std::int32_t errorCode, const GLngMessage& cause)
      : errorCode_(errorCode), cause_(std::make_shared<GLngMessage>(cause)) {}
  GLCException(std::int32_t errorCode, const GException& cause) : GLCException(errorCode, cause.GetMessage()) {}

  std::int32_t GetErrorCode() const { return errorCode_; }
  GLngMessage GetMessage() const override { return cause_ ? *cause_ : GLngMessage(kFirstMessage + errorCode_); }

 private:
  std::int32_t errorCode_;
  std::shared_ptr<const GLngMessage> cause_;
};

// One about what the library stands on: its folders, its resources, its settings.
class GDCException : public GLCException {
 public:
  using GLCException::GLCException;
};

#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"

// A failure of the network. Its code is the number of its message, which may name two things.
class GNException final : public GException {
 public:
  explicit GNException(std::int32_t code) : GNException(code, GLngMessage(code)) {}
  GNException(std::int32_t code, const GString& first, const GString& second)
      : GNException(code, GLngMessage(code).AddArgString(first).AddArgString(second)) {}

  GLngMessage GetMessage() const override { return *message_; }

 private:
  GNException(std::int32_t code, const GLngMessage& message)
      : GException(code), message_(std::make_shared<const GLngMessage>(message)) {}

  std::shared_ptr<const GLngMessage> message_;
};

// Codes that several units raise. Those of single protocols stand where they are made.
namespace GNCode {
constexpr std::int32_t kInternal = 10111001;
constexpr std::int32_t kNotStarted = 10111146;  // the library below can't work
constexpr std::int32_t kInvalidArgument = 10111030;
constexpr std::int32_t kUserAbort = 10111172;
constexpr std::int32_t kServerType = 10111173;
}  // namespace GNCode

#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"

// Failures of colour management.
class GCException : public GException {
 public:
  using GException::GException;
};

// One that a numbered message describes; several codes may share a message and the reverse.
class GCSimpleException final : public GCException {
 public:
  static constexpr std::int32_t kEngineUnavailable = 1200002;
  static constexpr std::int32_t kConversionFailed = 1200004;  // "Color conversion failed"
  static constexpr std::int32_t kInvalidProfile = 1200010;    // "Invalid ICC profile was found"
  // "Color conversion was not possible because the requested CMM engine was not available."
  static constexpr std::int32_t kEngineUnavailableMessage = 1200012;

  explicit GCSimpleException(std::int32_t code) : GCSimpleException(code, code) {}
  GCSimpleException(std::int32_t code, std::int32_t message) : GCException(code), message_(message) {}
  GLngMessage GetMessage() const override { return GLngMessage(message_); }

 private:
  std::int32_t message_;
};

// Deals with the colour exception now being handled; every other exception passes on.
class GCExceptionHandler {
 public:
  virtual ~GCExceptionHandler() = default;
  // Only inside a catch block.
  virtual void HandleCurrent();
  virtual void HandleColorSimpleException(const GCSimpleException& exception) = 0;
  virtual void HandleColorException(const GCException& exception) = 0;
};

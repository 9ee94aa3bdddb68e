#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GException.h"

// A failure of cryptography, with OpenSSL's own words where it has some.
class GCryptException final : public GException {
 public:
  static constexpr std::int32_t kUnsupportedPKCS7 = 10001;
  static constexpr std::int32_t kUnsupportedPrivateKey = 10002;
  static constexpr std::int32_t kUnsupportedAlgorithm = 10003;
  static constexpr std::int32_t kDecodingFailed = 10004;
  static constexpr std::int32_t kEncodingFailed = 10007;

  explicit GCryptException(std::int32_t code, const GBuffer& detail = GBuffer()) : GException(code), detail_(detail) {}
  // Ends with the detail in parentheses, where there is one.
  GLngMessage GetFullMessage() const override;
  const GBuffer& GetDetail() const { return detail_; }

 private:
  GBuffer detail_;
};

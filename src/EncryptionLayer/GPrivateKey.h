#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

struct evp_pkey_st;

// A private key, or none. Copies share it.
class GPrivateKey {
 public:
  GPrivateKey() = default;
  // Throws GCryptException 10002 for a text without a key or another passphrase than its own.
  GPrivateKey(const GBuffer& pem, const GBuffer& passphrase);
  explicit GPrivateKey(std::shared_ptr<evp_pkey_st> key) : key_(std::move(key)) {}

  explicit operator bool() const { return key_ != nullptr; }
  // Encrypted with AES-256 unless the passphrase is empty. Throws 10002 when there is no key.
  GBuffer GetPEM(const GBuffer& passphrase) const;
  evp_pkey_st* GetEVPKey() const { return key_.get(); }

 private:
  std::shared_ptr<evp_pkey_st> key_;
};

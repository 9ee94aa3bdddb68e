#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

struct evp_cipher_ctx_st;

// The RC4 cipher over a stream; what encrypts also decrypts. The key must not be empty.
class GRC4EnDeCrypt final : public GInStream {
 public:
  GRC4EnDeCrypt(GInStreamRef source, const GBuffer& key);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  void Start();

  GInStreamRef source_;
  GBuffer key_;
  std::array<std::uint8_t, 256> permutation_;
  std::uint8_t i_ = 0, j_ = 0;
};

// AES over a stream, with a key of 16, 24 or 32 bytes (else 2463). Encrypted data end with 1 to 16 bytes of padding;
// when blocks are chained, they begin with the initialisation vector. Data that end inside a block (2453) or with wrong
// padding (2452) are an error once all before it is delivered.
class GAESEnDeCrypt final : public GInStream {
 public:
  // To recover is to decrypt what others wrote: whole blocks count, also before a line end that was taken for data,
  // padding only where it is right, and no end is an error.
  enum Direction { kEncrypt = 0, kDecrypt = 1, kRecover = 2 };
  enum Mode { kSingleBlocks = 0, kChained = 1 };

  // The vector is for encrypting in chained mode: 16 bytes (else 2462), or none for a random one.
  GAESEnDeCrypt(GInStreamRef source, const GBuffer& key, Direction direction, Mode mode,
                const GBuffer& vector = GBuffer());
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  // When decrypting, the vector is read anew.
  void Rewind() override;

  // In chained mode the one that the data begin with; empty when there are none to decrypt.
  void GetIV(GBuffer& out) const { out = vector_; }
  // Fit for keys.
  static void FillRandomBytes(GBuffer& out, std::int32_t count);

 private:
  struct Free {
    void operator()(evp_cipher_ctx_st* context) const;
  };
  GAESEnDeCrypt(std::unique_ptr<GInStream> source, const GAESEnDeCrypt& original);
  void SetUpIV();
  void ProcessBlocks();

  GInStreamRef source_;
  GBuffer key_;
  Direction direction_;
  Mode mode_;
  GBuffer vector_;
  std::unique_ptr<evp_cipher_ctx_st, Free> cipher_;
  GPendingBytes pending_;
  bool ended_ = false;
  std::int32_t error_ = 0;  // what ended it
};

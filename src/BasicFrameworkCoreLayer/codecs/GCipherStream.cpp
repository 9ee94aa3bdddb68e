/*
 * Encrypts or decrypts a source while it is read. The RC4 class changes the bytes in the caller's
 * memory, one for one; the AES class passes chunks through OpenSSL and keeps the result in
 * pending_. It handles the padding itself, which is why the last 16 bytes at hand are held back
 * until the source has shown whether it goes on. Trouble at the end is kept in error_ and thrown
 * only after the bytes before it are delivered.
 */
#include "BasicFrameworkCoreLayer/codecs/GCipherStream.h"

#include <sys/random.h>

#include <algorithm>
#include <cerrno>
#include <numeric>

#include <openssl/evp.h>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

constexpr std::int32_t kBlock = 16;
// Must be a multiple of kBlock, so that only the last chunk can end inside a block.
constexpr std::int32_t kChunk = 1 << 15;

const EVP_CIPHER* GetCipher(std::int32_t keyLength, GAESEnDeCrypt::Mode mode) {
  const bool chained = mode == GAESEnDeCrypt::kChained;
  switch (keyLength) {
    case 16:
      return chained ? EVP_aes_128_cbc() : EVP_aes_128_ecb();
    case 24:
      return chained ? EVP_aes_192_cbc() : EVP_aes_192_ecb();
    case 32:
      return chained ? EVP_aes_256_cbc() : EVP_aes_256_ecb();
  }
  throw GSimpleException(GErrorCode::kAESKeyLength);
}

// The padding of the block that ends at `end`, or -1 when it is none. Some writers leave a last byte of 0 instead.
std::int32_t GetPadding(const std::uint8_t* end) {
  // Needs a whole block in front of `end`. A block ending in 3, 3, 3 gives 3, one ending in 2, 3,
  // 3 gives -1; a last byte of 0 makes the range empty and gives 0, so nothing is cut.
  const std::int32_t padding = end[-1];
  if (padding > kBlock) return -1;
  return std::all_of(end - padding, end, [padding](std::uint8_t byte) { return byte == padding; }) ? padding : -1;
}

}  // namespace

GRC4EnDeCrypt::GRC4EnDeCrypt(GInStreamRef source, const GBuffer& key) : source_(std::move(source)), key_(key) {
  // Start takes the index modulo the key length, which must not be 0.
  if (key_.IsEmpty()) throw GSimpleException(GErrorCode::kInvalidData);
  Start();
}

// Reading keeps changing the permutation, so a new pass has to build it from the key again.
void GRC4EnDeCrypt::Start() {
  std::iota(permutation_.begin(), permutation_.end(), std::uint8_t{0});
  std::uint8_t j = 0;
  for (std::int32_t i = 0; i < 256; ++i) {
    j = static_cast<std::uint8_t>(j + permutation_[i] + key_[i % key_.GetLength()]);
    std::swap(permutation_[i], permutation_[j]);
  }
  i_ = j_ = 0;
}

std::int32_t GRC4EnDeCrypt::ReadInto(std::uint8_t* out, std::int32_t count) {
  const std::int32_t read = source_->ReadInto(out, count);
  std::uint8_t i = i_, j = j_;
  // At the end of the source `read` is -1: the loop is skipped and the value passed on.
  for (std::int32_t at = 0; at < read; ++at) {
    // A reference, so after the swap `a` is the new value of slot i. The 8-bit indices wrap from
    // 255 to 0 by themselves.
    std::uint8_t& a = permutation_[++i];
    j = static_cast<std::uint8_t>(j + a);
    std::swap(a, permutation_[j]);
    out[at] ^= permutation_[static_cast<std::uint8_t>(a + permutation_[j])];
  }
  i_ = i, j_ = j;
  return read;
}

void GRC4EnDeCrypt::Rewind() {
  source_->Rewind();
  Start();
}

std::unique_ptr<GInStream> GRC4EnDeCrypt::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  auto copy = std::make_unique<GRC4EnDeCrypt>(std::move(source), key_);
  // Replaces the fresh state from the constructor, so that the copy goes on in the middle of the
  // key stream.
  copy->permutation_ = permutation_;
  copy->i_ = i_, copy->j_ = j_;
  return copy;
}

GAESEnDeCrypt::GAESEnDeCrypt(GInStreamRef source, const GBuffer& key, Direction direction, Mode mode,
                             const GBuffer& vector)
    : source_(std::move(source)),
      key_(key),
      direction_(direction),
      mode_(mode),
      vector_(vector),
      cipher_(EVP_CIPHER_CTX_new()) {
  if (!cipher_) throw GMemoryException();
  // When decrypting in chained mode this already reads the first block of the source.
  SetUpIV();
}

// For Clone. SetUpIV is not called, as it would take 16 bytes from the middle of the source for
// the vector.
GAESEnDeCrypt::GAESEnDeCrypt(std::unique_ptr<GInStream> source, const GAESEnDeCrypt& original)
    : source_(std::move(source)),
      key_(original.key_),
      direction_(original.direction_),
      mode_(original.mode_),
      vector_(original.vector_),
      cipher_(EVP_CIPHER_CTX_new()),
      pending_(original.pending_),
      ended_(original.ended_),
      error_(original.error_) {
  if (!cipher_) throw GMemoryException();
  // Once ended_ is set the context is not used before SetUpIV runs again, and it may never have
  // been initialised.
  if (!ended_ && !EVP_CIPHER_CTX_copy(cipher_.get(), original.cipher_.get())) throw GException();
}

void GAESEnDeCrypt::Free::operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }

void GAESEnDeCrypt::FillRandomBytes(GBuffer& out, std::int32_t count) {
  out.SetLength(std::max(count, 0));
  for (std::int32_t at = 0; at < count;) {
    const ssize_t got = getrandom(out.GetWritable() + at, static_cast<std::size_t>(count - at), 0);
    if (got < 0 && errno != EINTR) throw GException();
    // An interrupted call adds nothing and is repeated; a short one is continued behind the bytes
    // it gave.
    at += static_cast<std::int32_t>(std::max<ssize_t>(got, 0));
  }
}

void GAESEnDeCrypt::SetUpIV() {
  const EVP_CIPHER* cipher = GetCipher(key_.GetLength(), mode_);
  pending_.Clear();
  ended_ = false;
  error_ = 0;
  if (mode_ == kChained) {
    if (direction_ == kEncrypt) {
      // The random vector stays in vector_, so a pass after Rewind yields the same bytes.
      if (vector_.IsEmpty()) FillRandomBytes(vector_, kBlock);
      if (vector_.GetLength() != kBlock) throw GSimpleException(GErrorCode::kInvalidDataToEncode);
      // The vector precedes the encrypted data, unencrypted, where decryption looks for it.
      pending_.Append(vector_.GetData(), kBlock);
    } else {
      // The vector comes from the source and replaces one given by the caller.
      const std::int32_t read = ReadFully(*source_, vector_, kBlock);
      // An empty source gives an empty result. kRecover treats a source shorter than the vector
      // alike.
      ended_ = read == 0 || (read < kBlock && direction_ == kRecover);
      if (ended_) return;
      if (read < kBlock) throw GSimpleException(GErrorCode::kInvalidData);
    }
  }
  if (!EVP_CipherInit_ex(cipher_.get(), cipher, nullptr, key_.GetData(),
                         mode_ == kChained ? vector_.GetData() : nullptr, direction_ == kEncrypt) ||
      !EVP_CIPHER_CTX_set_padding(cipher_.get(), 0)) {
    throw GException();
  }
}

void GAESEnDeCrypt::ProcessBlocks() {
  // The length of pending_ now includes the whole chunk; Content gives back what is not filled, on
  // every way out.
  std::uint8_t* data = pending_.Extend(kChunk);
  std::int32_t count = 0;
  struct Content {  // right also when the source throws
    GPendingBytes& pending;
    const std::int32_t& count;
    ~Content() { pending.Commit(kChunk - count); }
  } content{pending_, count};

  const std::int32_t read = static_cast<std::int32_t>(ReadFully(*source_, data, kChunk));
  ended_ = read < kChunk;
  std::int32_t whole = read / kBlock * kBlock;
  if (ended_ && direction_ == kEncrypt) {
    // 20 bytes get 12 bytes of value 12, and 32 bytes get a whole block of value 16. It fits,
    // because an ended chunk has at most 32767 bytes and is filled up to 32768 at most.
    std::fill(data + read, data + whole + kBlock, static_cast<std::uint8_t>(whole + kBlock - read));
    whole += kBlock;
  }
  int processed = 0;
  if (whole > 0 && !EVP_CipherUpdate(cipher_.get(), data, &processed, data, whole)) throw GException();
  count = whole;
  if (!ended_ || direction_ == kEncrypt) return;
  // kRecover instead drops the incomplete block and looks for padding in the last whole one.
  if (whole < read && direction_ == kDecrypt) {
    error_ = GErrorCode::kUnexpectedEnd;
  } else if (pending_.GetLength() - kChunk + whole > 0) {  // the last block may be one that was kept back
    const std::int32_t padding = GetPadding(data + whole);
    if (padding >= 0) {
      // If the source ended exactly with the previous chunk, whole is 0 and count drops below 0: a
      // padding of 5 makes Content give back 32773 bytes, five of them from the block kept back.
      count -= padding;
    } else if (direction_ == kDecrypt) {
      // Here the block is dropped and the error noted, while kRecover delivers it unchanged.
      error_ = GErrorCode::kInvalidData;
      count -= kBlock;
    }
  }
}

std::int32_t GAESEnDeCrypt::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t delivered = 0;
  while (delivered < count) {
    // The last block is kept back until its successor is there: it may hold the padding.
    const std::int32_t have = pending_.GetLength() - (ended_ ? 0 : kBlock);
    if (have > 0) {
      delivered += pending_.Take(out + delivered, std::min(count - delivered, have));
    } else if (!ended_) {
      ProcessBlocks();
    } else {
      break;
    }
  }
  if (delivered > 0) return delivered;
  // error_ stays set until Rewind, so further reads throw again.
  if (error_ && count > 0) throw GSimpleException(error_);
  return -1;
}

void GAESEnDeCrypt::Rewind() {
  // Has to come first, as SetUpIV may read the vector from the source.
  source_->Rewind();
  SetUpIV();
}

std::unique_ptr<GInStream> GAESEnDeCrypt::Clone() const {
  std::unique_ptr<GInStream> source = source_->Clone();
  if (!source) return nullptr;
  return std::unique_ptr<GInStream>(new GAESEnDeCrypt(std::move(source), *this));
}

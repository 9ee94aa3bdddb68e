/*
 * Encrypts and decrypts short secrets with AES-256-GCM under one key for each user. The key is
 * read from the user's preferences folder, or made and stored there, at the first call that needs
 * it, and then shared by all later ones in the process. A guarded secret carries its own nonce and
 * tag, so revealing it needs only the key.
 */
#include "EncryptionLayer/GUserSecret.h"

#include <array>
#include <cstring>

#include <openssl/evp.h>
#include <openssl/rand.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PUNIXSystemException.h"
#include "EncryptionLayer/GOpenSSL.h"

namespace {

// What is guarded is the nonce, the encrypted bytes and the tag.
constexpr std::int32_t kKeyLength = 32, kNonceLength = 12, kTagLength = 16;
using SecretKey = std::array<std::uint8_t, kKeyLength>;
using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, GOpenSSLDeleter<EVP_CIPHER_CTX_free>>;

void FillRandom(std::uint8_t* out, std::int32_t count) {
  if (RAND_bytes(out, count) != 1) throw GSimpleException(GErrorCode::kInvalidDataToEncode);
}

// A key that serves only this process would spoil what is stored with it until a later attempt succeeds.
bool IsPassing(const GException& failure) {
  const auto* system = dynamic_cast<const PUNIXSystemException*>(&failure);
  return system && system->IsPassing();
}

bool ReadKey(const GPathName& path, SecretKey& key) {
  try {
    const GFileBase file(path, GFileBase::kRead | GFileBase::kNoReadLock);
    return file.ReadAt(0, key.data(), kKeyLength) == kKeyLength;
  } catch (const GException& failure) {
    // Passed on rather than answered with false, since false makes LoadOrMakeKey create a new key
    // although a good one may be there.
    if (IsPassing(failure)) throw;
    return false;
  }
}

SecretKey LoadOrMakeKey() {
  SecretKey key;
  const GPathName path(GFileSystem::GetSpecialFolder(kUserPrefsFolder), GPathName("Secrets.key"));
  if (ReadKey(path, key)) return key;
  FillRandom(key.data(), kKeyLength);
  try {
    GFileBase file(path, GFileBase::kWrite | GFileBase::kCreate | GFileBase::kExclusive | GFileBase::kUnnamed);
    // Written before GiveName, so that the file has its content by the time it gets its name.
    file.WriteAt(0, key.data(), kKeyLength);
    file.GiveName();
    file.Close();
  } catch (const GException& failure) {
    if (IsPassing(failure)) throw;
    SecretKey other;  // another process was faster
    // Both processes must use the same key, or neither could read what the other stored. If this
    // read fails too, the new key serves without being kept.
    if (ReadKey(path, other)) return other;
  }
  return key;
}

const SecretKey& TheKey() {
  // When LoadOrMakeKey throws, the static stays uninitialised and the next call tries again.
  static const SecretKey key = LoadOrMakeKey();
  return key;
}

}  // namespace

GBuffer GGuardSecret(const GBuffer& secret) {
  // A secret of 10 bytes gives 38: the nonce at 0, the encrypted bytes at 12, the tag at 22.
  std::string out(static_cast<std::size_t>(kNonceLength + secret.GetLength() + kTagLength), '\0');
  auto* const bytes = reinterpret_cast<std::uint8_t*>(out.data());
  // GCM must not see the same nonce twice under one key, so each call draws a new one. Guarding
  // the same secret again therefore gives other bytes.
  FillRandom(bytes, kNonceLength);
  const CipherContext context(EVP_CIPHER_CTX_new());
  int count = 0, rest = 0;
  // The order is fixed: the tag exists only after EVP_EncryptFinal_ex.
  if (!context || EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, TheKey().data(), bytes) != 1 ||
      EVP_EncryptUpdate(context.get(), bytes + kNonceLength, &count,
                        reinterpret_cast<const std::uint8_t*>(secret.View().data()), secret.GetLength()) != 1 ||
      EVP_EncryptFinal_ex(context.get(), bytes + kNonceLength + count, &rest) != 1 ||
      EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, kTagLength, bytes + kNonceLength + count + rest) != 1)
    throw GSimpleException(GErrorCode::kInvalidDataToEncode);
  return GBuffer(std::string_view(out));
}

bool GRevealSecret(const GBuffer& guarded, GBuffer& secret) {
  // Emptied first, so that each return of false leaves it empty. It must not be the same object as
  // guarded.
  secret = GBuffer();
  const std::int32_t length = guarded.GetLength() - kNonceLength - kTagLength;
  // Nonce and tag take 28 bytes; exactly 28 is a guarded empty secret.
  if (length < 0) return false;
  std::string tagged(guarded.View()), out(static_cast<std::size_t>(length), '\0');
  auto* const bytes = reinterpret_cast<std::uint8_t*>(tagged.data());
  auto* const plain = reinterpret_cast<std::uint8_t*>(out.data());
  const CipherContext context(EVP_CIPHER_CTX_new());
  int count = 0, rest = 0;
  // EVP_DecryptUpdate puts out bytes that are not yet checked. Only EVP_DecryptFinal_ex compares
  // the tag, which must be set before it, so the result stays in out until then.
  if (!context || EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, TheKey().data(), bytes) != 1 ||
      EVP_DecryptUpdate(context.get(), plain, &count, bytes + kNonceLength, length) != 1 ||
      EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, kTagLength, bytes + kNonceLength + length) != 1 ||
      EVP_DecryptFinal_ex(context.get(), plain + count, &rest) != 1)
    return false;
  secret = GBuffer(std::string_view(out));
  return true;
}

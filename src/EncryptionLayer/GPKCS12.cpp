/*
 * Reads a PKCS#12 file and hands out its key and certificates as objects of OpenSSL's default
 * context. The file is decoded and decrypted in a separate context that also has the legacy
 * ciphers; then the key and certificates are encoded to DER and decoded again to leave that
 * context. Failures become exceptions with the file's name and, for parsing and moving, OpenSSL's
 * reason where it gives one.
 */
#include "EncryptionLayer/GPKCS12.h"

#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <openssl/x509.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "EncryptionLayer/GOpenSSL.h"

namespace {

// Numbers of texts that GEncryptionLayer registers; both places must agree.
constexpr std::int32_t kWithOpenSSLText = 10050;
constexpr std::int32_t kNotOpened = 10051;
constexpr std::int32_t kNoPKCS12 = 10052;
constexpr std::int32_t kNotParsed = 10053;
constexpr std::int32_t kBadPrivateKey = 10054;
constexpr std::int32_t kNoPrivateKey = 10055;
constexpr std::int32_t kBadCertificate = 10056;
constexpr std::int32_t kNoCertificate = 10057;

[[noreturn]] void Throw(std::int32_t message, const GPathName& path) {
  GString text = LookupMessage(message);
  text.Format1(path.GetText());
  throw GCustomException(GException::kGeneral, text);
}

[[noreturn]] void ThrowWithOpenSSLText(std::int32_t message, const GPathName& path) {
  const GBuffer detail = GTakeOpenSSLError();
  // Without a reason from OpenSSL the plain text has to do, or the message would end in an empty
  // part after the colon.
  if (detail.IsEmpty()) Throw(message, path);
  GString what = LookupMessage(message);
  what.Format1(path.GetText());
  GString text = LookupMessage(kWithOpenSSLText);
  text.Format2(what, GString::FromUTF8(detail.View()));
  throw GCustomException(GException::kGeneral, text);
}

// Files of older programs use ciphers that OpenSSL keeps in a provider of its own. It is loaded in a context apart,
// because loading it for all would change what the host's own calls find.
OSSL_LIB_CTX* GetContext() {
  // Made once, at first use, and kept for the life of the process, since providers are costly to
  // load and later files need them too.
  static OSSL_LIB_CTX* const context = [] {
    OSSL_LIB_CTX* made = OSSL_LIB_CTX_new();
    OSSL_PROVIDER_load(made, "default");
    OSSL_PROVIDER_load(made, "legacy");
    return made;
  }();
  return context;
}

// The same key in the context that everything else works in.
EVP_PKEY* MoveToDefaultContext(const EVP_PKEY* key) {
  unsigned char* data = nullptr;
  const int length = i2d_PrivateKey(key, &data);
  if (length < 1) return nullptr;
  const unsigned char* at = data;
  EVP_PKEY* const moved = d2i_AutoPrivateKey(nullptr, &at, length);
  // The buffer holds the private key unencrypted, so it is wiped before it is freed.
  OPENSSL_clear_free(data, static_cast<std::size_t>(length));
  return moved;
}

// Empty when it fails.
GX509Certificate MoveToDefaultContext(X509* certificate) {
  unsigned char* data = nullptr;
  const int length = i2d_X509(certificate, &data);
  if (length < 1) return {};
  const unsigned char* at = data;
  X509* const moved = d2i_X509(nullptr, &at, length);
  OPENSSL_free(data);
  return moved ? GX509Certificate(std::shared_ptr<X509>(moved, X509_free)) : GX509Certificate();
}

// Frees the stack and the certificates in it; a deleter takes a function with one argument, and
// sk_X509_pop_free has two.
void FreeAll(STACK_OF(X509) * certificates) { sk_X509_pop_free(certificates, X509_free); }

}  // namespace

GPKCS12::GPKCS12(const GPathName& path, const GBuffer& passphrase) {
  const GBIO file(BIO_new_file(path.GetNative().c_str(), "rb"));
  if (!file) Throw(kNotOpened, path);
  // The empty object carries the separate context into the decoding, and from there PKCS12_parse
  // finds the legacy ciphers.
  PKCS12* target = PKCS12_init_ex(NID_pkcs7_data, GetContext(), nullptr);
  const bool read = target && d2i_PKCS12_bio(file.get(), &target);
  // Takes ownership only after the read, because a failed d2i call may free the object and clear
  // the pointer.
  const std::unique_ptr<PKCS12, GOpenSSLDeleter<PKCS12_free>> content(target);
  if (!read) Throw(kNoPKCS12, path);

  // ERR_get_error returns the oldest entry, so one left from earlier work would be reported as the
  // reason for this failure.
  ERR_clear_error();
  EVP_PKEY* foundKey = nullptr;
  X509* foundCertificate = nullptr;
  STACK_OF(X509)* foundOthers = nullptr;
  if (!PKCS12_parse(content.get(), passphrase.CStr(), &foundKey, &foundCertificate, &foundOthers)) {
    ThrowWithOpenSSLText(kNotParsed, path);
  }
  // A successful parse can still leave any of the three null. They get owners at once, so that the
  // throws below leak nothing.
  const std::unique_ptr<EVP_PKEY, GOpenSSLDeleter<EVP_PKEY_free>> key(foundKey);
  const std::unique_ptr<X509, GOpenSSLDeleter<X509_free>> certificate(foundCertificate);
  const std::unique_ptr<STACK_OF(X509), GOpenSSLDeleter<FreeAll>> others(foundOthers);
  if (!key) Throw(kNoPrivateKey, path);
  EVP_PKEY* const ownKey = MoveToDefaultContext(key.get());
  if (!ownKey) ThrowWithOpenSSLText(kBadPrivateKey, path);
  key_ = GPrivateKey(std::shared_ptr<EVP_PKEY>(ownKey, EVP_PKEY_free));
  if (!certificate) Throw(kNoCertificate, path);
  certificate_ = MoveToDefaultContext(certificate.get());
  if (!certificate_) ThrowWithOpenSSLText(kBadCertificate, path);
  // For a null stack sk_X509_num returns -1 and the loop does not run. A certificate that can't be
  // moved is appended as an empty one, which signing in GPKCS7 skips.
  for (int i = 0; i < sk_X509_num(others.get()); ++i) {
    furtherCertificates_.Append(MoveToDefaultContext(sk_X509_value(others.get(), i)));
  }
}

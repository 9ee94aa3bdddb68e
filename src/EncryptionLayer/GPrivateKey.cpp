/*
 * Reads and writes private keys as PEM text through memory BIOs. Both directions clear OpenSSL's
 * error queue first, so that the detail in an exception belongs to the call that failed.
 */
#include "EncryptionLayer/GPrivateKey.h"

#include <openssl/pem.h>

#include "EncryptionLayer/GCryptException.h"
#include "EncryptionLayer/GOpenSSL.h"

GPrivateKey::GPrivateKey(const GBuffer& pem, const GBuffer& passphrase) {
  ERR_clear_error();
  // A null passphrase would make OpenSSL ask for one on the terminal.
  char* const secret = const_cast<char*>(passphrase.CStr());
  // With no callback given, OpenSSL takes the last argument as a passphrase that ends at its first
  // zero byte.
  EVP_PKEY* const key = PEM_read_bio_PrivateKey(GOpenBIO(pem).get(), nullptr, nullptr, secret);
  if (!key) throw GCryptException(GCryptException::kUnsupportedPrivateKey, GTakeOpenSSLError());
  key_.reset(key, EVP_PKEY_free);
}

GBuffer GPrivateKey::GetPEM(const GBuffer& passphrase) const {
  ERR_clear_error();
  const GBIO bio(BIO_new(BIO_s_mem()));
  const EVP_CIPHER* const cipher = passphrase.IsEmpty() ? nullptr : EVP_aes_256_cbc();
  // A null cipher makes OpenSSL write the key unencrypted. With no key, nothing in OpenSSL has
  // failed and the exception's detail is empty.
  if (!key_ || !PEM_write_bio_PrivateKey(bio.get(), key_.get(), cipher, passphrase.GetData(), passphrase.GetLength(),
                                         nullptr, nullptr)) {
    throw GCryptException(GCryptException::kUnsupportedPrivateKey, GTakeOpenSSLError());
  }
  return GTakeBIOContent(bio.get());
}

/*
 * Makes and checks detached signatures over a stream. One constructor decodes an existing
 * signature and sorts its certificates into the signer's and the others; the other constructor
 * signs and keeps the encoding. Both only remember the stream's address, and Verify reads it again
 * from the start. OpenSSL gets at the stream through StreamBIO, which holds back exceptions until
 * the OpenSSL call has returned, so RethrowFailure must follow before the result is used.
 */
#include "EncryptionLayer/GPKCS7.h"

#include <exception>

#include <openssl/cms.h>
#include <openssl/x509.h>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "EncryptionLayer/GCryptException.h"
#include "EncryptionLayer/GOpenSSL.h"

namespace {

// Lets OpenSSL read a stream from its start. Exceptions must not cross its frames, so the first is kept.
class StreamBIO {
 public:
  explicit StreamBIO(GInStream& stream) : stream_(stream), bio_(BIO_new(GetMethod())) {
    stream.Rewind();
    if (!bio_) throw GMemoryException();
    // The BIO points back to this object, which must therefore stay where it was built.
    BIO_set_data(bio_.get(), this);
    // OpenSSL refuses to read from a BIO that is not marked as initialised.
    BIO_set_init(bio_.get(), 1);
  }
  BIO* Get() const { return bio_.get(); }
  void RethrowFailure() const {
    if (failure_) std::rethrow_exception(failure_);
  }

 private:
  static int Read(BIO* bio, char* out, int count) {
    StreamBIO& self = *static_cast<StreamBIO*>(BIO_get_data(bio));
    // After a failure the stream is not touched again, and the first exception is the one that
    // gets out.
    if (self.failure_) return -1;
    try {
      return static_cast<int>(ReadFully(self.stream_, reinterpret_cast<std::uint8_t*>(out), count));
    } catch (...) {
      self.failure_ = std::current_exception();
      return -1;
    }
  }
  // A source has nothing to flush, so that counts as done; other commands get 0.
  static long Control(BIO*, int command, long, void*) { return command == BIO_CTRL_FLUSH; }

  static const BIO_METHOD* GetMethod() {
    static const BIO_METHOD* const method = [] {
      BIO_METHOD* made = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "GInStream glue");
      BIO_meth_set_read(made, Read);
      BIO_meth_set_ctrl(made, Control);
      return made;
    }();
    return method;
  }

  GInStream& stream_;
  GBIO bio_;
  std::exception_ptr failure_;
};

const EVP_MD* FindDigest(const GBuffer& name) {
  if (name == "SHA-1") return EVP_sha1();
  if (name == "SHA-256") return EVP_sha256();
  if (name == "SHA-384") return EVP_sha384();
  if (name == "SHA-512") return EVP_sha512();
  if (name == "RIPEMD-160") return EVP_ripemd160();
  throw GCryptException(GCryptException::kUnsupportedAlgorithm);
}

GX509Certificate Share(X509* certificate) {
  // The shared pointer gives back one reference, so it needs its own; the stack the certificate
  // came from keeps the other.
  X509_up_ref(certificate);
  return GX509Certificate(std::shared_ptr<X509>(certificate, X509_free));
}

// False as soon as a step fails. The signer and the certificates must be in place before
// CMS_final, which reads the data and computes the signature.
bool Sign(CMS_ContentInfo* signature, BIO* data, const EVP_MD* digest, const GPrivateKey& key,
          const GX509Certificate& signer, const GTable<GX509Certificate>& furtherCertificates, unsigned flags) {
  if (!signature || !key || !signer) return false;
  if (!CMS_add1_signer(signature, signer.GetX509(), key.GetEVPKey(), digest, flags)) return false;
  for (const GX509Certificate& certificate : furtherCertificates) {
    if (certificate && !CMS_add1_cert(signature, certificate.GetX509())) return false;
  }
  return CMS_final(signature, data, nullptr, flags) == 1;
}

}  // namespace

// OpenSSL's functions for CMS, the successor of PKCS#7, read what those for PKCS#7 do not: signers named by their key,
// signatures with the PSS scheme. What they write here is PKCS#7.

GPKCS7::GPKCS7(GInStream& data, const GBuffer& encoded) : data_(&data), encoded_(encoded) {
  ERR_clear_error();
  signature_.reset(d2i_CMS_bio(GOpenBIO(encoded).get(), nullptr), CMS_ContentInfo_free);
  if (!signature_) throw GCryptException(GCryptException::kDecodingFailed, GTakeOpenSSLError());
  if (OBJ_obj2nid(CMS_get0_type(signature_.get())) != NID_pkcs7_signed) {
    throw GCryptException(GCryptException::kUnsupportedPKCS7);
  }
  // A decoded signature names its signers only by identifier. This matches them with the
  // certificates it contains; without it CMS_get0_signers would find none.
  CMS_set1_signers_certs(signature_.get(), nullptr, 0);
  if (STACK_OF(X509)* signers = CMS_get0_signers(signature_.get())) {
    if (sk_X509_num(signers) > 0) signer_ = Share(sk_X509_value(signers, 0));
    // Frees the stack alone, as get0 lends the certificates. CMS_get1_certs below adds references,
    // so there they are released too.
    sk_X509_free(signers);
  }
  STACK_OF(X509)* certificates = CMS_get1_certs(signature_.get());
  for (int i = 0; i < sk_X509_num(certificates); ++i) {
    X509* const certificate = sk_X509_value(certificates, i);
    // The signer's certificate is left out here because it has its own getter; with no signer
    // found, all go in.
    if (!signer_ || X509_cmp(certificate, signer_.GetX509()) != 0) certificates_.Append(Share(certificate));
  }
  sk_X509_pop_free(certificates, X509_free);
}

GPKCS7::GPKCS7(GInStream& data, const GBuffer& digestName, const GPrivateKey& key, const GX509Certificate& signer,
               const GTable<GX509Certificate>& furtherCertificates)
    : data_(&data), signer_(signer), certificates_(furtherCertificates) {
  // Looked up first, so that an unknown name throws before the stream is rewound.
  const EVP_MD* const digest = FindDigest(digestName);
  // The data stays outside the signature and is taken byte for byte, without line end conversion.
  // With no signed attributes, the signature covers the digest of the data itself.
  constexpr unsigned kFlags = CMS_DETACHED | CMS_BINARY | CMS_NOATTR | CMS_NOSMIMECAP;
  const StreamBIO source(data);
  // CMS_PARTIAL leaves the structure open, so that Sign can add a signer with the chosen digest
  // before it is completed.
  std::shared_ptr<CMS_ContentInfo> signature(CMS_sign(nullptr, nullptr, nullptr, nullptr, kFlags | CMS_PARTIAL),
                                             CMS_ContentInfo_free);
  const bool made = Sign(signature.get(), source.Get(), digest, key, signer, furtherCertificates, kFlags);
  source.RethrowFailure();
  if (!made) return;
  const GBIO encoded(BIO_new(BIO_s_mem()));
  if (i2d_CMS_bio(encoded.get(), signature.get()) != 1) return;
  encoded_ = GTakeBIOContent(encoded.get());
  // Set only once the encoding exists: after either early return above, Verify is false and
  // GetEncoded empty, though the certificates passed in are kept.
  signature_ = std::move(signature);
}

bool GPKCS7::Verify() const {
  if (!signature_) return false;
  const StreamBIO source(*data_);
  // The stream goes in as the detached content. A new StreamBIO rewinds it, so Verify can be
  // called repeatedly but moves the stream's position.
  const int result =
      CMS_verify(signature_.get(), nullptr, nullptr, source.Get(), nullptr, CMS_BINARY | CMS_NO_SIGNER_CERT_VERIFY);
  source.RethrowFailure();
  return result == 1;
}

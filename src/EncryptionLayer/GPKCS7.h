#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "EncryptionLayer/GPrivateKey.h"
#include "EncryptionLayer/GX509Certificate.h"

struct CMS_ContentInfo_st;
class GInStream;

// A detached PKCS#7 signature over all bytes of a stream, which must outlive it. Copies share the signature.
class GPKCS7 {
 public:
  // A signature made before; whatever follows it in the buffer does not count. Throws GCryptException: 10004 for other
  // data, 10001 for a PKCS#7 object that is no signature.
  GPKCS7(GInStream& data, const GBuffer& encoded);
  // Signs. The digest is "SHA-1", "SHA-256", "SHA-384", "SHA-512" or "RIPEMD-160", else GCryptException 10003. When no
  // signature can be made, as with a key that does not belong to the certificate, the encoding is empty: look at it
  // before telling anybody that something was signed.
  GPKCS7(GInStream& data, const GBuffer& digestName, const GPrivateKey& key, const GX509Certificate& signer,
         const GTable<GX509Certificate>& furtherCertificates);

  // Whether the certificate in the signature signed just these bytes. Whether the certificate is to be trusted, or has
  // expired, is not asked.
  bool Verify() const;
  const GBuffer& GetEncoded() const { return encoded_; }  // DER
  // None when the signature does not tell.
  const GX509Certificate& GetSignerCertificate() const { return signer_; }
  // The others, in the order in which the signature has them.
  const GTable<GX509Certificate>& GetCertificates() const { return certificates_; }

 private:
  GInStream* data_;
  std::shared_ptr<CMS_ContentInfo_st> signature_;
  GBuffer encoded_;
  GX509Certificate signer_;
  GTable<GX509Certificate> certificates_;
};

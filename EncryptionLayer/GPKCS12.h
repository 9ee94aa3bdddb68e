#pragma once

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "EncryptionLayer/GPrivateKey.h"
#include "EncryptionLayer/GX509Certificate.h"

// Who signs: a private key and the certificate that belongs to it, from a PKCS#12 file.
class GPKCS12 {
 public:
  // Throws a GCustomException (2450) that names the file and tells what is wrong with it.
  GPKCS12(const GPathName& path, const GBuffer& passphrase);

  const GX509Certificate& GetCertificate() const { return certificate_; }
  const GPrivateKey& GetPrivateKey() const { return key_; }

 private:
  GX509Certificate certificate_;
  GPrivateKey key_;
};

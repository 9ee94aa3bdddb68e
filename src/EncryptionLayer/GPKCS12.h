#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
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
  // Those that lead from the certificate to one that its checkers trust, as far as the file has them.
  const GTable<GX509Certificate>& GetFurtherCertificates() const { return furtherCertificates_; }

 private:
  GX509Certificate certificate_;
  GPrivateKey key_;
  GTable<GX509Certificate> furtherCertificates_;
};

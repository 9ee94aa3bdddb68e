// Any bytes as a signature and as a certificate. Seeds: signatures by `openssl cms -sign -outform DER`, PEM files.

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "EncryptionLayer/GCryptException.h"
#include "EncryptionLayer/GPKCS7.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GBuffer bytes = GBuffer::FromData(data, static_cast<std::int32_t>(size));
  GMemoryInStream content("signed", 6);
  try {
    const GPKCS7 signature(content, bytes);
    signature.Verify();
    signature.GetSignerCertificate().GetSubjectInfo();
    for (const GX509Certificate& certificate : signature.GetCertificates()) certificate.GetSubjectInfo();
  } catch (const GCryptException&) {
  }
  GX509Certificate(bytes).GetSubjectInfo();
  return 0;
}

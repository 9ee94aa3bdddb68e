/*
 * Wraps an OpenSSL certificate: reads it from PEM, writes it back and extracts the subject's names
 * as UTF-8. Absence is no error here: an unreadable text gives an empty object, and that gives
 * empty results.
 */
#include "EncryptionLayer/GX509Certificate.h"

#include <openssl/pem.h>
#include <openssl/x509.h>

#include "EncryptionLayer/GOpenSSL.h"

namespace {

// As UTF-8, whatever string type the certificate uses.
std::string GetName(X509* certificate, int kind) {
  const X509_NAME* subject = X509_get_subject_name(certificate);
  // Starting at -1 searches from the beginning, so the first entry counts when a subject has
  // several of a kind.
  const int index = X509_NAME_get_index_by_NID(subject, kind, -1);
  if (index < 0) return {};
  unsigned char* text = nullptr;
  const int length = ASN1_STRING_to_UTF8(&text, X509_NAME_ENTRY_get_data(X509_NAME_get_entry(subject, index)));
  if (length < 0) return {};
  const std::string result(reinterpret_cast<const char*>(text), static_cast<std::size_t>(length));
  // ASN1_STRING_to_UTF8 allocated the text, so it is freed here once copied.
  OPENSSL_free(text);
  return result;
}

}  // namespace

// The last argument is not null, which keeps OpenSSL from asking for a passphrase on the terminal.
GX509Certificate::GX509Certificate(const GBuffer& pem)
    : certificate_(PEM_read_bio_X509(GOpenBIO(pem).get(), nullptr, nullptr, const_cast<char*>("")), X509_free) {}

GBuffer GX509Certificate::GetPEM() const {
  if (!certificate_) return GBuffer();
  const GBIO bio(BIO_new(BIO_s_mem()));
  PEM_write_bio_X509(bio.get(), certificate_.get());
  return GTakeBIOContent(bio.get());
}

GX509SubjectInfo GX509Certificate::GetSubjectInfo() const {
  GX509SubjectInfo info;
  if (!certificate_) return info;
  info.commonName = GString::FromUTF8(GetName(certificate_.get(), NID_commonName));
  info.organization = GString::FromUTF8(GetName(certificate_.get(), NID_organizationName));
  info.organizationalUnit = GString::FromUTF8(GetName(certificate_.get(), NID_organizationalUnitName));
  info.country = GBuffer::FromStdString(GetName(certificate_.get(), NID_countryName));
  return info;
}

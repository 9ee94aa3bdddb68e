#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"

struct x509_st;

// The names of a certificate's owner; empty where the certificate has none.
struct GX509SubjectInfo {
  GString commonName;
  GString organization;
  GString organizationalUnit;
  GBuffer country;
};

// An X.509 certificate, or none: then it has no names and an empty text form. Copies share it.
class GX509Certificate {
 public:
  GX509Certificate() = default;
  // The first certificate in a PEM text, or none.
  explicit GX509Certificate(const GBuffer& pem);
  explicit GX509Certificate(std::shared_ptr<x509_st> certificate) : certificate_(std::move(certificate)) {}

  explicit operator bool() const { return certificate_ != nullptr; }
  GBuffer GetPEM() const;
  GX509SubjectInfo GetSubjectInfo() const;
  x509_st* GetX509() const { return certificate_.get(); }

 private:
  std::shared_ptr<x509_st> certificate_;
};

#pragma once

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "VeltracePDFCoreLayer/certificates/GvwCertificate.h"

// Changes a certificate and tells its observers. A text, a mask or a type that is the same already changes nothing, and
// nobody hears of it.
class GvwtCertificateTool final : public GSubject {
 public:
  // The certificate must outlive the changes, but not this object.
  explicit GvwtCertificateTool(GvwCertificate& certificate)
      : certificate_(certificate), instance_(certificate.GetInstanceID().View()) {}

  GvwCertificate& GetCertificate() const { return certificate_; }
  const GBuffer& GetInstanceID() const { return instance_; }

  // Version and description.
  void SetTypeInfo(const GvwCertificateID& id);
  void SetZones(std::uint32_t zones);
  void SetStatementDescription(const GString& text);
  void SetStateDescription(const GString& text);
  // These always tell.
  void SetResult(GvwCertificateResult result);
  void SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage storage);
  void RemoveData(const GInternedName& name);
  // These never do.
  void SetDataDescription(const GString& text) { certificate_.SetDataDescription(text); }
  void SetFingerprint(const GBuffer& bytes) { certificate_.SetFingerprint(bytes); }

 private:
  GvwCertificate& certificate_;
  const GBuffer instance_;
};

/*
 * Declares the certificate that works on a shared VT2 record object and replaces it on the first
 * change if it belongs to an earlier session. Getters use certificate_ as it is, while setters
 * have to go through GetWritableCertificate. The identity in id_ is a cached copy of the type
 * fields in the record.
 */
#pragma once

#include "VeltracePDFCoreLayer/certificates/GvwCertificate.h"
#include "VeltracePDFCoreLayer/format/Certificate.h"

class GvwSessionManager;

// A certificate of the second generation of histories. What an earlier session wrote stays: the first change puts a
// copy, which belongs to the session in progress, in its place.
class GvwCertificateInSession final : public GvwCertificate {
 public:
  GvwCertificateInSession(GvwSessionManager& manager, const GSharedObject<VT2::Certificate>& certificate);
  // A new one, which is in no session yet.
  GvwCertificateInSession(GvwSessionManager& manager, const GvwCertificateID& id);

  // The handle inside changes when a copy takes the certificate's place. A handle copied earlier
  // still leads to the old object, so ask again after a setter.
  const GSharedObject<VT2::Certificate>& GetVT2Certificate() const { return certificate_; }

  const GBuffer& GetInstanceID() const override { return instance_; }
  GADoc GetDocument() const override;
  const GvwCertificateID& GetCertificateID() const override { return id_; }
  void SetTypeVersion(const GBuffer& version) override;
  void SetTypeDescription(const GString& text) override;
  void GetImplementationDescription(GString& text) const override;
  GvwSession* GetSession() const override;
  void SetResult(GvwCertificateResult result) override;
  GvwCertificateResult GetResult() const override;
  void GetStateDescription(GString& text) const override;
  void SetStateDescription(const GString& text) override;
  // Answered by the record object itself, not from cached state.
  bool IsInvalidated() const override { return certificate_->IsInvalidated(); }
  bool HasData(const GInternedName& name) const override;
  void SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage storage) override;
  void GetData(const GInternedName& name, GBuffer& bytes, GvwDataStorage& storage) const override;
  void RemoveData(const GInternedName& name) override;
  void ClearData() override;
  void SetDataDescription(const GString& text) override;
  void GetDataDescription(GString& text) const override;
  void SetFingerprint(const GBuffer& bytes) override;
  void GetFingerprint(GBuffer& bytes) const override;
  void CopyDataTo(GvwCertificate& target) const override;
  void SetZones(std::uint32_t zones) override;
  void GetZones(std::uint32_t& zones) const override;
  void GetStatementDescription(GString& text) const override;
  void SetStatementDescription(const GString& text) override;
  bool GetTime(GDateTime& time) const override;

 private:
  // May exchange certificate_, so references to the former object must not be used after the call.
  VT2::Certificate& GetWritableCertificate();
  // Writes the ID, version and description of the responsible application into certificate_.
  void StampApplication();
  void MarkModified() const;

  // Held by reference: the manager must outlive this object, as the document, the record and the
  // sessions are reached through it.
  GvwSessionManager& manager_;
  GSharedObject<VT2::Certificate> certificate_;
  GvwCertificateID id_;
  // Made anew for each wrapper and not written to the record.
  GBuffer instance_;
};

/*
 * Declares a view of the active session's first-generation preflight data, with fixed type and
 * wording. Result and data items can be changed and go straight to the session part. Setters for
 * the other properties accept their value and drop it, so a caller should not expect to read it
 * back.
 */
#pragma once

#include "VeltracePDFCoreLayer/certificates/GvwCertificate.h"

class GvwActiveSessionCertify1;
class GvwSessionManager;

// The preflight data of the first generation of histories, seen as a certificate.
class GvwCertificateLegacyPreflight final : public GvwCertificate {
 public:
  GvwCertificateLegacyPreflight(GvwActiveSessionCertify1& session, GvwSessionManager& manager);
  // "com.norvane.preflight", the type of all certificates about preflight, described in the language of the moment.
  static GvwCertificateID GetPreflightCertificateID();

  const GBuffer& GetInstanceID() const override;
  GADoc GetDocument() const override;
  const GvwCertificateID& GetCertificateID() const override { return id_; }
  // The type and version are those of GetPreflightCertificateID for the whole life of the object.
  void SetTypeVersion(const GBuffer&) override {}
  void SetTypeDescription(const GString&) override {}
  void GetImplementationDescription(GString& text) const override;
  GvwSession* GetSession() const override;
  // Warnings read back as success.
  void SetResult(GvwCertificateResult result) override;
  GvwCertificateResult GetResult() const override;
  void GetStateDescription(GString& text) const override;
  void SetStateDescription(const GString&) override {}
  bool IsInvalidated() const override { return false; }
  bool HasData(const GInternedName& name) const override;
  void SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage storage) override;
  void GetData(const GInternedName& name, GBuffer& bytes, GvwDataStorage& storage) const override;
  void RemoveData(const GInternedName& name) override;
  void ClearData() override;
  void SetDataDescription(const GString&) override {}
  // The profile name serves as the description of the data; it is empty where the session gave
  // none.
  void GetDataDescription(GString& text) const override { text = profileName_; }
  void SetFingerprint(const GBuffer&) override {}
  void GetFingerprint(GBuffer&) const override {}
  void CopyDataTo(GvwCertificate& target) const override;
  void SetZones(std::uint32_t) override {}
  // Leaves the argument as it was, like GetFingerprint above, so the caller must give it a value
  // beforehand.
  void GetZones(std::uint32_t&) const override {}
  void GetStatementDescription(GString& text) const override { text = statement_; }
  void SetStatementDescription(const GString&) override {}
  bool GetTime(GDateTime& time) const override;

 private:
  // Null takes the item away.
  void Store(const GInternedName& name, const GBuffer* bytes);

  // Neither the session part nor the manager is owned; both must outlive this object.
  GvwActiveSessionCertify1& session_;
  GvwSessionManager& manager_;
  GvwCertificateID id_;
  // Filled by the constructor and only read afterwards.
  GString profileName_, statement_;
};

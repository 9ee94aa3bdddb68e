/*
 * Presents two certificates through the GvwCertificate interface, so that callers handle a pair of
 * preflight results as one. Both parts are plain pointers that are given from outside. The
 * first-generation part can be exchanged later, while the other stays as constructed. Access to a
 * named data item goes by its name to one keeper, which is one of the two.
 */
#pragma once

#include "VeltracePDFCoreLayer/certificates/GvwCertificate.h"

// One preflight certificate made of two: the preflight data of the first generation of histories and its counterpart in
// the second. It owns neither.
class GvwCertificateComposite final : public GvwCertificate {
 public:
  GvwCertificateComposite(GvwCertificate* legacy, GvwCertificate* current) : legacy_(legacy), current_(current) {}
  // Changes only the pointer: the former part is neither deleted nor altered, and the caller still
  // has to look after it.
  void SetLegacy(GvwCertificate* legacy) { legacy_ = legacy; }

  const GBuffer& GetInstanceID() const override;
  GADoc GetDocument() const override;
  const GvwCertificateID& GetCertificateID() const override;
  void SetTypeVersion(const GBuffer& version) override;
  void SetTypeDescription(const GString& text) override;
  void GetImplementationDescription(GString& text) const override;
  GvwSession* GetSession() const override;
  void SetResult(GvwCertificateResult result) override;
  GvwCertificateResult GetResult() const override;
  void GetStateDescription(GString& text) const override;
  void SetStateDescription(const GString& text) override;
  // Fixed to false, even when the second-generation part reports itself as invalidated.
  bool IsInvalidated() const override { return false; }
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
  // Who keeps the item.
  GvwCertificate& GetKeeper(const GInternedName& name) const;

  // Both objects must stay alive as long as this one uses them, since nothing here counts
  // references.
  GvwCertificate* legacy_;
  GvwCertificate* current_;
};
